using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>The score sheet of a game: a line for each round, and the totals. A long game scrolls.</summary>
public sealed class ScoreSheet : Component
{
    private const string Labels = "view.maingame.scoreboard.";
    private const float Spacing = 6;

    /// <summary>The height of five whole rounds.</summary>
    private const float HeightOfRounds = (5 * ScoreLineItem.Height) + (4 * Spacing);

    private readonly (SceneObject Head, Color Color)[] columns;
    private readonly SceneObject rounds = Column(Spacing).GrowWidth();
    private readonly Label nothingYet = Label(TextStyle.Small, Labels + "label.no_rounds", Align.Centre);
    private readonly Label[] notes;
    private readonly SceneObject lastLine = Row(spacing: 8, align: Align.Upper);
    private readonly ScrollArea list;

    /// <param name="columns">The head of each column, and its colour.</param>
    public ScoreSheet(params (SceneObject Head, Color Color)[] columns)
    {
        this.columns = columns;
        list = Scroll(rounds).GrowWidth().HeightUpTo(HeightOfRounds);
        Total = Line((Labels + "label.total").Localise());
        notes = Array.ConvertAll(columns, _ => Label(TextStyle.Small, align: Align.Upper));
    }

    /// <summary>Whether the rounds are left out.</summary>
    public bool OnlyTotals { get; init; }

    public ScoreLine Total { get; }

    /// <summary>Fills in a line for each round.</summary>
    /// <param name="scores">What each round has brought, or the totals after it.</param>
    /// <param name="areTotals">Whether these are totals, which the lines' names say.</param>
    public void SetRounds(IReadOnlyList<IEnumerable<string>> scores, bool areTotals)
    {
        rounds.DestroyChildren();
        nothingYet.ShownIf(!OnlyTotals && scores.Count == 0);
        list.ShownIf(!OnlyTotals && scores.Count > 0);
        rounds.With(scores.Select((round, i) =>
            Line((Labels + (areTotals ? "label.after_round" : "label.round")).LocaliseAndFormat(i + 1)).SetScores(round).GrowWidth().Object));
        list.Object.LayoutNow();
        list.Position = new(0, 0);
    }

    /// <summary>Shows a note below each column, or a single one below all. Without notes there is no line for them.</summary>
    public void SetNotes(IReadOnlyList<string> texts)
    {
        lastLine.Active = texts.Count > 0;
        foreach (var (i, note) in notes.Index())
            note.ShownIf(i < texts.Count).Text = texts.ElementAtOrDefault(i) ?? "";
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 10 });
        Object.With(
            Row(spacing: 8, align: Align.Lower).GrowWidth().With([Corner(), .. columns.Select(column => column.Head.ShareWidth())]),
            nothingYet.GrowWidth(),
            list,
            Divider().ShownIf(!OnlyTotals),
            Total.GrowWidth(),
            lastLine.GrowWidth().With([Corner(), .. notes.Select(note => note.ShareWidth().Object)]));
        SetRounds([], areTotals: false);
        SetNotes([]);
    }

    private static SceneObject Corner() => new SceneObject("corner").Width(ScoreLine.HeadWidth);

    private ScoreLine Line(string name) => new SceneObject(name).Add(new ScoreLine(name, columns.Select(column => column.Color)));
}
