/*
 * Demonstrates links within a label. Demo writes the sentence, waits for a press on one link after
 * another, then offers four at once and logs which was pressed; Work repeats this until the page's
 * token is cancelled. The log list looks for "Pressed word", so that text must stay the same in
 * both places.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.RichText;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows a sentence with links: first one part after another is a link, then several at once. It repeats without end.</summary>
internal sealed class RichTextLinksSample() : DevelopmentPage("Words as links", "How a part of any text becomes a link.")
{
    private const string Sentence = "Adding pressable text links is now very easy!";

    /// <summary>
    /// This text isn't part of Sentence, unlike those in Words, and it brings its own leading
    /// space.
    /// </summary>
    private static readonly LinkData Start = new("Start", " Start");

    /// <summary>
    /// The four texts together make up Sentence word for word, so a change to one calls for a
    /// change to the other.
    /// </summary>
    private static readonly IReadOnlyList<LinkData> Words =
    [
        Word("Adding") with { Bold = true },
        Word("pressable") with { Italic = true },
        Word("text links is") with { Underline = true },
        Word("now very easy!") with { Color = new(1, 0, 0) },
    ];

    private readonly Label linkLbl = Label(TextStyle.Title with { Weight = FontWeight.Regular }, align: Align.Centre).GrowWidth();
    private readonly Label hint = Plain(TextStyle.Small);

    protected override SceneObject BuildContent() => Column(spacing: 16).GrowWidth().GrowHeight().With(
        Panel(padding: new Insets(40, 48), spacing: 24).GrowWidth().With(linkLbl, hint.Centred().GrowWidth()),
        Panel().GrowWidth().GrowHeight().With(LogList.Make(about: "Pressed word").GrowWidth().GrowHeight()));

    protected override Task Work(CancellationToken ct) => AsyncUtil.Repeat(Demo, ct);

    private static LinkData Word(string text) => new(text, text) { Type = LinkType.Replace };

    private async Task Demo(CancellationToken ct)
    {
        // Set anew, so that a round doesn't begin with the links of the last one.
        linkLbl.Text = Sentence;
        foreach (var link in Words.Prepend(Start))
        {
            hint.SetPlain($"Press “{link.Id}”.");
            await linkLbl.SelectLink(link, ct);
        }
        hint.SetPlain("Press any of the four.");
        // Disposed at the end of the round, also when the wait is cancelled.
        using var words = linkLbl.CreateLink(Words);
        Log.Info($"Pressed word: {(await words.Select(ct)).PressedId}");
    }
}
