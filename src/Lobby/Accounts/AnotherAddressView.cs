using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>Asks for the right address after the user has mistyped it.</summary>
public sealed class AnotherAddressView : ModalScreen, IDataView<string>, ITestCases
{
    private const string Texts = "view.email_validation.another.";

    private readonly Label body = Label(TextStyle.Body with { Color = Theme.TextQuiet }).GrowWidth();
    private readonly TextInput txtEmail = TextInput.Make("view.login.field.email").GrowWidth();
    private readonly Button cancel = Button("btn.cancel", ButtonStyle.Quiet);
    private readonly Button send = Button("view.forgot_password.button.send", ButtonStyle.Primary);

    public static IReadOnlyList<TestCase> TestCases => [new TestCase<string>("mistyped", "ada@exmaple.org")];

    /// <summary>Chosen with a well-formed address, without blanks around it.</summary>
    public Choice<string> Send { get; } = new();

    /// <summary>The field and the buttons. They can't be used while the request is on its way.</summary>
    public SceneObject Form { get; } = Column().GrowWidth();

    protected override Button? WayOut => cancel;

    /// <param name="data">The mistyped address, which the user can correct.</param>
    public void SetData(string data)
    {
        body.Say($"{Texts}body", data);
        txtEmail.Text = data;
        txtEmail.Field.Changed += text => send.Interactable = !txtEmail.IsBlank() && text.Trim() != data;
        send.Interactable = false;
    }

    /// <summary>Marks an address that another account has.</summary>
    public void TellTaken() => txtEmail.Mark("view.register.error.address_taken");

    protected override SceneObject BuildPanel()
    {
        cancel.Clicked += View.Close;
        txtEmail.Field.SubmitsWith(send);
        send.Clicked += Read;
        View.OnVisualShow += () => txtEmail.GiveFocus(true);
        return Window(480).With(
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            body,
            Form.With(txtEmail, Row(padding: new Insets(-ButtonMargin, 8, 0, 0)).GrowWidth().With(cancel, Space(), send)));
    }

    private void Read()
    {
        var email = txtEmail.Text.Trim();
        if (ValidationUtil.IsValidEmail(email))
            Send.Choose(email);
        else
            txtEmail.Mark("view.forgot_password.error.email_invalid.message");
    }
}
