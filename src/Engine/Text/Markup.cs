using System.Globalization;
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>
/// Reads the markup of labels: b, i, u, s, color, link, style, indent and sprite (an inline picture).
/// A tag that is unknown, or lacks its other half, is shown as text.
/// </summary>
public static partial class Markup
{
    /// <summary>An invisible character. After a "&lt;" it keeps a tag from being read as one.</summary>
    private const char Harmless = '\u2060';

    private static readonly Dictionary<string, Color> ColorNames = new()
    {
        ["white"] = "#FFFFFF",
        ["black"] = "#000000",
        ["grey"] = "#808080",
        ["gray"] = "#808080",
        ["red"] = Theme.TextWarn,
        ["green"] = Theme.Agree,
        ["blue"] = "#3E8EF7",
        ["yellow"] = "#F2D24B",
        ["orange"] = "#E8833A",
        ["purple"] = "#8A5BD6",
    };

    /// <summary>Escapes typed text, so that it is shown as it was typed inside markup.</summary>
    public static string Escape(string typed) => typed.Replace("<", $"<{Harmless}");

    public static List<TextRun> Parse(string text, TextStyle style)
    {
        var runs = new List<TextRun>();
        var open = new List<Tag>();
        var at = 0;
        foreach (var tag in Pair(text))
        {
            Add(text[at..tag.Start]);
            at = tag.End;
            if (tag.Opened is not null)
                open.Remove(tag.Opened);
            else if (tag.Name == "sprite")
                runs.Add(tag.Change!(Look()));
            else
                open.Add(tag);
        }
        Add(text[at..]);
        return runs;

        void Add(string part)
        {
            if (part != "")
                AddPlain(runs, part.Replace($"<{Harmless}", "<"), Look());
        }

        TextRun Look() => open.Aggregate(new TextRun("", style), (look, tag) => tag.Change!(look));
    }

    /// <summary>Text without markup: only the card suits in it become pictures.</summary>
    public static List<TextRun> Plain(string text, TextStyle style)
    {
        var runs = new List<TextRun>();
        AddPlain(runs, text, new TextRun("", style));
        return runs;
    }

    private static void AddPlain(List<TextRun> runs, string text, TextRun look)
    {
        if (look.Style.UpperCase)
            text = text.ToUpperInvariant();
        var at = 0;
        for (int i; (i = text.AsSpan(at).IndexOfAny(InlinePicture.Suits)) >= 0; at += i + 1)
        {
            if (i > 0)
                runs.Add(look with { Text = text.Substring(at, i) });
            runs.Add(look with { Text = InlinePicture.Placeholder, Picture = InlinePicture.Suit(text[at + i]) });
        }
        if (at < text.Length)
            runs.Add(look with { Text = text[at..] });
    }

    /// <summary>The tags that count, in order: pictures, and those that have both halves.</summary>
    private static IEnumerable<Tag> Pair(string text)
    {
        var tags = new List<Tag>();
        var waiting = new Dictionary<string, Stack<Tag>>();
        foreach (Match match in TagPattern().Matches(text))
        {
            var (name, value) = (match.Groups["name"].Value, match.Groups["value"].Value);
            var tag = new Tag(name, match.Index, match.Index + match.Length);
            if (!waiting.TryGetValue(name, out var unclosed))
                waiting[name] = unclosed = new Stack<Tag>();

            if (match.Groups["close"].Success)
            {
                if (!unclosed.TryPop(out var opened))
                    continue;
                tag.Opened = opened;
                opened.Counts = tag.Counts = true;
            }
            else
            {
                tag.Change = name == "sprite" ? PictureOf(value, match.Groups["more"].Value) : ChangeOf(name, value);
                if (tag.Change is null)
                    continue;
                tag.Counts = name == "sprite";
                unclosed.Push(tag);
            }
            tags.Add(tag);
        }
        return tags.Where(tag => tag.Counts);
    }

    /// <summary>What an opening tag does to the text after it; null for an unknown tag or a wrong value.</summary>
    private static Func<TextRun, TextRun>? ChangeOf(string name, string value)
    {
        switch (name)
        {
            case "b":
                return run => run with { Style = run.Style.AtLeast(FontWeight.Bold) };
            case "i":
                return run => run with { Style = run.Style with { Italic = true } };
            case "u":
                return run => run with { Style = run.Style with { Underline = true } };
            case "s":
                return run => run with { Style = run.Style with { StrikeThrough = true } };
            case "color" when TryReadColor(value, out var color):
                return run => run with { Style = run.Style with { Color = color } };
            case "link":
                return run => run with { Link = value };
            case "style" when TextStyle.TryFind(value, out var style):
                return run => run with { Style = style.Within(run.Style) };
            case "indent" when value.EndsWith('%')
                && float.TryParse(value.AsSpan(0, value.Length - 1), CultureInfo.InvariantCulture, out var percent):
                return run => run with { Indent = Math.Clamp(percent / 100, 0, 0.9f) };
            default:
                return null;
        }
    }

    private static Func<TextRun, TextRun>? PictureOf(string set, string attributes)
    {
        var given = AttributePattern().Matches(attributes)
            .GroupBy(match => match.Groups["name"].Value)
            .ToDictionary(group => group.Key, group => group.Last().Groups["value"].Value);
        if (InlinePicture.Find(set, given.GetValueOrDefault("name", "")) is not { } picture)
            return null;
        var tint = TryReadColor(given.GetValueOrDefault("color", ""), out var color) ? color : (Color?)null;
        return run => run with
        {
            Text = InlinePicture.Placeholder,
            Picture = picture,
            Style = run.Style with { Color = tint ?? run.Style.Color },
        };
    }

    private static bool TryReadColor(string text, out Color color) =>
        ColorNames.TryGetValue(text, out color) || (text.StartsWith('#') && Color.TryParse(text, out color));

    /// <summary>No part of a tag has a "&lt;". So broken tags cost no more than other text: each is read once, up to the next.</summary>
    [GeneratedRegex("""<(?<close>/)?(?<name>[a-z]+)(="(?<value>[^"<]*)"(?<more>( [a-z]+=("[^"<]*"|[^ "<>]+))*)|=(?<value>([^"<>][^<>]*?)?))? ?>""")]
    private static partial Regex TagPattern();

    [GeneratedRegex("""(?<name>[a-z]+)=("(?<value>[^"]*)"|(?<value>[^ ">]+))""")]
    private static partial Regex AttributePattern();

    private sealed class Tag(string name, int start, int end)
    {
        public string Name => name;

        public int Start => start;

        public int End => end;

        public bool Counts { get; set; }

        /// <summary>The tag that this one closes.</summary>
        public Tag? Opened { get; set; }

        public Func<TextRun, TextRun>? Change { get; set; }
    }
}
