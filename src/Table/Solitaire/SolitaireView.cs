using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Solitaire;

/// <summary>The table of Solitaire: the cards, the buttons beside them, and the questions near the end of a game.</summary>
public sealed class SolitaireView(TableSetup<SolitaireData> game) : GameView<SolitaireData>(game)
{
    private const string Texts = "view.maingame.solitaire.";
    private const float NoHintSeconds = 3;
    private const double FadeSeconds = 0.3;

    /// <summary>The most width for the elements beside the cards, so that they never cover these.</summary>
    private const float SideWidth = 144;

    private readonly Button undoButton = Button(Texts + "undo", ButtonStyle.Plate, Icons.Undo);
    private readonly Button hintButton = Button(Texts + "hint", ButtonStyle.Plate, Icons.Bulb);
    private readonly SceneObject tools = Column(spacing: 10);

    /// <summary>The outlines of the piles, which make room for the ring of cards after a won game.</summary>
    private readonly SceneObject piles = Layer();
    private readonly Label resetCost = Label(TextStyle.Strong with { Color = Theme.Accent }, align: Align.Centre).OnOneLine();
    private readonly Label points = Label(TextStyle.Title with { Size = 19 }, align: Align.Right).OnOneLine();
    private readonly Label moves = Label(TextStyle.Strong, align: Align.Right).OnOneLine();
    private readonly AskBoolDialog askBoolDialog = new() { Width = 160 };
    private readonly HintBar hintBar = new();
    private readonly SolitaireScoreboard scores = new();
    private readonly Button resetStockButton = EmptyPiles.On(SolitaireRegions.StockPile, Column(spacing: 4, align: Align.Centre)).AsButton();

    /// <summary>The offers that the player has answered in this deal. They aren't made again.</summary>
    private readonly HashSet<SolitaireAction> answered = [];
    private ScheduledCall? endOfHint;

    /// <summary>What the question beside the cards offers now.</summary>
    private SolitaireAction offer;

    /// <summary>The action that the player has chosen with a button. The game takes it as soon as it is the player's turn.</summary>
    private SolitaireAction wish;

    public override string DisplayName => "SolitaireView";

    protected override bool CanRestart => true;

    protected override SolitaireCardVisualizer Cards { get; } = new(game);

    protected override (ScorePanel Round, ScorePanel Final) Boards => (scores.Round, scores.Final);

    protected override Task<SolitaireData> AskMove(SolitaireData data, CancellationToken ct)
    {
        if (!IsWished(data))
            wish = SolitaireAction.None;
        return AsyncFlow.Together<SolitaireData>().Add(cancelled => FulfilWish(data, cancelled)).Add(Cards.AskTurn).AwaitAny(ct);
    }

    protected override Task MoveShown(SolitaireData data, CancellationToken ct) =>
        data.HasRequestedPlayerReset && FeatureFlags.Enabled(FeatureFlagsConstants.SolitaireLoserExclamation)
            ? Exclaim(OneOf(ExclamationTextConstants.LoserKeys))
            : Task.CompletedTask;

    protected override SceneObject Build()
    {
        var page = base.Build();
        undoButton.Clicked += () => wish = SolitaireAction.UndoMove;
        hintButton.Clicked += ShowHint;
        resetStockButton.With(Icon(Icons.Restart, Theme.Accent, 36), resetCost).Clicked += () => wish = SolitaireAction.ResetStock;
        piles.With(resetStockButton).Add(new EmptyPiles(Cards.Table));
        Cards.Place.With(piles);
        piles.MoveToBack();
        Front.With(
            tools.With(undoButton.Width(SideWidth), hintButton.Width(SideWidth)).At(Align.LowerLeft, 28, 28),
            Panel(Theme.Plate, radius: 14, padding: new Insets(12, 12), spacing: 4).Width(SideWidth).At(Align.UpperRight, -28, -26).With(
                Row(spacing: 4).GrowWidth().With(Label(TextStyle.Note, Texts + "points").OnOneLine(), Space(), points),
                Row(spacing: 4).GrowWidth().With(Label(TextStyle.Note, Texts + "moves").OnOneLine(), Space(), moves)),
            new SceneObject("hint").At(Align.Lower, 0, 28).Add(hintBar));
        QuestionLayer.With(new SceneObject("question").Add(askBoolDialog));
        // The question is beside the cards, since the player has to see them to answer it.
        askBoolDialog.At(Align.Right, -28).HideInstant();
        return page;
    }

