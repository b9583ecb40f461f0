/*
 * Keeps one row of points for each played round and shows them on three score sheets. Round holds
 * the first sheet; Final holds one with only the totals, below the winner and the rankings, and
 * one with the history. Update stores the new row, refills all three sheets, marks the best and
 * worst totals and then picks the winner to show. Columns, rows and totals all follow
 * players.LocalFirst, so a change of that order in one place would put points under the wrong
 * player.
 */
using System.Globalization;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Table.Boards;
using Tavorin.Zorvik.Game.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Game.Hearts.Table;

/// <summary>The score sheet of the four players, and who has won. The local player stands first.</summary>
public sealed class HeartsScoreboard
{
    private const string Labels = "view.maingame.scoreboard.";

    private readonly TablePlayers players;
    private readonly ScoreSheet[] sheets;
    /// <summary>
    /// Keyed by PlayedRounds: a second update for the same round replaces its row instead of adding
    /// another, and the rows come out in the order of the rounds.
    /// </summary>
    private readonly SortedDictionary<int, IEnumerable<string>> rounds = [];
    private readonly PlayerAvatar winnerAvatar = new SceneObject("winner").Add(new PlayerAvatar(84));
    private readonly Label winnerName = Label(TextStyle.Page with { Size = 26 }, align: Align.Centre).OnOneLine();
    private readonly Label winnerText = Label(TextStyle.Strong, align: Align.Centre).OnOneLine();
    private readonly RankingTextUI rankingText;

    public HeartsScoreboard(TablePlayers players)
    {
        // Sheet reads this field, so it has to be set before the sheets are built.
        this.players = players;
        sheets = [Sheet(), Sheet(onlyTotals: true), Sheet()];
        foreach (var sheet in sheets)
            sheet.Total.SetScores(players.All.Select(_ => Text(0)));
        rankingText = new SceneObject("rankings").Add(new RankingTextUI(players));
        Round = new ScorePanel(("", sheets[0].Object));
        Final = new ScorePanel(
            (Labels + "button.last_hand", Column(spacing: 20, align: Align.Upper).With(
                Column(spacing: 6, align: Align.Upper).With(winnerAvatar.Object, winnerName, winnerText),
                rankingText.Object,
                sheets[1].Object.GrowWidth())),
            (Labels + "button.score_history", sheets[2].Object));
    }

    public ScorePanel Round { get; }

    public ScorePanel Final { get; }

    /// <summary>Adds the round that was just scored.</summary>
    public void Update(HeartsData data)
    {
        // The texts are made now and not when a sheet asks for them, so a stored row doesn't
        // depend on a later state.
        rounds[data.PlayedRounds] = [.. players.LocalFirst.Select(player => Text(data.GetRoundPoints(player)))];
        var totals = players.LocalFirst.Select(player => data.RoundScore[player]).ToList();
        foreach (var sheet in sheets)
        {
            sheet.SetRounds([.. rounds.Values]);
            sheet.Total.SetScores(totals.Select(Text));
            foreach (var (item, total) in sheet.Total.Items.Zip(totals))
            {
                // The lowest total is tested first, so if all are equal, everybody is a winner and
                // nobody a loser. With 5, 20, 20 and 59, the 5 is highlighted, the 59 outlined and
                // both 20s are just coloured.
                if (total == totals.Min())
                    item.HighlightAsWinner();
                else if (total == totals.Max())
                    item.OutlineAsLoser();
                else
                    item.SetColored();
            }
        }
        // Position 0 belongs to everyone with the lowest total, so there is at least one winner:
        // 12, 30, 12 and 50 give the positions 0, 1, 0 and 2, thus two winners.
        ShowWinner([.. data.GetScorePositions().Where(player => player.Value == 0).Select(player => player.Key)]);
    }

    public void UpdateRankings(IReadOnlyList<RankingData> rankings) => rankingText.SetRankingChanges(rankings);

    private static string Text(int points) => points.ToString(CultureInfo.InvariantCulture);

    private ScoreSheet Sheet(bool onlyTotals = false) => new SceneObject("sheet").Add(new ScoreSheet([.. players.LocalFirst.Select(player =>
    {
        var avatar = new SceneObject("player").Add(new PlayerAvatar(48));
        avatar.Init(players[player]);
        var name = Label(TextStyle.Small, align: Align.Centre).OnOneLine();
        name.Text = NameOf(player);
        return (Column(spacing: 6, align: Align.Upper).With(avatar.Object, name), players.ColorOf(player));
    })])
    { OnlyTotals = onlyTotals });

    private string NameOf(uint player) =>
        player == players.Local ? players.InColor(player, "view.maingame.euchre.you".Localise()) : players.NameInColor(player);

    /// <summary>Of several winners, everybody sees himself if he is one of them.</summary>
    private void ShowWinner(uint[] winners)
    {
        // If the local player isn't among the winners, one is drawn at random, so tied winners may
        // show differently on different screens.
        var shown = winners.Contains(players.Local) ? players.Local : Random.Shared.GetItems(winners, 1)[0];
        winnerAvatar.Init(players[shown]);
        winnerName.Text = NameOf(shown);
        // The text for a tie needs all the players to be level. Two winners out of four still get
        // the ordinary one.
        winnerText.Text = (Labels + (winners.Length == players.All.Count() ? "label.tie" : "label.generic_win")).Localise();
    }
}
