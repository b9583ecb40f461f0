/*
 * Keeps the score boards of both teams in step with the game state. Each update fetches the two
 * score histories again and rewrites the rounds, totals, notes, marks and winners, so no points
 * are added up here. Scores stay in the order of Teams.Teams, so an index means the same team
 * throughout.
 */
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Spades;

/// <summary>The score sheet of both teams, and the winners.</summary>
public sealed class SpadesScoreboard
{
    private const string Labels = "view.maingame.scoreboard.";

    public SpadesScoreboard(SpadesData start, TablePlayers players)
    {
        // Must come before Update, which reads Teams to find the scores.
        Teams = new TeamBoards(players);
        Update(start);
    }

    public TeamBoards Teams { get; }

    public void Update(SpadesData data)
    {
        var scores = GetScores(data);
        // The first team's count drives both columns, so both histories need the same number of
        // rounds.
        var rounds = Enumerable.Range(0, scores[0].RoundResults.Count).Select(round =>
            scores.Select(score => ScoreAndBags(score.RoundResults[round].DeltaScore, score.RoundResults[round].Bags))).ToList();
        Teams.Boards.ShowScores(
            rounds,
            Array.ConvertAll(scores, score => ScoreAndBags(score.TotalScore, score.CurrentBags)));
        Teams.Boards.ShowNotes(rounds.Count == 0 ? [] : Array.ConvertAll(scores, score => score.GetScoreText().TrimEnd()));

        var totals = Array.ConvertAll(scores, score => score.TotalScore);
        Teams.Boards.MarkTotals(totals);

        // The board shows the winning team. After a tie, it shows the local player's team.
        var lead = scores[0].TotalScore - scores[1].TotalScore;
        // With 180 against 200 points the lead is -20, so the team at index 1 is shown.
        var shown = Teams.Teams[lead < 0 ? 1 : 0];
        Teams.ShowWinners(isTie: lead == 0, shown[0], shown[1]);
    }

    /// <summary>The points of each team, with its bags, which can decide the game.</summary>
    public IEnumerable<(int Points, string Note)> GetPoints(SpadesData data) => GetScores(data)
        .Select(score => (score.TotalScore, score.CurrentBags == 0 ? "" : (Labels + "bags").LocaliseAndFormat(score.CurrentBags)));

    private static string ScoreAndBags(int score, int bags) => bags == 0
        ? score.ToText()
        : (Labels + "score_and_bags").LocaliseAndFormat(score, bags);

    /// <summary>
    /// One member is enough to find a team's score, as the first player's id leads to the team id.
    /// </summary>
    private SpadesTeamScoreHistory[] GetScores(SpadesData data) =>
        [.. Teams.Teams.Select(team => data.GetTeamScore(data.GetPlayerTeamId(team[0])))];
}
