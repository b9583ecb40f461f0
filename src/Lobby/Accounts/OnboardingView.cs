using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>The first screen for a user who isn't signed in. New users begin on the left, all others sign in on the right.</summary>
public sealed partial class OnboardingView : WholeScreen, IDataView<OnboardingController.Data>, ITestCases, ILoginScreen
{
    private const float HalfWidth = 400;

    private readonly Label loginTitle = Label(TextStyle.Title);
    private readonly Label registerTitle = Label(TextStyle.Page);
    private readonly Label loginDescription = Label(TextStyle.Small).GrowWidth();
    private readonly Label registerDescription = Label(TextStyle.Body with { Color = Theme.TextQuiet }).GrowWidth();
    private readonly Button btnGuest = Button("view.login.button.skip_registration", ButtonStyle.Primary).GrowWidth().Hidden();
    private readonly Button btnRegister = Button("view.login.button.register").GrowWidth();
    private readonly Button btnQuit = Button("view.login.button.quit", ButtonStyle.Quiet).GrowWidth().Hidden();

    private readonly Label server = Label(TextStyle.Small).OnOneLine();
    private readonly SceneObject serverLine = Row(align: Align.Centre).At(Align.Lower, 0, 24).Hidden();

    /// <summary>The button that most new users want. It stands out until the form is filled in, since the user wants to sign in then.</summary>
    private Button lead;

    /// <summary>The two halves of the page.</summary>
    private readonly SceneObject ways = Row(spacing: 96).Centred();

    public OnboardingView()
    {
        lead = btnGuest;
        Form.Changed += isFilledIn => lead.SetStyle(isFilledIn ? ButtonStyle.Plain : ButtonStyle.Primary);
    }

    public override string DisplayName => "OnboardingView";

    public LoginForm Form { get; } = LoginForm.Make();

    protected override IKeyTarget? First => Form.Email.Length > 0 ? Form.Next : null;

    protected override Button? WayBack => btnQuit.Object.Active ? btnQuit : null;

    /// <summary>Whether this device has a guest already.</summary>
    public bool KnowsGuest { set => btnGuest.SetKey(value ? "view.login.button.skip_login" : "view.login.button.skip_registration"); }

    /// <summary>Leaves the chosen server.</summary>
    public Button LeaveServer { get; } = Button("btn.leave_server", ButtonStyle.Quiet);

    /// <summary>Goes back to the server that the user has left.</summary>
    public Button ReturnToServer { get; } = Button("view.login.button.return_to_server", ButtonStyle.Quiet);

    /// <summary>Names the server that the user has chosen, with the way to this device alone, or else the one left last, with the way back.</summary>
    /// <param name="chosen">The address of the chosen server; null if there is none.</param>
    /// <param name="former">The address of the server that the user has left; empty if there is none.</param>
    public void SetServer(string? chosen, string former)
    {
        serverLine.ShownIf((chosen ?? former).Length > 0);
        server.Say(chosen is null ? "view.login.label.former_server" : "view.login.label.server", chosen ?? former);
        LeaveServer.ShownIf(chosen is not null);
        ReturnToServer.ShownIf(chosen is null);
    }

    public void SetData(OnboardingController.Data data)
    {
        btnGuest.ShownIf(data.AllowGuest);
        btnQuit.ShownIf(data.CanQuit);
        lead = data.AllowGuest ? btnGuest : btnRegister;
        lead.SetStyle(ButtonStyle.Primary);
        loginTitle.Text = data.LoginTitle;
        registerTitle.Text = data.RegisterTitle;
        loginDescription.ShownIf(data.LoginDescription is not null).Text = data.LoginDescription ?? "";
        registerDescription.Text = data.RegisterDescription;
    }

    public Task<bool> Do(Func<Task> work, CancellationToken ct) => ways.DoAndTell(work).WaitAsync(ct);

    public Task RegisterPressed(CancellationToken ct) => btnRegister.Select(ct);

    public Task GuestPressed(CancellationToken ct) => btnGuest.Select(ct);

    public Task QuitPressed(CancellationToken ct) => btnQuit.Select(ct);

    protected override SceneObject Build() => Layer().With(
        ways.With(
            Column(spacing: 12).Width(HalfWidth).With(
                HandOfCards.Make(HalfWidth), registerTitle, registerDescription,
                new SceneObject("gap") { Size = new(1, 4) },
                btnGuest, btnRegister, btnQuit),
            Panel(radius: 24, padding: 40, spacing: 16).Width(HalfWidth).With(loginTitle, loginDescription, Form)),
        serverLine.With(server, LeaveServer, ReturnToServer));
}
