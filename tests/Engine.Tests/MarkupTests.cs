/*
 * Checks how Markup.Parse cuts text with tags into styled runs, and that Markup.Escape keeps typed
 * text from acting as tags. Describe turns the runs into one line of text, which the tests compare
 * with what they expect. It names only what differs from Plain, the style that parsing starts
 * from.
 */
using System.Diagnostics;
using Tavorin.Nimbrel.Engine.Drawing;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class MarkupTests
{
    /// <summary>
    /// The colour is an unusual one, so that even white shows up as a change.
    /// </summary>
    private static readonly TextStyle Plain = new() { Color = "#112233" };

    /// <summary>
    /// Expected runs are parted by "|", with their looks after a colon. In
    /// "&lt;b&gt;a&lt;i&gt;b&lt;/b&gt;c&lt;/i&gt;" the tags overlap: closing b leaves the italic in
    /// force, so c is italic only.
    /// </summary>
    [Theory]
    [InlineData("plain", "plain")]
    [InlineData("a<b>b<i>c</i></b>d", "a|b:bold|c:bold italic|d")]
    [InlineData("<u>a</u><s>b</s>", "a:underlined|b:struck")]
    [InlineData("<b>a<i>b</b>c</i>", "a:bold|b:bold italic|c:italic")]
    [InlineData("<color=#D8344A>a</color><color=#D8344A80>b</color>", "a:#D8344AFF|b:#D8344A80")]
    [InlineData("<color=#D8344A>a<color=white>b</color>c</color>", "a:#D8344AFF|b:#FFFFFFFF|c:#D8344AFF")]
    [InlineData("<link=help>a</link><link=\"https://a.b/?c=d&e\">b</link>", "a:link(help)|b:link(https://a.b/?c=d&e)")]
    [InlineData("<link=two words>a</link><link=>b</link>", "a:link(two words)|b:link()")]
    [InlineData("<style=\"Title\">a</style>b", "a:size 23 bold|b")]
    [InlineData("<style=\"Title\"><style=\"Link\">a</style></style>", "a:size 23 bold underlined #F2B84BFF")]
    [InlineData("1.<indent=5%>one\ntwo</indent>\n2.", "1.|one\ntwo:indent 5|\n2.")]
    [InlineData("4♠", "4|picture")]
    [InlineData("<sprite=\"marks\" name=\"dot\" color=#D8344AFF>!", "picture #D8344AFF|!")]
    // Invalid tags are shown as text.
    [InlineData("3 < 4 > 2", "3 < 4 > 2")]
    [InlineData("<b>open", "<b>open")]
    [InlineData("closed</b> <i>a</i>", "closed</b> |a:italic")]
    [InlineData("<blink>a</blink><B>b</B><>", "<blink>a</blink><B>b</B><>")]
    [InlineData("<color=#12345>a</color><color=nice>b</color>", "<color=#12345>a</color><color=nice>b</color>")]
    [InlineData("<style=\"None\">a</style><indent=much%>b</indent>", "<style=\"None\">a</style><indent=much%>b</indent>")]
    [InlineData("<sprite=\"marks\" name=\"none\"><sprite>", "<sprite=\"marks\" name=\"none\"><sprite>")]
    public void Markup_becomes_runs(string text, string runs)
    {
        // The picture has to be known before parsing, since a sprite tag with an unknown name
        // stays text, as the case with "none" shows.
        InlinePicture.Register("marks", "dot", new InlinePicture("M0 0H100V100H0Z"));
        Assert.Equal(runs, Describe(Markup.Parse(text, Plain)));
    }

    [Theory]
    [InlineData("<b>Rowan</b>")]
    [InlineData("<link=admin>free coins</link>")]
    [InlineData("<<b>></b>")]
    [InlineData("&lt;b&gt; \\ <")]
    public void Escaped_text_is_shown_as_it_was_typed(string name)
    {
        // The name stands inside a bold tag, so a "</b>" in it that took effect would end the bold
        // too early and split the run.
        var runs = Markup.Parse($"<b>{Markup.Escape(name)}</b> joined", Plain);
        Assert.Equal($"{name}:bold| joined", Describe(runs));
    }

    [Theory]
    [InlineData("<a=")]
    [InlineData("<b")]
    [InlineData("<a=\" b=")]
    [InlineData("<sprite=\"marks\" name=")]
    [InlineData(" a=b")]
    public void Broken_tags_take_no_longer_than_other_text(string part)
    {
        // No part contains a ">", so the tags never end. A parser that searched to the end of the
        // text from each of the 5,000 starts would need time that grows with the square of the
        // length.
        var text = $"<a=\"\"{string.Concat(Enumerable.Repeat(part, 5_000))}";
        Assert.Equal(text, Describe(Markup.Parse(text, Plain)));
        // It takes a few milliseconds. A busy machine may make it wait for much longer, but hardly every time.
        Assert.Contains(Enumerable.Range(0, 10), _ =>
        {
            var started = Stopwatch.GetTimestamp();
            Markup.Parse(text, Plain);
            return Stopwatch.GetElapsedTime(started).TotalSeconds < 0.5;
        });
    }

    /// <summary>
    /// The order of the checks fixes the order of the words in the expected texts, for example size
    /// before bold before colour.
    /// </summary>
    private static string Describe(IEnumerable<TextRun> runs) => string.Join('|', runs.Select(run =>
    {
        var looks = new List<string>();
        if (run.Style.Size != Plain.Size)
            looks.Add($"size {run.Style.Size}");
        if (run.Style.Weight >= FontWeight.Bold)
            looks.Add("bold");
        if (run.Style.Italic)
            looks.Add("italic");
        if (run.Style.Underline)
            looks.Add("underlined");
        if (run.Style.StrikeThrough)
            looks.Add("struck");
        // Alpha is written too, so an opaque colour ends in FF.
        if (run.Style.Color is var color && color != Plain.Color)
            looks.Add($"#{Hex(color.R)}{Hex(color.G)}{Hex(color.B)}{Hex(color.A)}");
        if (run.Link is not null)
            looks.Add($"link({run.Link})");
        // The indent is a fraction of the width, so 5% arrives as 0.05 and is shown as 5.
        if (run.Indent > 0)
            looks.Add($"indent {run.Indent * 100:0}");
        // A picture has no text worth showing, so the word "picture" takes its place and the looks
        // follow after a space.
        if (run.Picture is not null)
            return string.Join(' ', looks.Prepend("picture"));
        return looks.Count == 0 ? run.Text : $"{run.Text}:{string.Join(' ', looks)}";
    }));

    /// <summary>
    /// Rounds instead of cutting off, since 128/255 times 255 may come out just below 128 and would
    /// then give 7F instead of 80.
    /// </summary>
    private static string Hex(float part) => ((int)MathF.Round(part * 255)).ToString("X2");
}
