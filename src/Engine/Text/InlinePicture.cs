using System.Collections.Concurrent;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>A small picture that stands in a text like a letter. It is drawn in the colour of the text, or in a tint of its own.</summary>
public sealed class InlinePicture(Action<Painter, SKRect, Color> draw)
{
    internal const string Suits = "♠♥♦♣";

    /// <summary>The character that keeps a picture's place while the text is laid out.</summary>
    internal const string Placeholder = "\uFFFC";

    private static readonly InlinePicture[] SuitPictures =
        [new(SuitOutlines.Spades), new(SuitOutlines.Hearts), new(SuitOutlines.Diamonds), new(SuitOutlines.Clubs)];

    private static readonly ConcurrentDictionary<(string Set, string Name), InlinePicture> Registered = new();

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
