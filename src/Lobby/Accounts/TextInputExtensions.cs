using Tavorin.Nimbrel.UI.Components;

namespace Tavorin.Zorvik.Lobby.Accounts;

internal static class TextInputExtensions
{
    public static bool IsBlank(this TextInput input) => string.IsNullOrWhiteSpace(input.Text);

    /// <summary>Marks the field as wrong, says why below it, and gives it the focus.</summary>
    public static void Mark(this TextInput input, string errorKey)
    {
        (input.ErrorKey, input.ErrorMode) = (errorKey, true);
        input.GiveFocus(true);
    }
}
