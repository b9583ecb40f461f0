/*
 * Keeps the app's icons as SVG path text on a 24 by 24 grid and strokes them at the size of the
 * element that shows them. A shape parses its text when it is first drawn and keeps the result, so
 * elements that show the same static icon share one parsed path. The drawing element scales the
 * canvas from the grid to its box and draws that path in its own colour. Shapes therefore carry
 * neither colour nor size, and their coordinates have to stay on the grid.
 */
using SkiaSharp;

namespace Tavorin.Nimbrel.UI;

/// <summary>An icon drawn with one line of even width, on a square of 24 units.</summary>
public sealed record IconShape(string Name, string Path)
{
    /// <summary>
    /// Parsed on first use, then kept. Text that can't be parsed gives null, which the stroke in
    /// Draw can't take, so check a new path by drawing it.
    /// </summary>
    internal SKPath Shape => field ??= SKPath.ParseSvgPathData(Path);
}

/// <summary>All icons of the app.</summary>
public static class Icons
{
    /// <summary>
    /// Three bars from 4 to 20, which leave a margin of 4 for the round ends. The name also becomes
    /// the scene object's name in Elements.Icon.
    /// </summary>
    public static readonly IconShape Menu = new("menu", "M4 6.5H20M4 12H20M4 17.5H20");
    public static readonly IconShape Close = new("close", "M6 6L18 18M18 6L6 18");
    public static readonly IconShape Back = new("back", "M14.5 5L7.5 12L14.5 19");
    public static readonly IconShape Next = new("next", "M9.5 5L16.5 12L9.5 19");
    public static readonly IconShape Check = new("check", "M5 12.5L10 17.5L19 7.5");
    public static readonly IconShape Plus = new("plus", "M12 5V19M5 12H19");
    public static readonly IconShape Minus = new("minus", "M5 12H19");
    public static readonly IconShape Undo = new("undo", "M9 14L4.5 9.5L9 5M4.5 9.5H14A5 5 0 0 1 14 19.5H10");
    public static readonly IconShape Restart = new("restart", "M5 12A7 7 0 1 0 7.5 6.6M7.5 3V6.9H11.4");
    public static readonly IconShape Pause = new("pause", "M8.5 6V18M15.5 6V18");
    public static readonly IconShape Play = new("play", "M8 5.5L18 12L8 18.5Z");
    /// <summary>
    /// The pupil is two half circles, because an SVG arc that ends where it starts draws nothing.
    /// </summary>
    public static readonly IconShape Eye = new("eye", "M2.5 12C5 7.5 8.3 5.5 12 5.5S19 7.5 21.5 12C19 16.5 15.7 18.5 12 18.5S5 16.5 2.5 12ZM9 12A3 3 0 1 0 15 12A3 3 0 1 0 9 12");
    /// <summary>
    /// Strokes can only add colour, so the outline itself is broken where the slash crosses it,
    /// between (5, 8.7) and (9.5, 6) for example.
    /// </summary>
    public static readonly IconShape EyeOff = new("eye-off", "M4 4L20 20M9.5 6C14.5 4.5 18.8 7 21.5 12C20.8 13.3 20 14.4 19 15.3M14.5 18C9.5 19.5 5.2 17 2.5 12C3.2 10.7 4 9.6 5 8.7");
    public static readonly IconShape Person = new("person", "M8 8A4 4 0 1 0 16 8A4 4 0 1 0 8 8M4.5 20C5 15.8 8 13.8 12 13.8S19 15.8 19.5 20");
    public static readonly IconShape Friends = new("friends", "M5.5 8.5A3.5 3.5 0 1 0 12.5 8.5A3.5 3.5 0 1 0 5.5 8.5M2.5 19C3 15.5 5.5 13.8 9 13.8S15 15.5 15.5 19M15.5 5.3A3.5 3.5 0 0 1 15.5 11.8M17.5 14.2C20 14.8 21.2 16.4 21.5 19");
    public static readonly IconShape Clock = new("clock", "M4 12A8 8 0 1 0 20 12A8 8 0 1 0 4 12M12 7V12L15.5 14");
    /// <summary>
    /// The last stroke is just 0.1 long: its round caps turn it into the dot of the "i", about 2
    /// wide.
    /// </summary>
    public static readonly IconShape Info = new("info", "M4 12A8 8 0 1 0 20 12A8 8 0 1 0 4 12M12 11V16M12 7.9V8");
    public static readonly IconShape Warning = new("warning", "M12 4.5L21 19.5H3ZM12 10V14M12 16.9V17");
    public static readonly IconShape Sound = new("sound", "M4 9.5V14.5H7.5L12 18.5V5.5L7.5 9.5ZM15.5 9A4.5 4.5 0 0 1 15.5 15M18 6.5A8 8 0 0 1 18 17.5");
    public static readonly IconShape Mute = new("mute", "M4 9.5V14.5H7.5L12 18.5V5.5L7.5 9.5ZM16 9.5L21 14.5M21 9.5L16 14.5");
    public static readonly IconShape Microphone = new("mic", "M9 7A3 3 0 0 1 15 7V11.5A3 3 0 0 1 9 11.5ZM5.5 11.5A6.5 6.5 0 0 0 18.5 11.5M12 18V21M8.5 21H15.5");
    public static readonly IconShape MicrophoneOff = new("mic-off", "M4 4L20 20M9 9V11.5A3 3 0 0 0 13.5 14M9.3 5.7A3 3 0 0 1 15 7V11.3M5.5 11.5A6.5 6.5 0 0 0 15.8 16.8M18.5 11.5A6.5 6.5 0 0 1 18 14M12 18V21M8.5 21H15.5");
    public static readonly IconShape Camera = new("camera", "M3 8A2 2 0 0 1 5 6H13.5A2 2 0 0 1 15.5 8V16A2 2 0 0 1 13.5 18H5A2 2 0 0 1 3 16ZM15.5 10.5L21 7.5V16.5L15.5 13.5");
    public static readonly IconShape CameraOff = new("camera-off", "M4 4L20 20M9.5 6H13.5A2 2 0 0 1 15.5 8V12M15.5 10.5L21 7.5V16.5L18.5 15.2M15.2 17A2 2 0 0 1 13.5 18H5A2 2 0 0 1 3 16V8A2 2 0 0 1 5 6");
    public static readonly IconShape Settings = new("settings", "M4 7H12M17 7H20M12 7A2.5 2.5 0 1 0 17 7A2.5 2.5 0 1 0 12 7M4 17H7M12 17H20M7 17A2.5 2.5 0 1 0 12 17A2.5 2.5 0 1 0 7 17");
    public static readonly IconShape Star = new("star", "M12 3.8L14.6 9.2L20.5 10L16.2 14.1L17.3 20L12 17.1L6.7 20L7.8 14.1L3.5 10L9.4 9.2Z");
    public static readonly IconShape Trophy = new("trophy", "M8 4H16V10A4 4 0 0 1 8 10ZM8 5.5H4.5C4.5 9 6 10.5 8.3 10.8M16 5.5H19.5C19.5 9 18 10.5 15.7 10.8M12 14V18M8.5 20H15.5");
    public static readonly IconShape Bulb = new("bulb", "M9.5 17H14.5M10 20H14M9.5 17C9.5 14.5 6.5 13.2 6.5 9.5A5.5 5.5 0 0 1 17.5 9.5C17.5 13.2 14.5 14.5 14.5 17");
    public static readonly IconShape Chat = new("chat", "M4 6.5A2 2 0 0 1 6 4.5H18A2 2 0 0 1 20 6.5V14A2 2 0 0 1 18 16H11L6.5 19.8V16H6A2 2 0 0 1 4 14Z");
    public static readonly IconShape Spade = new("spade", "M12 3.5C9 7.5 4.5 9.8 4.5 13.6A3.7 3.7 0 0 0 11 16C10.8 18 10 19.4 8.7 20.5H15.3C14 19.4 13.2 18 13 16A3.7 3.7 0 0 0 19.5 13.6C19.5 9.8 15 7.5 12 3.5Z");
    public static readonly IconShape Copy = new("copy", "M9 9H19V19H9ZM15 9V5H5V15H9");
    public static readonly IconShape CardBack = new("card-back", "M6 3.5H18V20.5H6ZM12 8L15 12L12 16L9 12Z");
    public static readonly IconShape CardFront = new("card-front", "M6 3.5H18V20.5H6ZM12 15.5L8.9 12A1.8 1.8 0 0 1 12 9.9A1.8 1.8 0 0 1 15.1 12Z");
    public static readonly IconShape Table = new("table", "M3 9.5A9 4 0 1 0 21 9.5A9 4 0 1 0 3 9.5M6.5 13V19.5M17.5 13V19.5");
    public static readonly IconShape Coin = new("coin", "M4 12A8 8 0 1 0 20 12A8 8 0 1 0 4 12M12 8.5L14.8 12L12 15.5L9.2 12Z");
    public static readonly IconShape Pack = new("pack", "M4.5 10H19.5V20H4.5ZM3.5 6.5H20.5V10H3.5ZM12 6.5V20M12 6.5L8.5 3.5M12 6.5L15.5 3.5");

