using Tavorin.Nimbrel.UI.Components;

namespace Tavorin.Zorvik.Lobby.Accounts;

internal static class TextInputExtensions
{
    public static bool IsBlank(this TextInput input) => string.IsNullOrWhiteSpace(input.Text);

    /// <summary>Shows which field is at fault and why, and has the person write there.</summary>
    public static void Mark(this TextInput input, string errorKey)
    {
        (input.ErrorKey, input.ErrorMode) = (errorKey, true);
        input.GiveFocus(true);
    }
}
