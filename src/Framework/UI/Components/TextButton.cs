namespace Tavorin.Nimbrel.UI.Components;

/// <summary>What can be changed about a button with a text on it.</summary>
public static class TextButton
{
    /// <summary>Shows a text as it stands.</summary>
    public static void SetText(this Button button, string text) => button.Object.Find<Label>()?.Text = text;

    public static void SetKey(this Button button, string key) => button.SetText(key.Localise());

    /// <summary>
    /// Fills the button with another colour, such as that of a player, and writes on it in ink. Pressed, it looks as if it were switched off.
    /// </summary>
    public static void OverrideEnabledColor(this Button button, Color color)
    {
        if (button.Object.Find<Label>() is { } label)
            label.Style = label.Style with { Color = Theme.Ink };
        if (button.Object.Get<Box>() is not { } ground)
            return;
        var disabled = button.Colors.Disabled * ground.Fill.From;
        ground.Fill = Color.White;
        button.Colors = button.Colors with { Normal = color, Highlighted = color, Selected = color, Pressed = disabled, Disabled = disabled };
    }
    /// <summary>Gives an outlined button another colour.</summary>
    public static void OverrideBorder(this Button button, Color color) => button.Object.Get<Box>()?.BorderColor = color;
}
