namespace Tavorin.Nimbrel.UI;

/// <summary>How much a button asks to be pressed.</summary>
public sealed record ButtonStyle(Color Fill, Color Text)
{
    /// <summary>Agree, go on, join: the one thing most people want here.</summary>
    public static readonly ButtonStyle Primary = new(Theme.Agree, Theme.Text);

    /// <summary>What is chosen now.</summary>
    public static readonly ButtonStyle Accent = new(Theme.Accent, Theme.OnAccent)
    {
        // Dark words need a lighter ground, also when they are switched off.
        Colors = StateColors.Default with { Disabled = new(0.85f, 0.85f, 0.85f, 0.75f) },
    };

    /// <summary>One of several things of the same weight.</summary>
    public static readonly ButtonStyle Plain = new(Color.White.Fade(0.1f), Theme.Text);

    /// <summary>What can be left alone: not now, cancel.</summary>
    public static readonly ButtonStyle Quiet = new(Color.White, Theme.TextQuiet) { Colors = StateColors.Ghost };

    /// <summary>What cannot be undone.</summary>
    public static readonly ButtonStyle Warning = new(Theme.Warn, Theme.Text);

    /// <summary>On the card table, where plates are dark.</summary>
    public static readonly ButtonStyle Plate = new(Theme.Plate, Theme.Text);

    public StateColors Colors { get; init; } = StateColors.Default;
}
