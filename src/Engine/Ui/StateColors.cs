namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>What a control's picture is tinted with in each of its states, and how long the change takes.</summary>
public sealed record StateColors
{
    /// <summary>Brighter under the pointer, darker when pressed, pale when disabled.</summary>
    public static readonly StateColors Default = new();

    /// <summary>For controls that have no background until the pointer is over them.</summary>
    public static readonly StateColors Ghost = new()
    {
        Normal = Color.White.Fade(0),
        Selected = Color.White.Fade(0.16f),
        Highlighted = Color.White.Fade(0.09f),
        Pressed = Color.White.Fade(0.05f),
        Disabled = Color.White.Fade(0),
    };

    /// <summary>For controls as bright as paper, which can't become brighter: they turn golden under the pointer.</summary>
    public static readonly StateColors Paper = new()
    {
        Highlighted = new(1, 0.9f, 0.7f),
        Pressed = new(0.9f, 0.78f, 0.56f),
    };

    public Color Normal { get; init; } = Color.White;

    public Color Highlighted { get; init; } = new(1.1f, 1.1f, 1.1f);

    public Color Pressed { get; init; } = new(0.86f, 0.86f, 0.86f);

    public Color Selected { get; init; } = Color.White;

    public Color Disabled { get; init; } = new(0.85f, 0.85f, 0.85f, 0.4f);

    /// <summary>The opacity of the texts and icons on a disabled control, which have no colours for its states.</summary>
    public float DisabledContent { get; init; } = 0.5f;

    public float Multiplier { get; init; } = 1;

    public float FadeSeconds { get; init; } = 0.1f;

    public Color Of(ControlState state)
    {
        var color = state switch
        {
            ControlState.Highlighted => Highlighted,
            ControlState.Pressed => Pressed,
            ControlState.Selected => Selected,
            ControlState.Disabled => Disabled,
            _ => Normal,
        };
        return new Color(color.R * Multiplier, color.G * Multiplier, color.B * Multiplier, color.A);
    }
}

public enum ControlState
{
    Normal,
    Highlighted,
    Pressed,
    Selected,
    Disabled,
}