    /// <summary>At the upper edge are the drawn cards and the foundations.</summary>
    protected override void Configure(View view) => view.NoticePlace = Align.LowerRight;

    protected override void Show(SolitaireData data)
    {
        // Not before that: when a new deal starts, the game shows the last state of the old one again.
        if (data.Phase == SolitairePhase.None)
            scores.ResetScoreboard();
        // The ranking comes after the end of each deal. That of the last one may have come during this one.
        if (data.Phase == SolitairePhase.End)
            UpdateRankings([]);
        scores.UpdateScore(data);
        points.Text = data.CalculateTotalScore().ToText();
        moves.Text = data.MoveHistory.Length.ToText();

        tools.ShownIf(data.Config.EnableTools && data.Phase != SolitairePhase.End);
        var isPlaying = data is { Phase: SolitairePhase.Play, HasRequestedPlayerReset: false };
        var canGoBack = isPlaying && new SolitaireTurn(SolitaireAction.UndoMove).IsAllowed(data);
        undoButton.Interactable = canGoBack;
        hintButton.ShownIf(FeatureFlags.Enabled(FeatureFlagsConstants.SolitaireHints)).Interactable = canGoBack;
        resetStockButton.ShownIf(isPlaying && new SolitaireTurn(SolitaireAction.ResetStock).IsAllowed(data));
        resetCost.Text = data.Config.GetScoreForMove(SolitaireMoveType.ResetStock).ToString("+ #;− #;0", CultureInfo.InvariantCulture);
        offer = FindOffer(data);
        TellHint();
    }

    protected override void ConnectionChanged() => TellHint();

    protected override void GameStarted()
    {
        wish = SolitaireAction.None;
        piles.FadeTo(1, FadeSeconds);
        answered.Clear();
    }

    protected override void MenuAnswered(ScoreboardSelection selection)
    {
        base.MenuAnswered(selection);
        if (selection == ScoreboardSelection.Restart)
            ConfirmRestart().Forget();
    }

    protected override string GetFlair() => OneOf(ExclamationTextConstants.WinnerKeys);

    /// <summary>Called after a won game. Other games don't end here: the player leaves the table or begins a new game.</summary>
    protected override async Task GameEnded()
    {
        SoundResult();
        Cards.Celebrate();
        piles.FadeTo(0, FadeSeconds);
        await Settle();
        Scoreboard.Final.Title = (Texts + "won").Localise();
        if (await Scoreboard.ShowEndGameScoreboard(ScoreboardSelection.Quit, ScoreboardSelection.Restart) == ScoreboardSelection.Restart)
        {
            Act(SolitaireFlow.PlayAgain);
            return;
        }
        ServerStatusDisplay.NotifyServerQuit();
        Act(GameActions.EndGame);
        Quit(QuitReason.GameEnded);
    }

    /// <summary>Shows the first state as it will be with the chosen rules, before the game sends it.</summary>
    protected override void Created()
    {
        base.Created();
        Show(Game.Start with { Config = SolitaireRuleConfig.Read(Game.Rules) });
        GameLoop.Current.Keys.Unused += KeyPressed;
        AsyncUtil.Repeat(Offer, Lifetime).Forget();
    }

    protected override void Destroyed() => GameLoop.Current.Keys.Unused -= KeyPressed;

    private static string OneOf(IReadOnlyList<string> keys) => keys[Random.Shared.Next(keys.Count)].Localise();

    private bool IsWished(SolitaireData data) => new SolitaireTurn(wish).IsAllowed(data);

