namespace Tavorin.Nimbrel.UI.Components;

/// <summary>What can be changed about a button with a text on it.</summary>
public static class TextButton
{
    /// <summary>Shows a text as it stands.</summary>
    public static void SetText(this Button button, string text) => button.Object.Find<Label>()?.Text = text;

    public static void SetKey(this Button button, string key) => button.SetText(key.Localise());

    /// <summary>Gives the button another colour, such as that of a player. Pressed, it looks as if it were switched off.</summary>
    /// <param name="button">The button.</param>
    /// <param name="color">Its ground.</param>
    /// <param name="words">The colour of its text, where that has to change as well.</param>
    public static void OverrideEnabledColor(this Button button, Color color, Color? words = null)
    {
        if (words is { } ink && button.Object.Find<Label>() is { } label)
            label.Style = label.Style with { Color = ink };
        if (button.Object.Get<Box>() is not { } ground)
            return;
        var disabled = button.Colors.Disabled * ground.Fill.From;
        ground.Fill = Color.White;
        button.Colors = button.Colors with { Normal = color, Highlighted = color, Selected = color, Pressed = disabled, Disabled = disabled };
    }
}
