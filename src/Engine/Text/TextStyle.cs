using System.Diagnostics.CodeAnalysis;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>How a text looks. The named ones are the app's; an element that needs another one says <c>with</c>.</summary>
public sealed record TextStyle
{
    /// <summary>The heading of a page.</summary>
    public static readonly TextStyle Page = new() { Size = 30, Weight = FontWeight.Bold };

    /// <summary>The heading of a card, a dialog or a chapter.</summary>
    public static readonly TextStyle Title = new() { Size = 23, Weight = FontWeight.Bold };

    public static readonly TextStyle Subtitle = new() { Size = 18, Weight = FontWeight.Bold };

    public static readonly TextStyle Body = new();

    /// <summary>A name or an amount that stands out in running text.</summary>
    public static readonly TextStyle Strong = new() { Weight = FontWeight.SemiBold };

    /// <summary>An explanation below a line.</summary>
    public static readonly TextStyle Small = new() { Size = 15, Color = Theme.TextQuiet };

    public static readonly TextStyle Note = new() { Size = 14, Color = Theme.TextQuiet };

    public static readonly TextStyle Button = new() { Size = 15, Weight = FontWeight.Bold };

    public static readonly TextStyle Link = new() { Weight = FontWeight.SemiBold, Color = Theme.Accent, Underline = true };

    private static readonly Dictionary<string, TextStyle> Named = new()
    {
        [nameof(Page)] = Page,
        [nameof(Title)] = Title,
        [nameof(Subtitle)] = Subtitle,
        [nameof(Body)] = Body,
        [nameof(Strong)] = Strong,
        [nameof(Small)] = Small,
        [nameof(Note)] = Note,
        [nameof(Button)] = Button,
        [nameof(Link)] = Link,
    };

    public float Size { get; init; } = 16;

    public FontWeight Weight { get; init; } = FontWeight.Regular;

    public Color Color { get; init; } = Theme.Text;

    /// <summary>The distance of lines, 1 being the font's own.</summary>
    public float LineHeight { get; init; } = 1;

    public float LetterSpacing { get; init; }

    public bool Italic { get; init; }

    public bool Underline { get; init; }

    public bool StrikeThrough { get; init; }

    public bool UpperCase { get; init; }

    public static bool TryFind(string name, [NotNullWhen(true)] out TextStyle? style) => Named.TryGetValue(name, out style);

    internal TextStyle AtLeast(FontWeight weight) => Weight < weight ? this with { Weight = weight } : this;

    /// <summary>
    /// This style for a part of a text in another one. A link keeps the size of the text around it.
    /// A style without its own colour takes that of the text around it, which may stand on paper or on felt.
    /// </summary>
    internal TextStyle Within(TextStyle around) =>
        this == Link ? around.AtLeast(Weight) with { Color = Color, Underline = true }
        : Color == Theme.Text ? this with { Color = around.Color }
        : this;
}
