using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Topten.RichTextKit;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>
/// A text broken into lines for one width, ready to be drawn any number of times.
/// It is made of blocks below each other; an indent or a tab within a line begins one beside the last.
/// </summary>
internal sealed class TextLayout : IDisposable
{
    /// <summary>The width by which indents are measured while the text has no width of its own.</summary>
    private const float WidthForIndents = 480;

    /// <summary>The distance of tab stops, as a multiple of the font's size.</summary>
    private const float TabWidth = 4;

    /// <summary>The last line of a short text is at least this part of the longest one, where that takes no more lines.</summary>
    private const float LeastLastLine = 0.5f;

    /// <summary>In a text of more lines, nobody minds a short one at the end.</summary>
    private const int ShortText = 4;

    private readonly List<Line> lines = [];
    private readonly float width;
    private readonly int maxLines;
    private Block? block;
    private int lineBreaks;
    private TextRun brokenRun;
    private bool tabbed;
    private float bottom;

    public TextLayout(IEnumerable<TextRun> runs, float width = float.PositiveInfinity, int maxLines = int.MaxValue)
    {
        (this.width, this.maxLines) = (width, maxLines);
        foreach (var run in runs)
            Add(run);
        // In a document, the paragraphs look better if all of them are equally wide.
        if (lines.Count == 0 && block is not null)
            FillLastLine(block.Text);
        Close();
        // Whole units keep a text from breaking anew when it is given its own size, and keep its neighbours sharp.
        Size = new Vector2(MathF.Ceiling(lines.Select(line => line.Left + line.Width).DefaultIfEmpty().Max()), MathF.Ceiling(bottom));
    }

    public Vector2 Size { get; }

    /// <summary>Whether a line ends in the middle of a word, since the word is longer than the line.</summary>
    public bool BreaksWords { get; private set; }

    /// <summary>Whether the text ends in an ellipsis.</summary>
    public bool IsCut { get; private set; }

    /// <summary>Whether the place of a part depends on the width, as with indents and tabs.</summary>
    public bool HasColumns { get; private set; }

    /// <summary>How many lines stand below each other so far.</summary>
    private int Rows => lines.Count == 0 ? 0 : lines[^1].Row + 1;

    /// <summary>Draws the text with its upper left corner at a point; its lines are aligned within the room, 0 being left and 1 right.</summary>
    public void Draw(Painter painter, Vector2 at, float room, float align, Color tint)
    {
        var canvas = painter.Canvas;
        var seen = canvas.LocalClipBounds;
        foreach (var line in lines)
        {
            if (at.Y + line.Top > seen.Bottom || at.Y + line.Top + line.Height < seen.Top)
                continue;
            var left = at.X + Shift(line, room, align);
            foreach (var part in line.Parts)
                part.Draw(painter, new Vector2(left, at.Y), tint);
        }
    }

    /// <summary>
    /// The links with their places, counted downward from the upper left corner. One that goes on in the next line comes once for each line.
    /// </summary>
    public IEnumerable<(string Id, Area Place)> Links(float room, float align)
    {
        foreach (var line in lines)
        {
            for (var i = 0; i < line.Parts.Length; i++)
            {
                var first = line.Parts[i];
                if (first.Run.Link is not { } id)
                    continue;
                while (i + 1 < line.Parts.Length && line.Parts[i + 1].Run.Link == id)
                    i++;
                var width = line.Parts[i].Left + line.Parts[i].Width - first.Left;
                yield return (id, new Area(new(first.Left + Shift(line, room, align), line.Top), new(width, line.Height)));
            }
        }
    }

    /// <summary>How far from the left a caret stands before a character of a text on one line.</summary>
    public float CaretAt(int character) => block?.Text.GetCaretInfo(new CaretPosition(character)).CaretXCoord ?? 0;

    /// <summary>The character of a text on one line before which a caret would stand nearest.</summary>
    public int CharacterAt(float x) => block?.Text.HitTest(x, block.Text.MeasuredHeight / 2).ClosestCodePointIndex ?? 0;

    public void Dispose()
    {
        foreach (var part in lines.SelectMany(line => line.Parts))
            part.Glyphs?.Dispose();
    }

