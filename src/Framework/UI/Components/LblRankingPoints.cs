using System.Globalization;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Makes the label on the same object show how a game has changed a player's ranking.</summary>
public sealed class LblRankingPoints : Component
{
    private const string Short = "view.maingame.scoreboard.elo_short";
    private const string Lost = "view.maingame.scoreboard.elo_long_lost";
    private const string Earned = "view.maingame.scoreboard.elo_long_earned";

    public uint PlayerID { get; private set; }

    public string UserID { get; private set; } = "";

    public void Init(uint playerID, int ranking, string userID)
    {
        (PlayerID, UserID) = (playerID, userID);
        SetText(ranking.ToString(CultureInfo.InvariantCulture));
    }

    public void SetText(string text) => Object.Get<Label>()!.Text = text;

    public void SetRankingPoints(double points) => Show(points, change => (change > 0 ? "+" : "") + Short.LocaliseCount(change));

    public void SetRankingPointsLong(double points) => Show(points, change => (change < 0 ? Lost : Earned).LocaliseCount(Math.Abs(change)));

    /// <summary>Shows the change, which has fractions of a point. A change that rounds to 0.00 is hidden.</summary>
    private void Show(double points, Func<double, string> say)
    {
        var change = Math.Round(points, 2);
        Object.Active = change != 0;
        SetText(say(change));
    }
}
