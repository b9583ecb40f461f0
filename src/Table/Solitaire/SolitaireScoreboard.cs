/*
 * Keeps two equal boards, one in the panel for the round and one in the panel for the end, and
 * sends each update and reset to both, so that they can't differ. Each board creates its lines in
 * advance and hides them. UpdateScore reveals a line once its move has been made, and only
 * ClearScore hides it again. A reset is therefore needed between deals, followed by an update for
 * the new numbers.
 */
using System.Globalization;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Boards;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>Shows how the points are made up, in the menu and after a won game.</summary>
public sealed class SolitaireScoreboard
{
    private readonly SolitaireScoreboardUI scoreboard = new SceneObject("score").Add(new SolitaireScoreboardUI());
    private readonly SolitaireScoreboardUI endScoreboard = new SceneObject("score").Add(new SolitaireScoreboardUI());

    public SolitaireScoreboard() => (Round, Final) = (new ScorePanel(("", scoreboard)), new ScorePanel(("", endScoreboard)));

    public ScorePanel Round { get; }

    public ScorePanel Final { get; }

    public void UpdateScore(SolitaireData data)
    {
        scoreboard.UpdateScore(data);
        endScoreboard.UpdateScore(data);
    }

    public void ResetScoreboard()
    {
        scoreboard.ClearScore();
        endScoreboard.ClearScore();
    }
}

/// <summary>A line for each kind of move that was made and counts, and the total.</summary>
public sealed class SolitaireScoreboardUI : Component
{
    private const string Texts = "view.maingame.solitaire_scoreboard.";

    /// <summary>
    /// The kinds of move that can get a line. UpdateScore passes over a kind without an entry here,
    /// so a new one must be added to be seen.
    /// </summary>
    private readonly Dictionary<SolitaireMoveType, SolitaireScoreLine> scoreLines = new SolitaireMoveType[]
    {
        SolitaireMoveType.FlipTableauCard, SolitaireMoveType.PlayedToFoundation, SolitaireMoveType.PlayedTalonToTableau,
        SolitaireMoveType.ResetStock, SolitaireMoveType.PlayedFromFoundation,
    }.ToDictionary(type => type, type => new SceneObject(type.ToString()).Add(new SolitaireScoreLine()));

    private readonly Label emptyMovesPlaceholder = Label(TextStyle.Small, Texts + "empty");
    private readonly Label txtTotalScore = Label(TextStyle.Title, align: Align.Right).OnOneLine();

    /// <summary>Updates the lines. A line stays visible even if its last move was undone.</summary>
    public void UpdateScore(SolitaireData data)
    {
        foreach (var (type, timesAchieved, totalScore) in data.ScoreData)
        {
            // The line's own visibility records whether the move was made before in this deal. A
            // count of 0 is skipped while the line is hidden, but if a move is made once and then
            // undone, the line is still active and gets updated to 00.
            if (!scoreLines.TryGetValue(type, out var line) || (timesAchieved == 0 && !line.Object.Active))
                continue;
            line.Shown().SetData(timesAchieved, type, data.Config.GetScoreForMove(type), totalScore);
            emptyMovesPlaceholder.Hidden();
        }
        // The second section is for negative numbers and gets them without their sign; zero uses
        // the first. So 45 becomes "+ 045", -30 becomes "− 030" and 0 becomes "+ 000".
        txtTotalScore.Text = data.CalculateTotalScore().ToString("+ 000;− 000", CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Changes only what is visible. The texts, with the total among them, keep their old values
    /// until the next UpdateScore.
    /// </summary>
    public void ClearScore()
    {
        foreach (var line in scoreLines.Values)
            line.Hidden();
        emptyMovesPlaceholder.Shown();
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 12 });
        Object.Add(new FitContent());
        Object.With(
        [
            emptyMovesPlaceholder.GrowWidth(),
            .. scoreLines.Values.Select(line => line.GrowWidth().Object),
            Divider(),
            Row().GrowWidth().With(Label(TextStyle.Strong, "view.maingame.scoreboard.label.total").OnOneLine(), Space(), txtTotalScore),
        ]);
        // The lines must start hidden, since UpdateScore takes a visible line for a move already
        // made.
        ClearScore();
    }
}