    /// <summary>A text with columns moves as a whole, so that they stay below each other.</summary>
    private float Shift(Line line, float room, float align) =>
        align == 0 ? 0 : MathF.Round((room - (HasColumns ? Size.X : line.Width)) * align);

    private void Add(TextRun run)
    {
        var text = run.Text.AsSpan();
        while (true)
        {
            var end = text.IndexOfAny('\n', '\t');
            var part = end < 0 ? text : text[..end];
            if (part.Length > 0)
                Add(part.ToString(), run);
            if (end < 0)
                return;
            if (text[end] == '\t')
                tabbed = true;
            else if (lineBreaks++ == 0)
                brokenRun = run;
            text = text[(end + 1)..];
        }
    }

    private void Add(string text, TextRun run)
    {
        var style = new RunStyle(run);
        block ??= NewBlock(run);
        // A long text is laid out much faster by the paragraph, but an ellipsis can stand only for what is left out of the same block.
        var newParagraph = lineBreaks > 0 && maxLines == int.MaxValue;
        // The break that ends a block's last line adds no line to it, those after it add empty ones.
        // They look like the text they end, not like the heading that may follow.
        if (lineBreaks > 0)
            block.Text.AddText(new string('\n', lineBreaks), new RunStyle(brokenRun));
        if (newParagraph || tabbed || block.Indent != run.Indent)
        {
            Close();
            block = NewBlock(run);
        }
        lineBreaks = 0;
        block.Text.AddText(text, style);
    }

    private Block NewBlock(TextRun run)
    {
        var across = float.IsFinite(width) ? width : WidthForIndents;
        var left = run.Indent * across;
        var beside = lineBreaks == 0 && lines.Count > 0 ? lines[^1] : null;
        var end = beside is null ? 0 : beside.Left + beside.Width;
        if (tabbed)
            left = (MathF.Floor(end / (run.Style.Size * TabWidth)) + 1) * run.Style.Size * TabWidth;
        else if (beside is not null)
            left = MathF.Max(left, end + (run.Style.Size / 4));
        HasColumns |= left > 0;
        var made = new Block(left, tabbed ? -1 : run.Indent, beside);
        tabbed = false;
        made.Text.FontMapper = TextFonts.Shared;
        made.Text.Alignment = TextAlignment.Left;
        if (float.IsFinite(width))
            made.Text.MaxWidth = MathF.Max(width - left, run.Style.Size * 2);
        if (maxLines < int.MaxValue)
            made.Text.MaxLines = Math.Max(0, maxLines - (beside?.Row ?? Rows));
        return made;
    }

    /// <summary>Ends the open block, and adds its lines to those of the layout.</summary>
    private void Close()
    {
        if (block is null || block.Text.MaxLines == 0 || block.Text.Lines.Count == 0)
            return;
        var text = block.Text;
        var top = block.Beside is { } beside ? beside.Baseline - text.Lines[0].BaseLine : bottom;
        var row = block.Beside?.Row ?? Rows;
        foreach (var line in text.Lines)
        {
            var parts = line.Runs
                .Where(run => run.RunKind != FontRunKind.TrailingWhitespace && run.Length > 0)
                .Select(run => new Part(run, block.Left, top, top + line.YCoord + line.BaseLine))
                .ToArray();
            lines.Add(new Line(row++, block.Left, top + line.YCoord, line.Width, line.Height, top + line.YCoord + line.BaseLine, parts));
            BreaksWords |= IsWithinWord(text, line.End);
            IsCut |= line.Runs.Any(run => run.RunKind == FontRunKind.Ellipsis);
        }
        bottom = MathF.Max(bottom, top + text.MeasuredHeight);
    }

    /// <summary>Breaks the lines of a short text earlier if hardly a word would be left for the last one.</summary>
    private static void FillLastLine(TextBlock text)
    {
        var (width, count) = (text.MaxWidth, text.Lines.Count);
        if (count is < 2 or > ShortText || text.Truncated)
            return;
        do
        {
            var longest = text.Lines.Max(line => line.Width);
            if ((text.Lines.LastOrDefault(line => line.Width > 0)?.Width ?? 0) >= longest * LeastLastLine)
                return;
            text.MaxWidth = longest - 1;
        }
        while (text.Lines.Count == count && !text.Truncated && text.Lines.All(line => IsBetweenWords(text, line.End)));
        text.MaxWidth = width;
    }

