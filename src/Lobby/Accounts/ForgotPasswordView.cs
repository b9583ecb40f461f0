/*
 * Takes an address, hands it on through a choice, and later swaps the form for a notice that the
 * letter was sent. BuildForm connects the submitted field and the send button to
 * OnSendLinkClicked, which raises SendLink only for an address that passes the check. The
 * controller makes the request and then calls SetEmailSentStatus, or BeginAgain if it failed,
 * which leaves the form in place.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Asks where to send a letter for a new password, and then says that it is on its way.</summary>
public sealed class ForgotPasswordView : StepScreen, IDataView<string>, ITestCases
{
    private readonly SceneObject pnlEmailInput = Column(spacing: 20, align: Align.Centre).Filling();
    private readonly SceneObject pnlSentFeedback = Column(spacing: 24, align: Align.Centre).Filling().Hidden();
    private readonly TextInput txtEmail = TextInput.Make("view.login.field.email").GrowWidth();
    private readonly Label lblEmailSent = Label(TextStyle.Body).Centred().GrowWidth();
    private readonly Button btnCancel = Button("btn.cancel", ButtonStyle.Quiet);
    private readonly Button btnSendLink = Button("view.forgot_password.button.send", ButtonStyle.Primary);
    private readonly Button btnOk = Button("btn.ok", ButtonStyle.Primary).Hidden();

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<string>("empty", ""), new TestCase<string>("typed", "ada@example.org")];

    public override string DisplayName => "ForgotPassword";

    /// <summary>Chosen with a well-formed address, without blanks around it.</summary>
    public Choice<string> SendLink { get; } = new();

    /// <summary>The field with the address. It can't be used while the request is on its way.</summary>
    public SceneObject Question => pnlEmailInput;

    protected override IKeyTarget First => txtEmail.Field;

    /// <summary>
    /// Worked out on each call, because the two buttons trade places: btnOk is hidden until the
    /// notice appears, and btnCancel from then on.
    /// </summary>
    protected override Button WayBack => btnOk.Object.Active ? btnOk : btnCancel;

    /// <param name="data">The address to begin with, which may be empty.</param>
    public void SetData(string data) => txtEmail.Text = data;

    /// <summary>
    /// Covers the closing button of both states, so a caller can wait once and needn't know which
    /// state is showing.
    /// </summary>
    public Task SelectClose(CancellationToken ct) => AsyncFlow.Branch().AddBranch(btnCancel.Select).AddBranch(btnOk.Select).Await(ct);

    /// <summary>Lets the user correct the address after a failed request.</summary>
    public void BeginAgain() => txtEmail.GiveFocus(true);

    public void SetEmailSentStatus(string email)
    {
        lblEmailSent.Say("view.forgot_password.label.email_sent", email);
        // The objects passed along are the ones that ShowSent hides or shows. An element that is
        // to change with the state has to be added in both places.
        Change(ShowSent, pnlEmailInput, btnCancel, btnSendLink, pnlSentFeedback, btnOk);

        void ShowSent()
        {
            foreach (var asked in new[] { pnlEmailInput, btnCancel.Object, btnSendLink.Object })
                asked.Hidden();
            pnlSentFeedback.Shown();
            btnOk.Shown();
        }
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        txtEmail.Field.Changed += _ => OnEmailChanged();
        txtEmail.Field.Submitted += OnSendLinkClicked;
        btnSendLink.Clicked += OnSendLinkClicked;
        // Matches the button to the text that is there already; otherwise it would keep its first
        // state until the next change.
        OnEmailChanged();
        return
        [
            Label(TextStyle.Page, "view.forgot_password.title").Centred().GrowWidth(),
            new SceneObject("states") { Size = new(1, 150) }.GrowWidth().With(
                pnlEmailInput.With(
                    Label(TextStyle.Body with { Color = Theme.TextQuiet }, "view.forgot_password.body").Centred().GrowWidth(), txtEmail),
                pnlSentFeedback.With(Tick(), lblEmailSent)),
            Ways(btnCancel, Space(), btnSendLink, btnOk),
        ];
    }

    /// <summary>
    /// Tests only for blank text. A malformed address still enables the button and is turned down
    /// on submission, with an explanation.
    /// </summary>
    private void OnEmailChanged() => btnSendLink.Interactable = !txtEmail.IsBlank();

    private void OnSendLinkClicked()
    {
        var email = txtEmail.Text.Trim();
        if (ValidationUtil.IsValidEmail(email))
        {
            SendLink.Choose(email);
            return;
        }
        txtEmail.Mark(email.Length > 0 ? "view.forgot_password.error.email_invalid.message" : "view.login.error.missing");
        // An empty field only gets its mark. The dialog is for text that was typed but failed the
        // check, and this handler doesn't wait for it.
        if (email.Length > 0)
            Dialog.Tell("view.forgot_password.error.email_invalid", Lifetime).Forget();
    }
}
