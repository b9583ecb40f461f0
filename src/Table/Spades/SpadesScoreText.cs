using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Spades;

public static class SpadesScoreText
{
    private const string Keys = "view.maingame.spades_scoreboard.";

    /// <summary>Explains the points of a team's last round, in the player's language.</summary>
    public static string GetScoreText(this SpadesTeamScoreHistory history)
    {
        if (history.RoundResults is not [.., var round])
            return "No hands played yet.";

        var text = round.Bags > 0 ? Line("bid_won_with_bags", Gain(round.BidScore), round.Bid, round.Bags)
            : round.Tricks == round.Bid ? Line("bid_won", Gain(round.BidScore), round.Bid)
            : Line("bid_lost", Loss("0"), round.Bid);
        if (round.NilBidsSucceeded > 0)
            text += Line("nil_bonus", Gain(SpadesScoring.PointsForNil * round.NilBidsSucceeded), round.NilBidsSucceeded);
        if (round.BagsPenalty)
            text += Line("bags_penalty", Loss($"-{SpadesScoring.BagsPenalty}"), SpadesScoring.MaxBags);
        if (round.NilBidsFailed > 0)
            text += Line("nil_penalty", Loss($"-{SpadesScoring.PointsForNil * round.NilBidsFailed}"), round.NilBidsFailed);
        return text;
    }

    private static string Line(string key, params object?[] arguments) => (Keys + key).LocaliseAndFormat(arguments);

    private static string Gain(int points) => $"+{points}".InColor(ScoreColors.Gain);

    private static string Loss(string points) => points.InColor(ScoreColors.Loss);
}
