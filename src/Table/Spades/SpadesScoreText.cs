/*
 * Turns the newest round of a team's score history into a short explanation. One text tells how
 * the bid went, then the nil bonus, the bags penalty and the nil penalty follow only where they
 * apply. Line and Counted fetch the localised texts, while Gain and Loss sign and colour the
 * points.
 */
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

        // Bags are tested first, so equal tricks and bid mean an exact win here. The rest is a
        // lost bid, shown with zero points.
        var text = round.Bags > 0 ? Counted("bid_won_with_bags", round.Bags, Gain(round.BidScore), round.Bid)
            : round.Tricks == round.Bid ? Line("bid_won", Gain(round.BidScore), round.Bid)
            : Line("bid_lost", Loss(0), round.Bid);
        if (round.NilBidsSucceeded > 0)
            text += Counted("nil_bonus", round.NilBidsSucceeded, Gain(SpadesScoring.PointsForNil * round.NilBidsSucceeded));
        if (round.BagsPenalty)
            text += Line("bags_penalty", Loss(SpadesScoring.BagsPenalty), SpadesScoring.MaxBags);
        if (round.NilBidsFailed > 0)
            text += Counted("nil_penalty", round.NilBidsFailed, Loss(SpadesScoring.PointsForNil * round.NilBidsFailed));
        return text;
    }

    private static string Line(string key, string points, int number) => (Keys + key).LocaliseAndFormat(points, number);

    /// <summary>A line that counts something, and has a text of its own for one.</summary>
    private static string Counted(string key, int count, string points, int bid = 0) =>
        (Keys + key + (count == 1 ? ".one" : "")).LocaliseAndFormat(points, count, bid);

    private static string Gain(int points) => $"+{points}".InColor(ScoreColors.Gain);

    /// <summary>
    /// Takes the size of the loss as a positive number and negates it, so callers pass the penalty
    /// without a sign.
    /// </summary>
    private static string Loss(int points) => (-points).ToText().InColor(ScoreColors.Loss);
}
