/*
 * Checks the three fields at each change and lets the button be pressed only when they form a
 * usable request. Confirming publishes the typed values through Change but leaves the window open.
 * AccountFlow then makes the request, and either calls BeginAgain after a wrong password or closes
 * the view.
 */
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Asks for the current password and a new one. The typed passwords aren't kept when the window closes.</summary>
public sealed class ChangePasswordView : ModalScreen
{
    private const string Texts = "view.change_password.";

    private readonly TextInput currentPassword = TextInput.Make($"{Texts}field.current", ContentType.Password).GrowWidth();
    private readonly TextInput newPassword = TextInput.Make($"{Texts}field.new", ContentType.Password).GrowWidth();
    private readonly TextInput newPasswordRepeated = TextInput.Make($"{Texts}field.repeated", ContentType.Password).GrowWidth();
    private readonly Label currentPasswordTip = Tip();
    private readonly Label newPasswordTip = Tip();
    private readonly Button close = Button(Icons.Close);
    private readonly Button confirm = Button($"{Texts}button.confirm", ButtonStyle.Primary);

    public Choice<ChangePasswordResult> Change { get; } = new();

    /// <summary>The fields and the button. They can't be used while the request is on its way.</summary>
    public SceneObject Form { get; } = Column().GrowWidth();

    protected override Button? WayOut => close;

    /// <summary>Selects the current password, which was wrong, so that the user can type it again.</summary>
    public void BeginAgain() => GameLoop.Current.Keys.SetFocus(currentPassword.Field, byKey: true);

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        confirm.Clicked += () => Change.Choose(Typed);
        TextInput[] fields = [currentPassword, newPassword, newPasswordRepeated];
        // Pairs each field with the one after it: current with new, new with repeated, and
        // repeated with null, which marks the last.
        foreach (var (field, next) in fields.Zip([.. fields.Skip(1), null]))
        {
            field.Field.Changed += _ => CheckInputFields();
            field.Field.Submitted += () =>
            {
                // Enter confirms from any field once the input is complete. Before that it moves
                // on to the next field.
                if (next is null || confirm.CanBePressed)
                    confirm.Click();
                else
                    GameLoop.Current.Keys.SetFocus(next.Field, byKey: true);
            };
        }
        // The handlers above run only on a change, so this call sets the tips and disables the
        // button for the empty fields at the start.
        CheckInputFields();
        View.OnVisualShow += () => currentPassword.GiveFocus(true);
        return Window(480).With(
            Row().GrowWidth().With(Label(TextStyle.Title, $"{Texts}title").OnOneLine(), Space(), close),
            Form.With(
                currentPassword, currentPasswordTip, newPassword, newPasswordRepeated, newPasswordTip,
                Row(padding: new Insets(0, 8, 0, 0)).GrowWidth().With(Space(), confirm)));
    }

    private ChangePasswordResult Typed => new(currentPassword.Text, newPassword.Text, newPasswordRepeated.Text);

    /// <summary>
    /// The fixed height keeps the room of an empty tip, so that the fields don't jump when its text
    /// comes or goes.
    /// </summary>
    private static Label Tip() => Label(TextStyle.Small).OnOneLine().Height(20);

    /// <summary>Says below the fields what is still missing or wrong.</summary>
    private void CheckInputFields()
    {
        var (current, fresh, repeated) = Typed;
        var currentProblem = current.Length == 0 ? "tip_password_empty" : null;
        // The first match wins. With "abc" as the current password, "xyz" and "xy" don't match,
        // "abc" twice is the same as before, and "xyz" twice is accepted.
        var newProblem =
            fresh.Length == 0 || repeated.Length == 0 ? "tip_new_password_empty"
            : fresh != repeated ? "tip_new_password_empty_no_match"
            : fresh == current ? "tip_password_and_new_password_same"
            : null;
        Show(currentPasswordTip, currentProblem);
        Show(newPasswordTip, newProblem);
        confirm.Interactable = currentProblem is null && newProblem is null;

        static void Show(Label tip, string? problem) => tip.Text = problem is null ? "" : (Texts + problem).Localise();
    }

    /// <summary>
    /// All three values are strings, so the compiler won't notice a changed order. Typed and
    /// CheckInputFields both rely on it.
    /// </summary>
    public sealed record ChangePasswordResult(string CurrentPassword, string NewPassword, string NewPasswordRepeated);
}
