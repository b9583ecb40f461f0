using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Gallery;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Asks for the address and the password of a new account. It begins with what the backend has refused, if anything.</summary>
public sealed class RegisterView : StepScreen, IDataView<RegisterView.Data>, ITestCases
{
    private readonly TextInput txtEmail = TextInput.Make("view.login.field.email").GrowWidth();
    private readonly TextInput txtPassword = TextInput.Make("view.login.field.password", ContentType.Password).GrowWidth();
    private readonly LegalConsent consent;
    private readonly Toggle toggleNewsletter = Switch();
    private readonly SceneObject newsletter = Row(spacing: 16).GrowWidth();
    private readonly Label noLetters = Label(TextStyle.Small, "view.register.no_letters").GrowWidth();
    private readonly Button btnBack = Button("btn.back", ButtonStyle.Quiet);
    private readonly Button btnContinue = Button("view.register.button.continue", ButtonStyle.Primary);

    public RegisterView() => consent = LegalConsent.Make(ShowLegal);

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("empty", new(Samples.GenerousHost)),
        new TestCase<Data>("no-connection", new(Samples.GenerousHost, Ada)),
        new TestCase<Data>("address-taken", new(Samples.GenerousHost, Ada, IsAddressTaken: true)),
        new TestCase<Data>("no-letters", new(Host.Alone)),
    ];

    private static UserSignupData Ada => new("ada@example.org", "lovelace", null, null, null, null, MarketingMails: true, Referral: null);

    public override string DisplayName => "Register";

    public Button Back => btnBack;

    /// <summary>Chosen with a filled form: the address is well-formed, and the user has agreed to the legal documents.</summary>
    public Choice<UserSignupData> Register { get; } = new();

    public Choice<LegalFlow.LegalChoice> ShowLegal { get; } = new();

    protected override IKeyTarget? First =>
        txtEmail.IsBlank() || txtEmail.ErrorMode ? txtEmail.Field
        : txtPassword.IsBlank() ? txtPassword.Field
        : consent.Toggle.IsOn ? null
        : consent.Toggle;

    protected override Button WayBack => btnBack;

    public void SetData(Data data)
    {
        var typed = data.Typed;
        (txtEmail.Text, txtPassword.Text) = (typed?.Email ?? "", typed?.Password ?? "");
        (consent.Toggle.IsOn, toggleNewsletter.IsOn) = (typed is not null, typed is { MarketingMails: true });
        (txtEmail.ErrorKey, txtEmail.ErrorMode) = ("view.register.error.address_taken", data.IsAddressTaken);
        newsletter.ShownIf(data.Host.SendsNews);
        noLetters.ShownIf(!data.Host.SendsLetters);
    }

    protected override IEnumerable<SceneObject> BuildForm()
    {
        txtEmail.Field.Changed += _ => CheckFields();
        txtPassword.Field.Changed += _ => CheckFields();
        consent.Toggle.Changed += _ =>
        {
            CheckFields();
            // The button has the focus, so that Enter goes on.
            if (btnContinue.Interactable)
                GameLoop.Current.Keys.SetFocus(btnContinue, GameLoop.Current.Keys.FocusCameByKey);
        };
        txtEmail.Field.Submitted += () => txtPassword.GiveFocus(true);
        txtPassword.Field.Submitted += GoOn;
        btnContinue.Clicked += RegisterClicked;
        CheckFields();
        return
        [
            Label(TextStyle.Page, "view.register.title").Centred().GrowWidth(),
            txtEmail, txtPassword, noLetters,
            consent,
            newsletter.With(toggleNewsletter, Label(TextStyle.Small, "view.register.toggle.newsletter.label").GrowWidth())
                .Turning(toggleNewsletter),
            Ways(btnBack, Space(), btnContinue),
        ];
    }

    private void CheckFields() => btnContinue.Interactable = !txtEmail.IsBlank() && !txtPassword.IsBlank() && consent.Toggle.IsOn;

    /// <summary>Answers Enter in the last field: sends the form, or gives the focus to what is still missing.</summary>
    private void GoOn()
    {
        if (btnContinue.Interactable)
            RegisterClicked();
        else
            GameLoop.Current.Keys.SetFocus(First, byKey: true);
    }

    private void RegisterClicked()
    {
        if (ValidationUtil.IsValidEmail(txtEmail.Text))
        {
            Register.Choose(new(txtEmail.Text, txtPassword.Text, null, null, null, null, toggleNewsletter.IsOn, Referral: null));
            return;
        }
        txtEmail.Mark("view.register.error.email_invalid.message");
        Dialog.Tell("view.register.error.email_invalid", Lifetime).Forget();
    }

    /// <param name="Host">Tells whether the server sends letters and news.</param>
    /// <param name="Typed">What the backend has refused; null if nothing was sent yet.</param>
    /// <param name="IsAddressTaken">Whether the backend has refused because there is an account with this address.</param>
    public sealed record Data(Host Host, UserSignupData? Typed = null, bool IsAddressTaken = false);
}
