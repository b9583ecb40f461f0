/*
 * Builds two score panels, one with a single page and one with a page for the winners and another
 * for the history. The constructor puts the local team at index 0, and teams, members, sheet
 * columns and texts all share that index. Update counts the scores anew from the state's round
 * results, fills every sheet and names the winners from the difference. UpdateRankings changes
 * nothing but the line about ranking points.
 */
using System.Globalization;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Table.Boards;
using Tavorin.Zorvik.Game.Table.Seats;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Game.Spades.Table;

/// <summary>The score sheet of both teams, and who has won. The local player and team stand first.</summary>
public sealed class SpadesScoreboard
{
    private const string Labels = "view.maingame.scoreboard.";

    private readonly TablePlayers players;
    private readonly int[] teams;
    /// <summary>
    /// Player ids by team, in the order of teams.
    /// </summary>
    private readonly uint[][] members;
    private readonly ScoreSheet[] sheets;
    /// <summary>
    /// First index the page, second the team: page 0 belongs to Round, page 1 to the first tab of
    /// Final.
    /// </summary>
    private readonly Label[][] roundTexts;
    private readonly PlayerAvatar[] winnerAvatars = [Avatar(), Avatar()];
    private readonly Label labelWinnerNames = Label(TextStyle.Page with { Size = 26 }, align: Align.Centre).OnOneLine();
    private readonly Label labelRankingPoints = Label(TextStyle.Strong with { Color = Theme.Accent }, align: Align.Centre).OnOneLine();

    public SpadesScoreboard(SpadesData start, TablePlayers players)
    {
        this.players = players;
        var local = start.GetPlayerTeamId(players.Local);
        teams = [local, local == SpadesData.Team1 ? SpadesData.Team2 : SpadesData.Team1];
        // False sorts before true, so the local player comes first in the own team. The sort is
        // stable and leaves the other team in the order of PlayerIds.
        members = [.. teams.Select(team =>
            start.PlayerIds.Where(player => start.GetPlayerTeamId(player) == team).OrderBy(player => player != players.Local).ToArray())];
        // Sheet reads members for its columns, so members has to be filled before this.
        sheets = [Sheet(), Sheet(onlyTotals: true), Sheet()];
        roundTexts = [Texts(), Texts()];
        Round = new ScorePanel(("", Page(sheets[0], roundTexts[0])));
        Final = new ScorePanel(
            (Labels + "button.last_hand", Column(spacing: 16, align: Align.Upper).With(
                Row(spacing: 12).With(winnerAvatars.Select(avatar => avatar.Object)),
                labelWinnerNames,
                labelRankingPoints,
                Page(sheets[1], roundTexts[1]).GrowWidth())),
            (Labels + "button.score_history", sheets[2].Object));
        // An empty list counts as no change and hides the ranking line until real rankings arrive.
        UpdateRankings([]);
        Update(start);
    }

    public ScorePanel Round { get; }

    public ScorePanel Final { get; }

    public void Update(SpadesData data)
    {
        var scores = Array.ConvertAll(teams, data.GetTeamScore);
        foreach (var sheet in sheets)
        {
            // AwardRound adds results for all players at once, so both teams have equally many
            // rounds and the first team's count serves for both.
            sheet.SetRounds([.. Enumerable.Range(0, scores[0].RoundResults.Count).Select(round =>
                scores.Select(score => ScoreAndBags(score.RoundResults[round].DeltaScore, score.RoundResults[round].Bags)))]);
            // The total shows only the bags carried towards the next penalty: rounds with 6 and 7
            // bags make 13, shown as 3.
            sheet.Total.SetScores(scores.Select(score => ScoreAndBags(score.TotalScore, score.CurrentBags)));
        }
        foreach (var texts in roundTexts)
        {
            for (var team = 0; team < teams.Length; team++)
                texts[team].Hidden(scores[team].RoundResults.Count == 0).Text = scores[team].GetScoreText().TrimEnd();
        }
        ShowWinners(scores[0].TotalScore - scores[1].TotalScore);
    }

    public IReadOnlyList<(string Name, Color Color)> Sides => [.. members.Select((team, i) =>
        (string.Join(" & ", team.Select(NameOf)), i == 0 ? Theme.OwnTeam : Theme.OtherTeam))];

    /// <summary>
    /// In the order of Sides, the local team first, so that points and names match by index.
    /// </summary>
    public IEnumerable<int> GetPoints(SpadesData data) => teams.Select(team => data.GetTeamScore(team).TotalScore);

    /// <summary>How the game changed the local player's rating; nothing is shown where it did not.</summary>
    public void UpdateRankings(IReadOnlyList<RankingData> rankings)
    {
        // An empty list is allowed and means 0, but a list that lacks the local player throws.
        var change = rankings.Count == 0 ? 0 : (rankings.FirstOrDefault(entry => entry.UserId == players.UserIdOf(players.Local))
            ?? throw new ArgumentException("RankingData list does not contain Rankingdata for local player.", nameof(rankings))).RatingDelta;
        // Only a gain needs its sign added, since a negative number brings its own: 12.5 becomes
        // "+12.5" and -3 stays "-3".
        labelRankingPoints.Hidden(change == 0).Text = string.Create(
            CultureInfo.InvariantCulture, $"{(change >= 0 ? "+" : "")}{change:0.##} ranking point(s)");
    }

    private static string ScoreAndBags(int score, int bags) => bags == 0
        ? score.ToString(CultureInfo.InvariantCulture)
        : (Labels + "score_and_bags").LocaliseAndFormat(score, bags);

    private static PlayerAvatar Avatar() => new SceneObject("winner").Add(new PlayerAvatar(84));

    private static Label[] Texts() => [.. Enumerable.Range(0, 2).Select(_ => Label(TextStyle.Small, align: Align.Upper))];

    private static SceneObject Page(ScoreSheet sheet, Label[] texts) => Column(spacing: 16).With(sheet.GrowWidth(), LastRound(texts));

    /// <summary>
    /// The empty corner is as wide as ScoreLine.HeadWidth, and the two texts share the rest of the
    /// row.
    /// </summary>
    private static SceneObject LastRound(Label[] texts) => Row(spacing: 8, align: Align.Upper).GrowWidth().With(
        [new SceneObject("corner").Width(ScoreLine.HeadWidth), .. texts.Select(text => text.ShareWidth().Object)]);

    /// <summary>
    /// Takes two players from each team, so every entry of members must hold at least two.
    /// </summary>
    private ScoreSheet Sheet(bool onlyTotals = false) => new SceneObject("sheet").Add(new ScoreSheet([.. members.Select((team, i) =>
    {
        var avatars = new SceneObject("team").Add(new ScoreboardTeamAvatars());
        avatars.Init(players[team[0]], players[team[1]]);
        return (avatars.Object, i == 0 ? Theme.OwnTeam : Theme.OtherTeam);
    })])
    { OnlyTotals = onlyTotals });

    /// <summary>After a tie everybody sees the own team.</summary>
    private void ShowWinners(int lead)
    {
        // The lead is the local team's total minus the other's: 120 against 150 gives -30 and
        // picks members[1].
        var winners = members[lead < 0 ? 1 : 0];
        foreach (var (avatar, player) in winnerAvatars.Zip(winners))
            avatar.Init(players[player]);
        labelWinnerNames.Text = lead == 0
            ? (Labels + "label.tie").Localise()
            : string.Join(" & ", winners.Select(player => players.InColor(player, NameOf(player)))) + " won!";
    }

    private string NameOf(uint player) => player == players.Local ? "You" : players[player].PlayerName;
}
