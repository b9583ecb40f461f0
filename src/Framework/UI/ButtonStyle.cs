namespace Tavorin.Nimbrel.UI;

/// <summary>The looks of a button, by how important it is.</summary>
public sealed record ButtonStyle(Color Fill, Color Text)
{
    /// <summary>The answer that most people want here: agree, go on, join.</summary>
    public static readonly ButtonStyle Primary = new(Theme.Agree, Theme.Ink) { IsMain = true, Colors = OnDarkWords };

    /// <summary>The option that is selected now.</summary>
    public static readonly ButtonStyle Accent = new(Theme.Accent, Theme.OnAccent) { Colors = OnDarkWords };

    /// <summary>One of several options that are equally important.</summary>
    public static readonly ButtonStyle Plain = new(Color.White.Fade(0.2f), Theme.Text)
    {
        // A white fill can't become brighter, only denser.
        Colors = StateColors.Default with
        {
            Normal = Color.White.Fade(0.5f),
            Selected = Color.White.Fade(0.5f),
            Highlighted = Color.White.Fade(0.85f),
            Pressed = Color.White.Fade(0.35f),
            Disabled = Color.White.Fade(0.2f),
        },
    };

    /// <summary>The "no" to a question whose "yes" has a player's colour.</summary>
    public static readonly ButtonStyle Outline = new(Color.White.Fade(0.08f), Theme.Text)
    {
        Border = Theme.Text.Fade(0.6f),
        Colors = StateColors.Default with
        {
            Normal = Color.White.Fade(0.8f),
            Selected = Color.White.Fade(0.8f),
            Highlighted = Color.White,
            Pressed = Color.White.Fade(0.5f),
        },
    };

    /// <summary>An option that can be ignored, such as "not now" or "cancel".</summary>
    public static readonly ButtonStyle Quiet = new(Color.White, Theme.TextQuiet) { Colors = StateColors.Ghost };

    /// <summary>An action that can't be undone. It isn't the main button: a second Enter in a hurry would confirm it.</summary>
    public static readonly ButtonStyle Warning = new(Theme.Warn, Theme.Text)
    {
        // A brighter red would make the white text hard to read.
        Colors = StateColors.Default with { Highlighted = new(0.92f, 0.92f, 0.92f), Pressed = new(0.8f, 0.8f, 0.8f) },
    };

    /// <summary>A button on the card table, where plates are dark.</summary>
    public static readonly ButtonStyle Plate = new(Theme.Plate, Theme.Text)
    {
        // It turns golden under the pointer. A brighter green would be that of the table, and the button would seem to vanish.
        Colors = StateColors.Default with { Highlighted = new(11, 3, 1.6f), Pressed = new(6.7f, 2, 1.2f) },
    };

    public StateColors Colors { get; init; } = StateColors.Default;

    /// <inheritdoc cref="Button.IsMain"/>
    public bool IsMain { get; init; }

    /// <summary>A line around the button; clear for none.</summary>
    public Color Border { get; init; } = Color.Clear;

    /// <summary>Dark text needs a light background, even on a disabled button, and can't fade much: people read there what they will get.</summary>
    private static StateColors OnDarkWords => StateColors.Default with { Disabled = new(0.85f, 0.85f, 0.85f, 0.75f), DisabledContent = 0.8f };
}
