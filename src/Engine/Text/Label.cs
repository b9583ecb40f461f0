using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>
/// A text, with markup for its looks, links and pictures (see <see cref="Markup"/>).
/// It is laid out only when its text, style or width changes; a new tint or opacity costs nothing.
/// </summary>
public sealed class Label : Graphic, IMeasured
{
    /// <summary>The most letters that a label shows. Longer ones come only from a server that wants to freeze the app.</summary>
    public const int LongestText = 20_000;

    private string text = "";
    private bool hasMarkup = true;
    private float? fontSize;
    private (Vector2 Box, float Size)? fittedSize;

    /// <summary>The text with lines of any length, and the text broken to the width of the last drawing.</summary>
    private TextLayout? free;
    private TextLayout? broken;
    private (float Size, float Width) brokenFor;

    private float leastSize = Canvas.LeastTextSize;

    public string Text
    {
        get => text;
        set => SetText(value, markup: true);
    }

    /// <summary>False for a text that is shown exactly as it was typed.</summary>
    public bool HasMarkup => hasMarkup;

    public TextStyle Style { get; set => SetAndMeasure(ref field, value); } = TextStyle.Body;

    /// <summary>
    /// The size of the style unless another one is set, but large enough for the window; with <see cref="AutoSize"/>, the one that fits.
    /// </summary>
    public float FontSize
    {
        get => AutoSize is null ? MathF.Max(fontSize ?? Style.Size, leastSize) : SizeThatFits(Object?.Size ?? Vector2.Zero);
        set => SetAndMeasure(ref fontSize, value);
    }

    /// <summary>
    /// When set, the text is as large as its box allows, between these two sizes. In a small window, both grow until people can read them.
    /// </summary>
    public (float Min, float Max)? AutoSize { get; set => SetAndMeasure(ref field, value); }

    /// <summary>Where in its box the text stands and where its lines begin, as fractions from the lower left corner.</summary>
    public Vector2 Align { get; set => Set(ref field, value); } = Layout.Align.Left;

    /// <summary>What does not fit into so many lines ends in an ellipsis.</summary>
    public int MaxLines { get; set => SetAndMeasure(ref field, value); } = int.MaxValue;

    /// <summary>Without wrapping, the text stays on one line and ends in an ellipsis where its box ends.</summary>
    public bool Wraps
    {
        get => MaxLines != 1;
        set => MaxLines = !value ? 1 : Wraps ? MaxLines : int.MaxValue;
    }

    /// <summary>Whether the text becomes narrower where its neighbours need the room.</summary>
    public bool GivesWay { get; set => SetAndMeasure(ref field, value); } = true;

    /// <summary>The size of the text if its lines may be as long as they like. It is right at once after a change.</summary>
    public Vector2 TextSize => Free.Size;

    /// <summary>Whether the text ends in an ellipsis, since there is no room for all of it.</summary>
    internal bool IsCut => LayOutFor(FontSize, Object.Width).IsCut;

    private TextLayout Free => free ??= LayOut(Bounds?.Max ?? FontSize, float.PositiveInfinity);

    /// <summary>The sizes between which the text fits itself into its box, both large enough for the window.</summary>
    private (float Min, float Max)? Bounds =>
        AutoSize is var (min, max) ? (MathF.Max(min, leastSize), MathF.Max(max, leastSize)) : null;

    /// <summary>Escapes typed text for use inside markup, so that it is shown as it was typed.</summary>
    public static string Escape(string typed) => Markup.Escape(typed);

    /// <summary>Shows a text without markup: for names and all else that people typed.</summary>
    public void SetPlain(string typed) => SetText(typed, markup: false);

    public Extent MeasureWidth() => new(GivesWay ? MathF.Min(TextSize.X, FontSize * 3) : TextSize.X, TextSize.X);

    public Extent MeasureHeight(float width)
    {
        var height = LayOutFor(Bounds?.Max ?? FontSize, width).Size.Y;
        return new Extent(Bounds is var (min, _) ? MathF.Min(height, min * 1.4f) : height, height);
    }

    /// <summary>The ids of all links with their places, seen from the pivot; once for each line that a link stands on.</summary>
    public IEnumerable<(string Id, Area Place)> Links
    {
        get
        {
            var (area, layout) = (Object.Area, LayOutFor(FontSize, Object.Width));
            var top = area.Max.Y - ((area.Size.Y - layout.Size.Y) * (1 - Align.Y));
            return layout.Links(area.Size.X, Align.X).Select(link =>
                (link.Id, new Area(new(area.Min.X + link.Place.Min.X, top - link.Place.Max.Y), link.Place.Size)));
        }
    }

    /// <summary>The id of the link at a place in the world, such as that of a tap; null where there is none.</summary>
    public string? LinkAt(Vector2 place)
    {
        var point = Object.FromWorld(place);
        return Links.FirstOrDefault(link => link.Place.Contains(point)).Id;
    }

    /// <summary>Makes a small text larger if the window has become small.</summary>
    internal void WindowChanged()
    {
        var before = FontSize;
        leastSize = Canvas.LeastTextSize;
        if (FontSize != before || AutoSize is not null)
            Measure();
    }

    protected internal override void Draw(Painter painter, SKRect box)
    {
        if (text == "")
            return;
        var layout = LayOutFor(FontSize, box.Width);
        var top = box.Top + ((box.Height - layout.Size.Y) * (1 - Align.Y));
        layout.Draw(painter, new Vector2(box.Left, top), box.Width, Align.X, Color);
    }

    protected override void Destroyed() => Forget();

    private void SetText(string value, bool markup)
    {
        if (value.Length > LongestText)
            value = $"{value.AsSpan(0, LongestText)}…";
        if (text == value && hasMarkup == markup)
            return;
        (text, hasMarkup) = (value, markup);
        Measure();
    }

    private void SetAndMeasure<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Measure();
    }

    private void Measure()
    {
        Forget();
        Object?.RequestLayout();
        Redraw();
    }

    private void Forget()
    {
        free?.Dispose();
        broken?.Dispose();
        (free, broken, fittedSize) = (null, null, null);
    }

    private TextLayout LayOut(float size, float width)
    {
        var style = Style.Size == size ? Style : Style with { Size = size };
        return new TextLayout(hasMarkup ? Markup.Parse(text, style) : Markup.Plain(text, style), width, MaxLines);
    }

    private TextLayout LayOutFor(float size, float width)
    {
        if (Bounds is not var (_, max) || size == max)
        {
            if (Free.Size.X <= width && !Free.HasColumns)
                return Free;
        }
        if (broken is null || brokenFor != (size, width))
        {
            broken?.Dispose();
            (broken, brokenFor) = (LayOut(size, width), (size, width));
        }
        return broken;
    }

    private float SizeThatFits(Vector2 box)
    {
        if (fittedSize is { } known && known.Box == box)
            return known.Size;
        var (min, max) = Bounds!.Value;
        var (fits, tooLarge) = Fits(max) ? (max, max) : (min, max);
        while (tooLarge - fits > 0.25f)
        {
            var size = (fits + tooLarge) / 2;
            (fits, tooLarge) = Fits(size) ? (size, tooLarge) : (fits, size);
        }
        fittedSize = (box, fits);
        return fits;

        bool Fits(float size)
        {
            using var tried = LayOut(size, MaxLines == 1 ? float.PositiveInfinity : box.X);
            return tried.Size.X <= box.X && tried.Size.Y <= box.Y && !tried.BreaksWords;
        }
    }
}
