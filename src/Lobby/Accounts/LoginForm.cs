using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>A screen with a form for signing in.</summary>
internal interface ILoginScreen
{
    LoginForm Form { get; }

    /// <inheritdoc cref="StepScreen.Do"/>
    Task<bool> Do(Func<Task> work, CancellationToken ct);
}

/// <summary>Asks for address and password, and has a button for users who have forgotten their password.</summary>
public sealed class LoginForm : Component
{
    private readonly TextInput txtEmail = TextInput.Make("view.login.field.email").GrowWidth();
    private readonly TextInput txtPassword = TextInput.Make("view.login.field.password", ContentType.Password).GrowWidth();
    private readonly Button btnLogin = Button("view.login.button.login", ButtonStyle.Primary).GrowWidth();
    private readonly Button btnForgotPassword = Button("view.login.button.forgot_password", ButtonStyle.Quiet).GrowWidth();
    private readonly Choice<UserCredentialsData?> login = new();

    public string Email { get => txtEmail.Text; set => txtEmail.Text = value; }

    /// <summary>Shows or hides the button for a forgotten password. A new one needs a host that sends letters.</summary>
    public bool CanResetPassword { set => btnForgotPassword.ShownIf(value); }

    /// <summary>Raised when a field has changed. The value tells whether both fields are filled in.</summary>
    public event Action<bool>? Changed;

    /// <summary>The next field to fill in.</summary>
    public IKeyTarget Next => (txtEmail.IsBlank() ? txtEmail : txtPassword).Field;

    public static LoginForm Make() => Column(spacing: 12).GrowWidth().Add(new LoginForm());

    /// <summary>Answers with exactly what was typed. Null if a field is empty, which is marked then.</summary>
    public Task<UserCredentialsData?> PressLogin(CancellationToken ct) => login.Select(ct);

    public Task PressForgotPassword(CancellationToken ct) => btnForgotPassword.Select(ct);

    /// <summary>Marks both fields, because the backend doesn't tell which of them is wrong.</summary>
    public void SetCredentialsErrorMode(bool errorMode)
    {
        (txtEmail.ErrorKey, txtPassword.ErrorKey) = ("", "view.login.error.mismatch");
        txtEmail.ErrorMode = txtPassword.ErrorMode = errorMode;
    }

    /// <summary>Selects the text that the user should replace.</summary>
    public void BeginAgain() => GameLoop.Current.Keys.SetFocus(Next, byKey: true);

    protected override void Created()
    {
        Object.With(txtEmail, txtPassword, btnLogin, btnForgotPassword);
        txtEmail.Field.Changed += OnTextInputsChanged;
        txtPassword.Field.Changed += OnTextInputsChanged;
        txtEmail.Field.Submitted += () => txtPassword.GiveFocus(true);
        txtPassword.Field.Submitted += OnLoginClicked;
        btnLogin.Clicked += OnLoginClicked;
        OnTextInputsChanged("");
    }

    private void OnTextInputsChanged(string text)
    {
        btnLogin.Interactable = !txtEmail.IsBlank() && !txtPassword.IsBlank();
        Changed?.Invoke(btnLogin.Interactable);
    }

    private void OnLoginClicked() => login.Choose(GetLoginDto());

    private UserCredentialsData? GetLoginDto()
    {
        txtEmail.ErrorKey = txtPassword.ErrorKey = "view.login.error.missing";
        (txtEmail.ErrorMode, txtPassword.ErrorMode) = (txtEmail.IsBlank(), txtPassword.IsBlank());
        return btnLogin.Interactable ? new UserCredentialsData(txtEmail.Text, txtPassword.Text) : null;
    }
}