    /// <summary>
    /// Has to stay below the icons: static fields are set in the order of the text, so an icon
    /// declared further down would be null here. A new icon must be added by hand.
    /// </summary>
    public static readonly IReadOnlyList<IconShape> All =
    [
        Menu, Close, Back, Next, Check, Plus, Minus, Undo, Restart, Pause, Play, Eye, EyeOff, Person, Friends, Clock, Info, Warning,
        Sound, Mute, Microphone, MicrophoneOff, Camera, CameraOff, Settings, Star, Trophy, Bulb, Chat, Spade, Copy,
        CardBack, CardFront, Table, Coin, Pack,
    ];
}

/// <summary>Shows an icon in its colour.</summary>
public sealed class IconPicture : Graphic
{
    private const float Grid = 24;

    public IconShape Icon { get; set => Set(ref field, value); } = Icons.Menu;

    /// <summary>
    /// In grid units, so it grows with the box: 2 becomes 4 in a box of 48.
    /// </summary>
    public float LineWidth { get; set => Set(ref field, value); } = 2;

    /// <summary>Whether the area within the line is filled, too.</summary>
    public bool Filled { get; set => Set(ref field, value); }

    protected override void Draw(Painter painter, SKRect box)
    {
        var canvas = painter.Canvas;
        canvas.Save();
        // Moves before scaling, as the box's corner is in canvas units, not grid units.
        canvas.Translate(box.Left, box.Top);
        // A box of 22 gives 22 / 24, about 0.92. Width and height scale apart, so only a square
        // box keeps the line even.
        canvas.Scale(box.Width / Grid, box.Height / Grid);
        var line = painter.Stroke(Color, LineWidth);
        line.StrokeCap = SKStrokeCap.Round;
        line.StrokeJoin = SKStrokeJoin.Round;
        canvas.DrawPath(Icon.Shape, line);
        // If the painter hands this paint out again, a cap left round would lengthen the ends of
        // later lines.
        line.StrokeCap = SKStrokeCap.Butt;
        // Open parts are filled as if closed by a straight edge. Direction matters for inner
        // parts: the diamond of Coin runs against its circle and stays empty, while that of
        // CardBack runs with its frame and is filled over.
        if (Filled)
            canvas.DrawPath(Icon.Shape, painter.Fill(Color));
        // Undoes the move and the scale, which would otherwise apply to whatever is drawn next on
        // this canvas.
        canvas.Restore();
    }
}
