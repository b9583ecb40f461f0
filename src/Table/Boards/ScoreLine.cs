using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>One row of a score sheet: its name, and a cell for each player or team.</summary>
public sealed class ScoreLine : Component
{
    /// <summary>The width of the name, which has room for "After round 10", also in a small window.</summary>
    public const float HeadWidth = 116;

    private readonly Label head = Label(TextStyle.Small).OnOneLine();
    private readonly ScoreLineItem[] items;

    /// <param name="name">The row's name in the player's language.</param>
    /// <param name="colors">Each column's colour.</param>
    public ScoreLine(string name, IEnumerable<Color> colors)
    {
        head.Text = name;
        items = [.. colors.Select(color => new SceneObject("score").Add(new ScoreLineItem(color)))];
    }

    public IReadOnlyList<ScoreLineItem> Items => items;

    public ScoreLine SetScores(params IEnumerable<string> scores)
    {
        foreach (var (item, score) in items.Zip(scores))
            item.SetScore(score);
        return this;
    }

    protected override void Created()
    {
        Object.Add(new Row { Spacing = 8 });
        Object.With([head.Width(HeadWidth), .. items.Select(item => item.ShareWidth().Object)]);
    }
}

/// <summary>A score on a sheet. That of a winner stands out, and that of a loser is paler.</summary>
public sealed class ScoreLineItem(Color color) : Component
{
    public const float Height = 36;

    private static readonly Color Ground = Color.White.Fade(0.05f);

    private readonly Label text = Label(TextStyle.Strong).OnOneLine().Centred();
    private readonly Box box = new() { Radius = 10 };

    public void SetScore(string score) => text.Text = score;

    /// <summary>Shows the score in the player's colour.</summary>
    public void SetColored() => Paint(color, Ground);

    public void SetGrey() => Paint(Theme.Text, Ground);

    public void HighlightAsWinner() => Paint(Theme.Ink, color, TextStyle.Subtitle);

    /// <summary>Shows a loser's score. It has no frame, since that would look like a mark for the local player.</summary>
    public void FadeAsLoser() => Paint(Theme.TextQuiet, Color.Clear);

    protected override void Created()
    {
        Object.Height = Height;
        Object.Add(box);
        Object.With(text.Filling());
        SetGrey();
    }

    private void Paint(Color words, Color ground, TextStyle? style = null) =>
        (text.Style, text.Color, box.Fill) = (style ?? TextStyle.Strong, words, ground);
}
