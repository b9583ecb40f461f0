/*
 * Offers a password field whose text enables the warning button, and hands that text to the caller
 * of SelectDeactivate. It sends no request itself: AccountFlow waits for either the answer or the
 * closing of the window.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Settings;

/// <summary>Asks for the password before the account is erased. The password isn't kept when the window closes.</summary>
public sealed class DeactivateAccountView : ModalScreen
{
    private const string Texts = "view.settings.account.popup.";

    private readonly TextInput password = TextInput.Make($"{Texts}field.password", ContentType.Password).GrowWidth();
    private readonly Button cancel = Button("btn.cancel", ButtonStyle.Quiet);
    private readonly Button deactivate = Button($"{Texts}button.deactivate", ButtonStyle.Warning);

    protected override Button? WayOut => cancel;

    /// <summary>Answers with the password, exactly as it was typed, when the user confirms.</summary>
    public async Task<string> SelectDeactivate(CancellationToken ct)
    {
        // The field is read after the press, so the answer holds what was typed up to then.
        await deactivate.Select(ct);
        return password.Text;
    }

    protected override SceneObject BuildPanel()
    {
        cancel.Clicked += View.Close;
        // The field starts empty and Changed hasn't run yet, so the button has to be disabled by
        // hand.
        deactivate.Interactable = false;
        // Only the length counts: a password of spaces is accepted too.
        password.Field.Changed += text => deactivate.Interactable = text.Length > 0;
        password.Field.SubmitsWith(deactivate);
        View.OnVisualShow += () => password.GiveFocus(true);
        return Window(480).With(
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, $"{Texts}body").GrowWidth(),
            password,
            Row(padding: new Insets(-ButtonMargin, 8, 0, 0)).GrowWidth().With(cancel, Space(), deactivate));
    }
}
