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

        ScoreSheet Sheet(bool onlyTotals) => new SceneObject("sheet").Add(new ScoreSheet([.. makeColumns()]) { OnlyTotals = onlyTotals });
    }

    public ScorePanel Round { get; }

    public ScorePanel Final { get; }

    /// <summary>Fills all sheets: the rounds and the total of each column, and notes for each column or for all of them.</summary>
    public void ShowScores(IReadOnlyList<IEnumerable<string>> rounds, IReadOnlyList<string> totals, params IReadOnlyList<string> notes) =>
        Fill(rounds, areTotals: false, totals, notes);

    /// <summary>Fills all sheets from the totals after every round.</summary>
    /// <param name="totals">The totals of all columns, before the first round and after each.</param>
    /// <param name="write">Writes a total and the points that the round has added to it.</param>
    /// <param name="notes">Notes for each column, or for all of them.</param>
    public void ShowScores(IReadOnlyCollection<int[]> totals, Func<int, int, string> write, params IReadOnlyList<string> notes) => Fill(
        [.. totals.Zip(totals.Skip(1), (before, after) => after.Zip(before, (now, then) => write(now, now - then)))],
        areTotals: true,
        [.. totals.Last().Select(total => write(total, 0))],
        notes);

    /// <summary>Marks the best and the worst total. If all are equal, none is marked.</summary>
    /// <param name="totals">The totals in the order of the columns.</param>
    /// <param name="fewestWin">Whether the lowest total is the best, as in Hearts.</param>
    public void MarkTotals(IReadOnlyList<int> totals, bool fewestWin = false)
    {
        var (best, worst) = fewestWin ? (totals.Min(), totals.Max()) : (totals.Max(), totals.Min());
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

    private void Fill(IReadOnlyList<IEnumerable<string>> rounds, bool areTotals, IReadOnlyList<string> totals, IReadOnlyList<string> notes)
    {
        foreach (var sheet in sheets)
        {
            sheet.SetRounds(rounds, areTotals);
            sheet.Total.SetScores(totals);
            sheet.SetNotes(notes);
        }
    }
}
