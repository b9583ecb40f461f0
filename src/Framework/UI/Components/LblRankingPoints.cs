using System.Globalization;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>Makes the label beside it tell how a game changed somebody's ranking.</summary>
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

    public void SetRankingPoints(int points) => Show(points, (points > 0 ? "+" : "") + Short.LocaliseAndFormat(points));

    public void SetRankingPointsLong(int points) => Show(points, (points < 0 ? Lost : Earned).LocaliseAndFormat(Math.Abs(points)));

    private void Show(int points, string text)
    {
        Object.Active = points != 0;
        SetText(text);
    }
}
