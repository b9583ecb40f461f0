namespace Tavorin.Nimbrel.UI;

/// <summary>How much a button asks to be pressed.</summary>
public sealed record ButtonStyle(Color Fill, Color Text)
{
    /// <summary>Agree, go on, join: the one thing most people want here.</summary>
    public static readonly ButtonStyle Primary = new(Theme.Agree, Theme.Ink) { Colors = OnDarkWords };

    /// <summary>What is chosen now.</summary>
    public static readonly ButtonStyle Accent = new(Theme.Accent, Theme.OnAccent) { Colors = OnDarkWords };

    /// <summary>One of several things of the same weight.</summary>
    public static readonly ButtonStyle Plain = new(Color.White.Fade(0.1f), Theme.Text);

    /// <summary>The other answer to a question whose yes is filled with a player's colour.</summary>
    public static readonly ButtonStyle Outline = new(Color.White.Fade(0.08f), Theme.Text)
    {
        Border = Theme.Text.Fade(0.6f),
        Colors = StateColors.Default with { Normal = Color.White.Fade(0.8f), Selected = Color.White.Fade(0.8f), Highlighted = Color.White },
    };

    /// <summary>What can be left alone: not now, cancel.</summary>
    public static readonly ButtonStyle Quiet = new(Color.White, Theme.TextQuiet) { Colors = StateColors.Ghost };

    /// <summary>What cannot be undone.</summary>
    public static readonly ButtonStyle Warning = new(Theme.Warn, Theme.Text)
    {
        // Any brighter, and the words on it would be faint.
        Colors = StateColors.Default with { Highlighted = new(0.92f, 0.92f, 0.92f), Pressed = new(0.8f, 0.8f, 0.8f) },
    };

    /// <summary>On the card table, where plates are dark.</summary>
    public static readonly ButtonStyle Plate = new(Theme.Plate, Theme.Text);

    public StateColors Colors { get; init; } = StateColors.Default;

    /// <summary>A line around the button; clear for none.</summary>
    public Color Border { get; init; } = Color.Clear;

    /// <summary>Dark words need a light ground, also when they are switched off.</summary>
    private static StateColors OnDarkWords => StateColors.Default with { Disabled = new(0.85f, 0.85f, 0.85f, 0.75f) };
}
