using Tavorin.Zorvik.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// The boards of a game that goes over several rounds: the score sheet, and for the end the winners,
/// with all rounds on the next page. A game says who has a column, and what is written there.
/// </summary>
public sealed class RoundBoards
{
    private const string Labels = "view.maingame.scoreboard.";

    private readonly TablePlayers players;
    private readonly ScoreSheet[] sheets;
    private readonly PlayerAvatar[] winnerAvatars;
    private readonly WinnerRays rays = new SceneObject("rays").Centred().Add(new WinnerRays()).Floating();
    private readonly Label headline = Label(TextStyle.Page with { Size = 34 }, align: Align.Centre).OnOneLine();

    /// <param name="players">Who plays.</param>
    /// <param name="winners">How many players can win together.</param>
    /// <param name="makeColumns">Whose columns a sheet has. Every sheet needs its own heads.</param>
    /// <param name="result">What else there is to say about the end.</param>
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

    /// <summary>Writes all sheets anew: for each column the rounds, the total, and what else there is to say about it or about all of them.</summary>
    public void ShowScores(IReadOnlyList<IEnumerable<string>> rounds, IReadOnlyList<string> totals, params IReadOnlyList<string> notes)
    {
        foreach (var sheet in sheets)
        {
            sheet.SetRounds(rounds);
            sheet.Total.SetScores(totals);
            sheet.SetNotes(notes);
        }
    }

    /// <summary>The same from what each column had at the beginning and after every round.</summary>
    /// <param name="totals">The points of all columns, the last ones last.</param>
    /// <param name="write">Writes a total and what the round has added to it.</param>
    /// <param name="notes">What else there is to say.</param>
    public void ShowScores(IReadOnlyCollection<int[]> totals, Func<int, int, string> write, params IReadOnlyList<string> notes) => ShowScores(
        [.. totals.Zip(totals.Skip(1), (before, after) => after.Zip(before, (now, then) => write(now, now - then)))],
        [.. totals.Last().Select(total => write(total, 0))],
        notes);

    /// <summary>Marks who has the best total and who has the worst; while all have the same, nobody.</summary>
    public void MarkTotals(IReadOnlyList<int> totals, int best, int worst)
    {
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

    /// <param name="text">Who has won.</param>
    /// <param name="isTie">Whether nobody has, and some players are only shown.</param>
    /// <param name="winners">Whose faces are shown. The local player's victory is celebrated.</param>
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
}
