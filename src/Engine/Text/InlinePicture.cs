using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>A small picture that stands in a text like a letter. It is drawn in the colour of the text, or in a tint of its own.</summary>
public sealed class InlinePicture(Action<Painter, SKRect, Color> draw)
{
    internal const string Suits = "♠♥♦♣";

    /// <summary>The character that keeps a picture's place while the text is laid out.</summary>
    internal const string Placeholder = "\uFFFC";

    /// <summary>The suits in a box of 100 by 100; fonts draw them too differently, and some as coloured emoji.</summary>
    private static readonly InlinePicture[] SuitPictures =
    [
        new("M50 5C61 28 92 41 92 63C92 76 82 84 71 84C64 84 58 81 54 76C55 84 59 91 65 96L35 96C41 91 45 84 46 76C42 81 36 84 29 84C18 84 8 76 8 63C8 41 39 28 50 5Z"),
        new("M50 93C22 67 7 51 7 32C7 17 17 8 29 8C38 8 46 13 50 22C54 13 62 8 71 8C83 8 93 17 93 32C93 51 78 67 50 93Z"),
        new("M50 4C58 20 70 37 84 50C70 63 58 80 50 96C42 80 30 63 16 50C30 37 42 20 50 4Z"),
        new("M29 26a21 21 0 1 1 42 0a21 21 0 1 1 -42 0ZM7 59a21 21 0 1 1 42 0a21 21 0 1 1 -42 0ZM51 59a21 21 0 1 1 42 0a21 21 0 1 1 -42 0Z"
            + "M42 38L58 38L54 60C54 78 57 90 66 96L34 96C43 90 46 78 46 60Z"),
    ];

    private static readonly Dictionary<(string Set, string Name), InlinePicture> Registered = [];

    /// <summary>A silhouette, as SVG path data in a box of 100 by 100.</summary>
    public InlinePicture(string path)
        : this(Silhouette(path))
    {
    }

    /// <summary>Makes a picture known to the markup: &lt;sprite="set" name="name" color=#RRGGBBAA&gt;.</summary>
    public static void Register(string set, string name, InlinePicture picture) => Registered[(set, name)] = picture;

    /// <summary>The picture of one of the characters ♠ ♥ ♦ ♣.</summary>
    public static InlinePicture Suit(char suit) => SuitPictures[Suits.IndexOf(suit)];

    internal static InlinePicture? Find(string set, string name) => Registered.GetValueOrDefault((set, name));

    internal void Draw(Painter painter, SKRect box, Color color) => draw(painter, box, color);

    private static Action<Painter, SKRect, Color> Silhouette(string data)
    {
        var path = SKPath.ParseSvgPathData(data);
        return (painter, box, color) =>
        {
            painter.Canvas.Save();
            painter.Canvas.Translate(box.Left, box.Top);
            painter.Canvas.Scale(box.Width / 100, box.Height / 100);
            painter.Canvas.DrawPath(path, painter.Fill(color));
            painter.Canvas.Restore();
        };
    }
}
