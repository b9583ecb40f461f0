/*
 * Shows the login form with a cancel button as its one other way out;
 * OnboardingController.LoginOnly opens it and waits for either until the user has signed in or
 * cancelled.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>A screen that only signs in, without the other ways into an account.</summary>
public sealed class LoginView : StepScreen, ILoginScreen
{
    private readonly Button btnCancel = Button("btn.cancel", ButtonStyle.Quiet);

    public override string DisplayName => "LoginView";

    public LoginForm Form { get; } = LoginForm.Make();

    protected override IKeyTarget First => Form.Next;

    protected override Button WayBack => btnCancel;

    /// <summary>
    /// Waited on afresh after each failed login, since the page stays open then.
    /// </summary>
    public Task PressCancel(CancellationToken ct) => btnCancel.Select(ct);

    protected override IEnumerable<SceneObject> BuildForm() =>
        [Label(TextStyle.Page, "view.login.label.title").Centred().GrowWidth(), Form, Ways(btnCancel)];
}
