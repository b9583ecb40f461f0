/*
 * Turns the state at the end of a round into a row of the score sheet, a note about the round and
 * the names of the winners. Update adds the round first, because the note is written from the
 * gains that AddRound returns. A team's points are read from its first member in RoundScore.
 */
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The score sheet of both teams, and the winners.</summary>
public sealed class EuchreScoreboard(TablePlayers players)
{
    private const string Texts = "view.maingame.euchre.scoreboard.";

    public TeamBoards Teams { get; } = new(players) { Boards = { TellsTotals = true } };

    public IEnumerable<int> GetPoints(EuchreData data) => Teams.Teams.Select(team => data.RoundScore[team[0]]);

    /// <summary>Adds the round that has just ended.</summary>
    public void Update(EuchreData data)
    {
        var gains = Teams.Boards.AddRound(data.PlayedRounds, GetPoints(data));
        Teams.Boards.ShowNotes(TellRound(data, gains));

        // Each player sees their own picture first, if they have won.
        var positions = data.GetScorePositions();
        // Position 0 is first place. If all players hold it, the game is shown as a tie. The call
        // below reads two entries, so at least two players must share first place.
        var winners = players.LocalFirst.Where(player => positions[player] == 0).ToList();
        Teams.ShowWinners(isTie: winners.Count == positions.Count, winners[0], winners[1]);
    }

    /// <summary>Tells which team has scored how much, and why.</summary>
    private string[] TellRound(EuchreData data, IReadOnlyList<int> gains)
    {
        // Tuples compare by their first item, so this finds the larger gain and the team that made
        // it: gains of 0 and 2 give gain 2 and side 1.
        var (gain, side) = gains.Select((gain, side) => (gain, side)).Max();
        if (gain == 0)
            return [];
        var maker = data.Trump.PlayerId;
        var (key, who) = data.LatestRoundInfo switch
        {
            RoundResultInfo.Euchred => ("euchred", Team()),
            RoundResultInfo.March => ("march", Team()),
            RoundResultInfo.Lone => ("lone", players.MarkedName(maker)),
            RoundResultInfo.LoneMarch => ("lone_march", players.MarkedName(maker)),
            _ => ("picker", Team()),
        };
        // These are the tricks of the makers, also after "euchred", where the note names the side
        // that gained.
        var tricks = data.TrickScore[maker] + data.TrickScore[data.GetPartnerPlayerId(maker)];
        return [(Texts + "round." + key).LocaliseAndFormat(who, gain, tricks)];

        string Team() => string.Join(" & ", Teams.Teams[side].Select(players.MarkedName));
    }
}
