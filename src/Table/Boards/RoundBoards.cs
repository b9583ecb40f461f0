using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// The boards of a game with several rounds: the score sheet, and at the end the winners,
/// with all rounds on a second page. Each game decides about the columns and their content.
/// </summary>
public sealed class RoundBoards
{
    private const string Labels = "view.maingame.scoreboard.";

    private readonly TablePlayers players;
    private readonly ScoreSheet[] sheets;
    private readonly PlayerAvatar[] winnerAvatars;
    private readonly WinnerRays rays = new SceneObject("rays").Centred().Add(new WinnerRays()).Floating();
    private readonly Label headline = Label(TextStyle.Page with { Size = 34 }, align: Align.Centre);

    /// <summary>Each column's total after a round, and what the round has brought.</summary>
    private readonly SortedDictionary<int, (int Total, int Gain)[]> rounds = [];

    /// <param name="players">The players at the table.</param>
    /// <param name="winners">How many players can win together.</param>
    /// <param name="makeColumns">Makes the columns of a sheet. Every sheet needs its own heads.</param>
    /// <param name="result">More elements below the winners.</param>
    public RoundBoards(
        TablePlayers players, int winners, Func<IEnumerable<(SceneObject Head, Color Color)>> makeColumns, params IEnumerable<SceneObject> result)
    {
        this.players = players;
        sheets = [Sheet(onlyTotals: false), Sheet(onlyTotals: true), Sheet(onlyTotals: false)];
        winnerAvatars = [.. Enumerable.Range(0, winners).Select(_ => new SceneObject("winner").Add(new PlayerAvatar(104)))];
        Round = new ScorePanel(("", sheets[0].Object)) { IsTimed = true };
        Final = new ScorePanel(
            (Labels + "button.last_hand", Column(spacing: 20, align: Align.Upper).With(
                Column(spacing: 8, align: Align.Upper).With(
                    [Row(spacing: 12).With([rays.Object, .. winnerAvatars.Select(avatar => avatar.Object)]), headline.Object, .. result]),
                sheets[1].GrowWidth())),
            (Labels + "button.score_history", sheets[2].Object));
        ShowScores([], [.. sheets[0].Total.Items.Select(_ => 0.ToText())]);

        ScoreSheet Sheet(bool onlyTotals) => new SceneObject("sheet").Add(new ScoreSheet([.. makeColumns()]) { OnlyTotals = onlyTotals });
    }

    /// <summary>Whether the lowest total is the best, as in Hearts.</summary>
    public bool FewestWin { get; set; }

    /// <summary>Whether the line of a round also tells the totals after it.</summary>
    public bool TellsTotals { get; set; }

    public ScorePanel Round { get; }

    public ScorePanel Final { get; }

    /// <summary>Adds a round to all sheets, and yields what it has brought to each column.</summary>
    /// <param name="round">The number of the round.</param>
    /// <param name="scores">The totals after it, in the order of the columns.</param>
    public IReadOnlyList<int> AddRound(int round, IEnumerable<int> scores)
    {
        var before = rounds.LastOrDefault(other => other.Key < round).Value;
        var after = rounds[round] = [.. scores.Select((total, column) => (total, total - (before?[column].Total ?? 0)))];
        ShowScores([.. rounds.Values.Select(line => line.Select(Tell))], Array.ConvertAll(after, score => score.Total.ToText()));
        MarkTotals(Array.ConvertAll(after, score => score.Total));
        return Array.ConvertAll(after, score => score.Gain);
    }

    /// <summary>Fills all sheets with the lines of the rounds and the totals.</summary>
    public void ShowScores(IReadOnlyList<IEnumerable<string>> lines, IReadOnlyList<string> totals)
    {
        foreach (var sheet in sheets)
        {
            sheet.SetRounds(lines, TellsTotals);
            sheet.Total.SetScores(totals);
        }
    }

    /// <summary>Shows a note below each column, or a single one below all of them.</summary>
    public void ShowNotes(params IReadOnlyList<string> notes) => Array.ForEach(sheets, sheet => sheet.SetNotes(notes));

    /// <summary>Marks the best and the worst total. If all are equal, none is marked.</summary>
    /// <param name="totals">The totals in the order of the columns.</param>
    public void MarkTotals(IReadOnlyList<int> totals)
    {
        var (best, worst) = FewestWin ? (totals.Min(), totals.Max()) : (totals.Max(), totals.Min());
        foreach (var (item, total) in sheets.SelectMany(sheet => sheet.Total.Items.Zip(totals)))
        {
            if (best != worst && total == best)
                item.HighlightAsWinner();
            else if (best != worst && total == worst)
                item.FadeAsLoser();
            else
                item.SetColored();
        }
    }

    /// <param name="text">The winners' names.</param>
    /// <param name="isTie">Whether the game ended in a tie. The players are then shown without rays.</param>
    /// <param name="winners">The players whose pictures are shown. Golden rays celebrate the local player's victory.</param>
    public void ShowWinners(string text, bool isTie, params IReadOnlyList<uint> winners)
    {
        headline.Text = text;
        rays.ShownIf(!isTie && winners.Contains(players.Local));
        foreach (var (i, avatar) in winnerAvatars.Index())
        {
            avatar.ShownIf(i < winners.Count);
            if (i < winners.Count)
                avatar.Init(players[winners[i]]);
        }
    }

    private string Tell((int Total, int Gain) score) => !TellsTotals ? score.Gain.ToText()
        : score.Gain == 0 ? score.Total.ToText()
        : (Labels + "total_and_gain").LocaliseAndFormat(score.Total.ToText(), score.Gain);
}