    /// <summary>Waits until the player has pressed a button beside the cards, and answers the state after that action.</summary>
    private async Task<SolitaireData> FulfilWish(SolitaireData data, CancellationToken ct)
    {
        await AsyncUtil.WaitUntil(ct, () => IsWished(data));
        var turn = new SolitaireTurn(wish);
        wish = SolitaireAction.None;
        var next = turn.Apply(data);
        if (turn.Action == SolitaireAction.AutoComplete)
        {
            tools.Hidden();
            await Cards.Finish(next, ct);
        }
        return next;
    }

    /// <summary>Asks before a new game begins, unless the player hasn't moved yet.</summary>
    private async Task ConfirmRestart()
    {
        if (Data.MoveHistory.IsEmpty || await Dialog.ConfirmLoss(Texts + "restart", Lifetime, points.Text))
            wish = SolitaireAction.RequestRestart;
    }

    /// <summary>
    /// What to offer: to play the remaining cards automatically, or a new game. That comes up once the player has gone through the stock in vain,
    /// and stays for as long as no move helps.
    /// </summary>
    private SolitaireAction FindOffer(SolitaireData data)
    {
        if (data is not { Phase: SolitairePhase.Play, Config.EnableTools: true, HasRequestedPlayerReset: false })
            return SolitaireAction.None;
        var mayBeStuck = offer == SolitaireAction.RequestRestart || data.HasPlayedNoCards();
        var next = data.CanAutoComplete ? SolitaireAction.AutoComplete
            : mayBeStuck && !SolitaireAi.GetHint(data).AnyMoveLeft ? SolitaireAction.RequestRestart
            : SolitaireAction.None;
        return answered.Contains(next) ? SolitaireAction.None : next;
    }

    /// <summary>Waits for an offer, and asks beside the cards until the player has answered or the offer is over.</summary>
    private async Task Offer(CancellationToken ct)
    {
        await AsyncUtil.WaitUntil(ct, () => offer != SolitaireAction.None);
        var action = offer;
        var key = Texts + (action == SolitaireAction.AutoComplete ? "complete" : "stuck");
        var question = new AskBoolDialog.Data(key.Localise(), $"{key}.yes".Localise(), $"{key}.no".Localise());
        await AsyncFlow.Branch()
            .AddBranch(cancelled => askBoolDialog.Ask(question, cancelled), isYes =>
            {
                answered.Add(action);
                offer = SolitaireAction.None;
                if (isYes)
                    wish = action;
            })
            .AddBranch(cancelled => AsyncUtil.WaitUntil(cancelled, () => offer != action))
            .Await(ct);
    }

    private void ShowHint()
    {
        var move = SolitaireAi.GetHint(Data);
        Cards.HighlightHint(move);
        if (move.CardToMove.Region == SolitaireRegions.TalonPile && !Data.IsLastCardInTalon(move.CardToMove) && resetStockButton.Object.IsActive)
            new Sequence().Append(resetStockButton.ScaleTo(1.3f, 0.25)).Append(resetStockButton.ScaleTo(1, 0.25));
        if (move.AnyMoveLeft)
            return;
        hintBar.SetText((Texts + "no_hint").Localise());
        hintBar.Show();
        endOfHint?.Dispose();
        endOfHint = After(NoHintSeconds, TellHint);
    }

    /// <summary>Tells why nothing happens while the game server can't be reached. Otherwise there is nothing to tell.</summary>
    private void TellHint()
    {
        if (!IsCutOff)
        {
            hintBar.Hide();
            return;
        }
        hintBar.SetText("view.maingame.cut_off".Localise());
        hintBar.Show();
    }

    private void KeyPressed(Key key, Modifiers modifiers)
    {
        var isUndo = (key, modifiers) is (Key.U, Modifiers.None) or (Key.Z, Modifiers.Control);
        if (isUndo && GameLoop.Current.Keys.Reaches(undoButton))
            undoButton.Click();
    }
}