    private static bool IsBetweenWords(TextBlock text, int at) =>
        at >= text.Length || text.CodePoints[at - 1] is ' ' or '\n' || text.CodePoints[at] is ' ' or '\n';

    private static bool IsWithinWord(TextBlock text, int at) =>
        at > 0 && at < text.Length && IsLetter(text.CodePoints[at - 1]) && IsLetter(text.CodePoints[at]);

    /// <summary>Chinese, Japanese and Korean texts may break anywhere.</summary>
    private static bool IsLetter(int character) => character < 0x2E80 && char.IsLetterOrDigit((char)character);

    private sealed record Line(int Row, float Left, float Top, float Width, float Height, float Baseline, Part[] Parts);

    private sealed record Block(float Left, float Indent, Line? Beside)
    {
        public TextBlock Text { get; } = new();
    }

    /// <summary>A run's style as the text library reads it, with the run itself.</summary>
    private sealed class RunStyle : Style
    {
        public RunStyle(TextRun run)
        {
            Run = run;
            FontSize = run.Picture is null ? run.Style.Size : run.Style.Size * Part.PictureSize;
            FontWeight = (int)(run.Picture is null ? run.Style.Weight : Drawing.FontWeight.Regular);
            FontItalic = run.Style.Italic && run.Picture is null;
            LineHeight = run.Style.LineHeight;
            LetterSpacing = run.Style.LetterSpacing;
        }

        public TextRun Run { get; }
    }

    /// <summary>A piece of a line that is drawn at once.</summary>
    private sealed class Part
    {
        /// <summary>Pictures are a little higher than capital letters, as parts of the font's size.</summary>
        public const float PictureSize = 0.84f;

        private readonly float baseline;

        /// <summary>The places of letters that no font of this machine has. A box is drawn for each, so that no name is invisible.</summary>
        private readonly SKPoint[] missing = [];

        public Part(FontRun run, float left, float top, float baseline)
        {
            Run = ((RunStyle)run.Style).Run;
            (Left, Width, this.baseline) = (left + run.XCoord, run.Width, baseline);
            if (Run.Picture is not null && run.RunKind != FontRunKind.Ellipsis)
                return;

            using var font = new SKFont(run.Typeface, run.Style.FontSize)
            {
                Subpixel = true,
                Edging = SKFontEdging.Antialias,
                Hinting = SKFontHinting.None,
                Embolden = Run.Style.Weight >= FontWeight.SemiBold && run.Typeface.FontWeight < (int)FontWeight.SemiBold,
            };
            var places = run.GlyphPositions.ToArray();
            foreach (ref var place in places.AsSpan())
                place.Offset(left, top);
            using var builder = new SKTextBlobBuilder();
            builder.AddPositionedRun(run.Glyphs.AsSpan(), font, places);
            Glyphs = builder.Build();
            missing = [.. places.Where((_, i) => run.Glyphs[i] == 0)];
        }

        public TextRun Run { get; }

        public float Left { get; }

        public float Width { get; }

        public SKTextBlob? Glyphs { get; }

        public void Draw(Painter painter, Vector2 at, Color tint)
        {
            var (color, size) = (Run.Style.Color * tint, Run.Style.Size);
            var left = at.X + Left;
            if (Glyphs is not null)
            {
                painter.Canvas.DrawText(Glyphs, at.X, at.Y, painter.Fill(color));
                foreach (var place in missing)
                {
                    var box = SKRect.Create(at.X + place.X + (size * 0.07f), at.Y + place.Y - (size * 0.7f), size * 0.46f, size * 0.7f);
                    painter.Canvas.DrawRect(box, painter.Stroke(color, size / 16));
                }
            }
            else if (Run.Picture is { } picture)
            {
                var box = SKRect.Create(left, at.Y + baseline - (size * 0.77f), Width, size * PictureSize);
                picture.Draw(painter, box, color);
            }
            if (Run.Style.Underline)
                DrawLine(0.13f);
            if (Run.Style.StrikeThrough)
                DrawLine(-0.29f);

            void DrawLine(float below)
            {
                var y = at.Y + baseline + (size * below);
                painter.Canvas.DrawRect(left, y, Width, MathF.Max(1, size / 15), painter.Fill(color));
            }
        }
    }
}
