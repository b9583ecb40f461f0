/*
 * Runs the local player's side of a Gin Rummy table, from the questions of each phase to the
 * display of a finished round. AskMove picks the question by phase and returns the game data after
 * the answer. Show refreshes the table, but leaves the points field alone in the EndRound phase.
 * ShowRound then plays the animation through ShowKnock, copies the new points and calls Show
 * again. The seat texts and point lists read that field, and ShowScores compares it with the round
 * score, so the result stays hidden until then.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.Boards;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The table of Gin Rummy. It shows the player's deadwood, asks whether to knock, and shows the points of a round.</summary>
public sealed class GinRummyView(TableSetup<GinRummyData> game) : SeatedGameView<GinRummyData>(game)
{
    private const string Texts = "view.maingame.gin_rummy.";
    private const string Questions = "view.maingame.gin_rummy_question.";

    // The seconds of each part of the animation after a knock.
    private const double ClearCenterDuration = 0.5;
    private const double BeginDumpDelay = 1;
    private const double HandsShownDuration = 3;
    private const double BonusScoreDelay = 0.5;
    private const double ScoreBubblesDelay = 1;
    /// <summary>
    /// This wait comes after the bubbles are gone, while the new points already stand on the table.
    /// </summary>
    private const double HideBubblesDelay = 1;

    private readonly AskBoolDialog askBool = new();
    private readonly GinRummyScoreboard scores = new(game.Players);
    private readonly GinRummyScoreBubbles scoreBubbles = new SceneObject("bubbles").Add(new GinRummyScoreBubbles());
    private readonly Label deadwood = Label(TextStyle.Strong).OnOneLine();

    /// <summary>The points that are shown. Those of a round are added only after the animation has shown them.</summary>
    private SeatTable<int> points = game.Start.RoundScore;

    public override string DisplayName => "GinRummyView";

    protected override GameLength Length => GinRummyDefinition.GetLength(Game.Rules);

    protected override GinRummyCardVisualizer Cards { get; } = new(game);

    protected override (ScorePanel Round, ScorePanel Final) Boards => (scores.Boards.Round, scores.Boards.Final);

    /// <summary>
    /// Any player but the local one gets the top hand, which is enough for a table of two.
    /// </summary>
    protected override string GetHandRegion(uint player) => player == Local ? "hand_self" : "hand_top";

    /// <summary>
    /// In the Knock phase the discard and the knock question are open together, and the first one
    /// answered gives the move. Phases without an arm of their own ask for a discard.
    /// </summary>
    protected override async Task<GinRummyData> AskMove(GinRummyData data, CancellationToken ct) => data.Phase switch
    {
        GinRummyPhase.TakeUpCard => await askBool.Ask(UpCardQuestion, ct) ? data.TakeUpCard(Local) : data.DeclineUpCard(Local),
        GinRummyPhase.DrawCard => await Cards.AskDraw(ct),
        GinRummyPhase.Knock => await AsyncFlow.Together<GinRummyData>()
            .Add(Cards.AskDiscard)
            .Add(cancelled => askBool.Ask(GetKnockQuestion(data), cancelled), () => data.AcceptKnock(Local))
            .AwaitAny(ct),
        _ => await Cards.AskDiscard(ct),
    };

    protected override SceneObject Build()
    {
        var page = base.Build();
        AddQuestion(askBool, y: -164);
        Front.With(
            Bar(Theme.Plate, radius: 14, padding: new Insets(16, 10)).At(Align.LowerRight, -28, 28).Named("deadwood").With(deadwood),
            // The bubbles lie between the deadwood of both players.
            scoreBubbles.At((TableOfTwo.Showing["deadwood_self"].Rect.Centre + TableOfTwo.Showing["deadwood_top"].Rect.Centre) / 2));
        return page;
    }

    protected override void Show(GinRummyData data)
    {
        // At the end of a round the old points stay until ShowRound replaces them. The field is
        // set before the base call because GetPoints and GetSeatText read it instead of the data
        // passed to them.
        if (data.Phase != GinRummyPhase.EndRound)
            points = data.RoundScore;
        base.Show(data);
        deadwood.Text = (Texts + "deadwood").LocaliseAndFormat(data.GetDeadwoodScore(Local));
        // The label's parent is the bar made in Build, so the plate disappears together with the
        // text. Build must have run before this line, or there is no parent.
        deadwood.Object.Parent!.Active = data.Stage is RoundStage.Preparation or RoundStage.Play;
    }

    /// <summary>No suit is better than another, so this is the one from the game's card in the catalogue.</summary>
    protected override CardSuit GetEmblem(GinRummyData data) => CardSuit.Diamonds;

    /// <summary>
    /// The order of the arms matters. The bare local arm catches the local phases without a hint,
    /// such as Knock, where a dialog is open. The arms below it therefore only meet the opponent.
    /// </summary>
    protected override string GetHint(GinRummyData data) => (data.Phase, data.InTurnId) switch
    {
        (_, GameData.NoPlayer) => "",
        (GinRummyPhase.DrawCard, var player) when player == Local => (Texts + "drawing").Localise(),
        (GinRummyPhase.DiscardCard, var player) when player == Local => (Texts + "discarding").Localise(),
        (_, var player) when player == Local => "",
        (GinRummyPhase.TakeUpCard, var player) => NameHint(Texts + "other_drawing_upcard", player),
        (GinRummyPhase.DrawCard, var player) => NameHint(Texts + "other_drawing", player),
        (GinRummyPhase.DiscardCard or GinRummyPhase.Knock, var player) => NameHint(Texts + "other_discarding", player),
        _ => "",
    };

    protected override IEnumerable<(int Points, string Note)> GetPoints(GinRummyData data) =>
        Players.LocalFirst.Select(player => (points[player], ""));

    protected override string GetSeatText(GinRummyData data, uint player) => "view.maingame.seat.points".LocaliseCount(points[player]);

    /// <summary>No time is counted during the animation after a knock. The time to look at the score begins after it.</summary>
    protected override uint GetCountedPlayer(GinRummyData data) => data.InTurnId;

    /// <summary>A player who opens the menu during the animation doesn't see the result there yet.</summary>
    protected override void ShowScores(GinRummyData data)
    {
        // Until ShowRound has copied the round score, a round that changed it makes the two
        // differ, and the sheet isn't updated.
        if (points == data.RoundScore)
            scores.Update(data);
    }

    /// <summary>
    /// This names the attacker even when the defender wins by an undercut, as it announces the
    /// knock and not the result.
    /// </summary>
    protected override string GetFlair() => Data.HasEndedOnTie()
        ? (Texts + "exclamation.tie").Localise()
        : (Texts + "exclamation.go_knock").LocaliseAndFormat(Players.MarkedName(Data.ScoreData.Attacker));

    /// <summary>Shows the animation after a knock. If it fails, the error is logged and the game goes on.</summary>
    protected override async Task ShowRound()
    {
        try
        {
            if (!Data.HasEndedOnTie())
                await ShowKnock(Data.ScoreData, Lifetime);
        }
        catch (Exception error) when (!Lifetime.IsCancellationRequested)
        {
            // Once Lifetime is cancelled the filter no longer matches, so the exceptions of a
            // closing view pass through unlogged.
            Log.Exception(error);
        }
        // A cancellation that made nothing throw, for example after a tie, stops here before the
        // view is changed.
        if (Lifetime.IsCancellationRequested)
            return;
        // After a failed animation some bubbles may still be visible, so they are hidden here
        // whatever happened above.
        scoreBubbles.HideInstant();
        // Show doesn't copy the points in the EndRound phase, so they must be set before it is
        // called.
        points = Data.RoundScore;
        Show(Data);
        await Clock.FrameDelay(HideBubblesDelay, Lifetime);
    }

    private async Task ShowKnock(GinRummyScoreData score, CancellationToken ct)
    {
        var cards = new GinRummyCardAnimator(Cards.Table, Local);
        await cards.ClearCenter(Data, ClearCenterDuration, ct);
        await cards.ShowPrePassCards(score, ct);
        await cards.ShowPostPassCards(score, BeginDumpDelay, ct);
        await Clock.FrameDelay(HandsShownDuration, ct);

        // An undercut makes the defender the winner, so the attacker can't be taken for granted.
        var winner = score.DidAttackerWin ? score.Attacker : score.Defender;
        var (won, color) = (score.GetBaseScore(winner), Players.ColorOf(winner));
        // The local player's deadwood is below and the opponent's above, whoever won. Only the
        // middle bubble takes its colour from the winner.
        await scoreBubbles.ShowScore(DeadwoodOf(Local), DeadwoodOf(Data.GetNextPlayerId(Local)), new(won, color), ct);
        // With no bonus the middle bubble keeps the base score and goes straight to the winner.
        if (score.BonusScore != GinRummyBonusScore.None)
        {
            await Exclaim(GetBonusText(score.BonusScore).LocaliseAndFormat(Players.MarkedName(winner)));
            await Clock.FrameDelay(BonusScoreDelay, ct);
            // AddScore takes the finished sum, not the amount to add: with 12 won and a bonus of
            // 20, the side bubble shows 20 and the middle one ends at 32.
            await scoreBubbles.AddScore(new(score.BonusScoreValue, color), won + score.BonusScoreValue, ct);
        }
        await Clock.FrameDelay(ScoreBubblesDelay, ct);
        await scoreBubbles.HideScore(PlaceOf(winner), ct);

        // Counts the deadwood left after the pass, to match the hands as ShowPostPassCards leaves
        // them.
        ScoreBubbleData DeadwoodOf(uint player) => new(score.GetPostPassDeadwood(player).GetDeadwoodScoreOfCards(), Players.ColorOf(player));
    }

    /// <summary>
    /// ShowKnock asks for a text only when there is a bonus, so the last arm isn't reached for
    /// None.
    /// </summary>
    private static string GetBonusText(GinRummyBonusScore bonus) => Texts + bonus switch
    {
        GinRummyBonusScore.Undercut => "exclamation.undercut",
        GinRummyBonusScore.BigGin => "exclamation.big_gin",
        _ => "exclamation.gin",
    };

    /// <summary>
    /// A yes leads to TakeUpCard in AskMove, and a no to DeclineUpCard.
    /// </summary>
    private AskBoolDialog.Data UpCardQuestion => new(
        (Questions + "upcard.title").Localise(), (Questions + "drawUp.yes").Localise(), (Questions + "drawUp.no").Localise(),
        Players.ColorOf(Local), Players.ColorOf(Local));

    /// <summary>The question has a single button, since the player can also discard a card instead.</summary>
    private AskBoolDialog.SingleButtonData GetKnockQuestion(GinRummyData data)
    {
        // The deadwood after the discard chooses the button. With 6 left, it offers a knock and
        // shows the 6. With 0 left, the present deadwood decides: 7 now means gin, as a card must
        // still go, and 0 now means big gin.
        var left = data.GetDeadwoodScoreAfterDump(Local);
        var button = left > 0 ? (Questions + "knock.yes").LocaliseAndFormat(left)
            : (Questions + (data.GetDeadwoodScore(Local) == 0 ? "knock.big_gin" : "knock.gin")).Localise();
        return new((Questions + "knock.title").LocaliseAndFormat(GinRummyRules.KnockScoreThreshold), button, Players.ColorOf(Local));
    }
}
