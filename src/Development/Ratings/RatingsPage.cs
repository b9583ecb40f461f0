/*
 * Shows the tables of EloCalculatorTests one by one, with the change that each method of
 * EloMockCalculator makes to a player's rating. Show does the work: it fills the labels, logs the
 * report and builds the rows anew. The two arrow buttons reach it through Turn, which counts on
 * from shown, the number of the table on view. The panel beside it runs the larger reports and
 * lists the log.
 */
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development.Ratings;

/// <summary>Shows how a game changes the ratings of its players, one table at a time. Each table is also written to the log.</summary>
internal sealed class RatingsPage() : DevelopmentPage("Ratings", "What the players of a table win and lose, by the old method and by the new one.")
{
    private const float LogWidth = 480;

    /// <summary>
    /// The cells built in Show must keep to this order, as nothing else ties a heading to its
    /// column.
    /// </summary>
    private static readonly string[] Columns = ["Player", "Place", "Rating", "Old method", "New method"];

    private readonly Label title = Plain(TextStyle.Title);
    private readonly Label section = Plain(TextStyle.Small);
    private readonly SceneObject table = Column(spacing: 14).GrowWidth();
    private int shown;

    protected override SceneObject BuildContent()
    {
        var content = Row(spacing: 16, align: Align.UpperLeft).GrowWidth().GrowHeight().With(
            Panel(spacing: 24).GrowWidth().With(
                Row().GrowWidth().With(
                    Column(spacing: 0).With(title, section), Space(), Turn(Icons.Back, -1), Turn(Icons.Next, 1)),
                table),
            Panel().Width(LogWidth).GrowHeight().With(
                Row(spacing: 8).GrowWidth().With(
                    Run("All tables", EloCalculatorTests.RunAllTests), Run("A team of four", EloCalculatorTests.RunTeamTest)),
                LogList.Make(isWhole: true, about: ["[ELO]", "Ratings "]).GrowWidth().GrowHeight()));
        // Opens the page on the first table, which also writes that table's report to the log.
        Show(0);
        return content;
    }

    private static SceneObject Run(string name, Action run)
    {
        var button = Button(name).ShareWidth();
        button.Clicked += run;
        return button;
    }

    private SceneObject Turn(IconShape icon, int step)
    {
        var button = Button(icon, ButtonStyle.Plain);
        // Count is added because the remainder of a negative number is negative in C#. Back from
        // table 0 gives (0 - 1 + 20) % 20 = 19, and on from 19 gives 40 % 20 = 0.
        button.Clicked += () => Show((shown + step + EloCalculatorTests.Count) % EloCalculatorTests.Count);
        return button;
    }

    private void Show(int idx)
    {
        shown = idx;
        title.SetPlain($"Table {idx}");
        // Takes the last section that begins at or before the table, so table 5 falls under the
        // one that starts at 4. This needs Sections in ascending order, with a first entry at 0 so
        // that a match exists.
        section.SetPlain(EloCalculatorTests.Sections.Last(one => one.First <= idx).Title);
        EloCalculatorTests.RunAndLogTest(idx);
        var players = EloCalculatorTests.GetRankingData(idx);
        // Without this, the new rows would be added below those of the table shown before.
        table.DestroyChildren();
        table.With(Line(Columns.Select(name => Plain(TextStyle.Note, name)))).With(players.SelectMany(player => new[]
        {
            Divider(),
            Line(
            [
                Plain(TextStyle.Strong, player.Key),
                Plain(TextStyle.Body, $"{player.Value.RankingPosition}"),
                Plain(TextStyle.Body, $"{player.Value.CurrentRankingPoints}"),
                Change(EloMockCalculator.CalculateNewEloRankingForPlayer(player.Key, players) - player.Value.CurrentRankingPoints),
                Change(EloMockCalculator.CalculateNewEloRankingForPlayerFixed(player.Key, players) - player.Value.CurrentRankingPoints),
            ]),
        }));
    }

    /// <summary>
    /// Each row is a layout of its own; the columns line up because the cells in every row share
    /// its width in the same way.
    /// </summary>
    private static SceneObject Line(IEnumerable<Label> cells) => Row().GrowWidth().With(cells.Select(cell => cell.ShareWidth().Object));

    /// <summary>
    /// The three parts of the format are for gains, losses and zero: 10 becomes "+10.00", -2.5
    /// becomes "-2.50" and 0 stays "0".
    /// </summary>
    private static Label Change(float points) => Plain(
        TextStyle.Strong with { Color = points > 0 ? Theme.Agree : points < 0 ? Theme.OwnTeam : Theme.TextQuiet }, $"{points:+0.00;-0.00;0}");
}
