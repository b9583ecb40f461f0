using System.Globalization;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Boards;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>One kind of move on the score board: how often it was made, and the points for it.</summary>
public sealed class SolitaireScoreLine : Component
{
    private const string Texts = "view.maingame.solitaire_scoreboard.";

    private readonly Label txtMove = Label(TextStyle.Body).OnOneLine();
    private readonly Label txtTotalScore = Label(TextStyle.Strong, align: Align.Right).OnOneLine();

    /// <param name="moveCount">How often the move was made, without undone ones.</param>
    /// <param name="moveType">The kind of move.</param>
    /// <param name="pointsForMove">The points for one such move. Its sign is also that of the line, even if the sum is 0.</param>
    /// <param name="totalMoveScore">The points for all such moves.</param>
    public void SetData(int moveCount, SolitaireMoveType moveType, int pointsForMove, int totalMoveScore)
    {
        txtMove.Text = (Texts + "move_text").LocaliseAndFormat(
            moveCount.ToString("00", CultureInfo.InvariantCulture),
            (Texts + moveType).Localise(),
            (pointsForMove < 0 ? "" : "+") + pointsForMove.ToText());
        txtTotalScore.Text = (pointsForMove < 0 ? "− " : "+ ") + Math.Abs(totalMoveScore).ToString("000", CultureInfo.InvariantCulture);
        txtTotalScore.Color = pointsForMove < 0 ? ScoreColors.Loss : ScoreColors.Gain;
    }

    protected override void Created()
    {
        Object.Add(new Row { Spacing = 12, Alignment = Align.Left });
        Object.Add(new FitContent());
        Object.With(txtMove.GrowWidth(), txtTotalScore);
    }
}
