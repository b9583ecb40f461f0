using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>The colours of a text field.</summary>
public sealed record FieldLook
{
    public static readonly FieldLook Default = new();

    /// <summary>The colours of a field with a wrong entry.</summary>
    public static readonly FieldLook Error = new() { Background = Theme.Warn.Fade(0.16f), Border = Theme.Warn, FocusedBorder = Theme.Warn };

    public Color Background { get; init; } = new(1, 1, 1, 0.08f);

    public Color Border { get; init; } = new(1, 1, 1, 0.16f);

    public Color FocusedBorder { get; init; } = Theme.Accent;
}
