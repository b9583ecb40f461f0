namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Changes buttons that have a text.</summary>
public static class TextButton
{
    /// <summary>Sets the text itself, not its key.</summary>
    public static void SetText(this Button button, string text) => button.Object.Find<Label>()?.Text = text;

    public static void SetKey(this Button button, string key) => button.Object.Find<LocalisableText>()?.Key = key;

    /// <summary>Has the button ask more, or less, to be pressed.</summary>
    public static void SetStyle(this Button button, ButtonStyle style)
    {
        (button.Colors, button.IsMain) = (style.Colors, style.IsMain);
        button.Object.Get<Box>()?.Fill = style.Fill;
        button.Object.Find<Label>()?.Style = TextStyle.Button with { Color = style.Text };
        button.Object.Find<IconPicture>()?.Color = style.Text;
    }

    /// <summary>
    /// Fills the button with another colour, such as that of a player, with dark text on it. Pressed or disabled, it is a little darker.
    /// </summary>
    public static void OverrideEnabledColor(this Button button, Color color)
    {
        var darker = StateColors.Default.Pressed * color;
        button.SetStyle(new ButtonStyle(Color.White, Theme.Ink)
        {
            IsMain = button.IsMain,
            Colors = button.Colors with { Normal = color, Highlighted = color, Selected = color, Pressed = darker, Disabled = darker },
        });
    }

    /// <summary>Gives an outlined button another colour.</summary>
    public static void OverrideBorder(this Button button, Color color) => button.Object.Get<Box>()?.BorderColor = color;
}
