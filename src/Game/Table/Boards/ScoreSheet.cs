/*
 * Lays out a score table: a row of column heads, a scrolling list of rounds, and the totals.
 * Created makes the list and Total, so it must run before SetRounds, and it ends with an empty
 * SetRounds to settle what is visible. Each SetRounds call throws the old round lines away and
 * builds new ones. Total is not touched by it: whoever owns the sheet fills that line.
 */
using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Game.Table.Boards;

/// <summary>The rounds of a game, a line each, below whoever played them, and the totals. A long game scrolls.</summary>
public sealed class ScoreSheet : Component
{
    private const string Labels = "view.maingame.scoreboard.";
    private const float Spacing = 6;

    /// <summary>Five rounds are in sight, none of them by half.</summary>
    private const float HeightOfRounds = (5 * ScoreLineItem.Height) + (4 * Spacing);

    /// <summary>
    /// The order counts: heads and line colours are both taken from this array, so that they match
    /// column by column.
    /// </summary>
    private readonly (SceneObject Head, Color Color)[] columns;
    private readonly SceneObject rounds = Column(Spacing).GrowWidth();
    private readonly Label nothingYet = Label(TextStyle.Small, Labels + "label.no_rounds", Align.Centre);
    private ScrollArea list = null!;

    /// <param name="columns">Who each column belongs to.</param>
    public ScoreSheet(params (SceneObject Head, Color Color)[] columns) => this.columns = columns;

    /// <summary>Leaves out the rounds.</summary>
    public bool OnlyTotals { get; init; }

    public ScoreLine Total { get; private set; } = null!;

    /// <summary>Writes all lines anew.</summary>
    public void SetRounds(IReadOnlyList<IEnumerable<string>> scores)
    {
        rounds.DestroyChildren();
        // With OnlyTotals both this label and the list are hidden. Otherwise exactly one of them
        // shows, depending on whether there are rounds.
        nothingYet.Hidden(OnlyTotals || scores.Count > 0);
        list.Hidden(OnlyTotals || scores.Count == 0);
        rounds.With(scores.Select((round, i) =>
            Line((Labels + "label.round").LocaliseAndFormat((i + 1).ToString(CultureInfo.InvariantCulture))).SetScores(round).GrowWidth().Object));
        // The new lines are laid out before the scroll position is reset, so the reset works on
        // the present content.
        list.Object.LayoutNow();
        list.Position = new(0, 0);
    }

    protected override void Created()
    {
        Total = Line((Labels + "label.total").Localise());
        Object.Add(new Column { Spacing = 10 });
        Object.With(
            Row(spacing: 8, align: Align.Lower).GrowWidth().With(
                [new SceneObject("corner").Width(ScoreLine.HeadWidth), .. columns.Select(column => column.Head.ShareWidth())]),
            nothingYet.GrowWidth(),
            list = Scroll(rounds).GrowWidth().HeightUpTo(HeightOfRounds),
            Divider().Hidden(OnlyTotals),
            Total.GrowWidth());
        SetRounds([]);
    }

    private ScoreLine Line(string name) => new SceneObject(name).Add(new ScoreLine(name, columns.Select(column => column.Color)));
}
