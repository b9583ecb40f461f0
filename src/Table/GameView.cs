using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table;

/// <summary>
/// The screen of a running game: the cards, and all that is told and asked around them. It is the local player's
/// whole part in the game, since it listens, moves, stops and leaves. A game says what stands on its table.
/// </summary>
public abstract class GameView<TData>(TableSetup<TData> game) : Screen, IGameListener<TData>, IAsyncInput<TData>, IQuit, IPausable
    where TData : GameData
{
    /// <summary>The last cards may settle before anything is said about them.</summary>
    private const float SettleSeconds = 0.5f;

    private const double QuestionFadeSeconds = 0.2;

    private readonly Signal left = new();
    private readonly ExclamationText exclamationText = new();
    private readonly GamePausedOverlay gamePausedOverlay = new();
    private QuitReason whyLeft;
    private bool waitsForMenu;
    private bool isOver;

    public event Action<string>? OnAction;

    /// <summary>
    /// The game stands still, or goes on again: that is after the count, not when the player asks for it. Where nobody else
    /// has to wait, it also stands still behind the menu.
    /// </summary>
    public event Action<bool>? OnPauseChanged;

    /// <summary>The game is over, as it should be or because somebody has left. The player only has to read about it.</summary>
    public event Action? OnOver;

    /// <summary>Takes the player's wish to stop the game, where <see cref="CanPause"/> offers that.</summary>
    public IPauseHandler PauseHandler { private get; set; } = new NeverPause();

    public bool CanPause
    {
        private get;
        set => field = gamePausedOverlay.IsHost = value;
    }

    /// <summary>Counts how long the player may look at the score.</summary>
    public IMoveTimer MoveTimer { private get; set; } = new NoMoveTimer();

    /// <summary>Moves for a player who lets the time pass.</summary>
    public IAsyncInput<TData>? AutoPlayer { private get; set; }

    public ServerStatusDisplay ServerStatusDisplay { get; } = new()
    {
        ShowRankingMessages = !game.Players.IsGuest(game.Players.Local) && !game.IsPublic,
        IsRated = !game.Players.IsGuest(game.Players.Local) && game.Online is not null,
        SecondsOfPatience = TransportTimes.TimeoutTime(isPrivateRoom: !game.IsPublic) / 1000,
    };

    /// <summary>What the table is laid for.</summary>
    protected TableSetup<TData> Game => game;

    /// <summary>The latest state.</summary>
    protected TData Data { get; private set; } = game.Start;

    protected abstract CardVisualizer<TData> Cards { get; }

    /// <summary>The board that serves as the menu and after a round, and that after the game.</summary>
    protected abstract (ScorePanel Round, ScorePanel Final) Boards { get; }

    protected CoreScoreboard Scoreboard => field ??= new CoreScoreboard(game.Players, Boards.Round, Boards.Final);

    /// <summary>What is laid over the cards and below the boards.</summary>
    protected SceneObject Front { get; } = Layer();

    /// <summary>What the game asks lies above that. It goes for as long as the game is paused.</summary>
    protected SceneObject QuestionLayer { get; } = Layer().Named("questions");

    protected bool IsPaused { get; private set; }

    protected virtual bool CanRestart => false;

    public void PushGame(TData data)
    {
        Data = data;
        Show(data);
        Cards.PushGame(data);
    }

    public void PushAction(string action)
    {
        switch (action)
        {
            case GameActions.StartGame:
                isOver = false;
                GameStarted();
                break;
            case GameActions.EndRound:
                RoundEnded().Forget();
                break;
            case GameActions.EndGame:
                End();
                GameEnded().Forget();
                break;
        }
    }

    /// <summary>
    /// Waits for the player's move, and shows it at once, whoever runs the game and however far away. What the game says
    /// next holds: a move that it refuses goes back.
    /// </summary>
    public async Task<TData> Ask(TData data, uint player, CancellationToken ct)
    {
        var move = AsyncFlow.Together<TData>().Add(cancelled => AskMove(data, cancelled));
        if (AutoPlayer is not null)
            move.Add(async cancelled => FinishMove(await AutoPlayer.Ask(data, player, cancelled)));
        var next = await move.AwaitAny(ct);
        PushGame(next with { InTurnId = GameData.NoPlayer });
        await MoveShown(next, ct);
        return next;
    }

    /// <summary>Ends when the player has left the table, for whatever reason.</summary>
    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await left.Wait(ct);
        return new QuitInfo(game.Players.Local, whyLeft);
    }

    /// <summary>The first reason counts.</summary>
    public void Quit(QuitReason reason)
    {
        if (left.IsSet)
            return;
        whyLeft = reason;
        left.Set();
    }

    public void OnPaused(bool isPaused)
    {
        if (isPaused)
        {
            gamePausedOverlay.Show();
            QuestionLayer.FadeTo(0, QuestionFadeSeconds);
            Wait(paused: true, waitsForMenu);
        }
        else if (IsPaused && !gamePausedOverlay.IsCounting)
        {
            gamePausedOverlay.Hide(GoOn, instant: false);
        }
    }

    /// <summary>The ratings after a game that counts.</summary>
    public void UpdateRankings(IReadOnlyList<RankingData> rankings) => Scoreboard.UpdateRankings(rankings);

    /// <summary>Asks the player for what the state waits for, and yields the state after it.</summary>
    protected abstract Task<TData> AskMove(TData data, CancellationToken ct);

    /// <summary>The state after a move whose time has run out, from that after the automatic one: what the player has begun is kept.</summary>
    protected virtual TData FinishMove(TData automatic) => automatic;

    /// <summary>The player's move lies on the table, and the game is about to hear of it.</summary>
    protected virtual Task MoveShown(TData data, CancellationToken ct) => Task.CompletedTask;

    /// <summary>Shows all of a state but its cards.</summary>
    protected abstract void Show(TData data);

    protected virtual void GameStarted()
    {
    }

    /// <summary>What is called out over the table at the end of a round; the empty text for nothing.</summary>
    protected virtual string GetFlair() => "";

    protected void Act(string action) => OnAction?.Invoke(action);

    protected Task Exclaim(string text) => text.Length > 0 ? exclamationText.StartExclamation(text, Lifetime) : Task.CompletedTask;

    /// <summary>How long the player may look at the score of a round.</summary>
    protected virtual void ScoreShown(float seconds)
    {
    }

    /// <summary>Shows on the table how the points of the round came about, where that takes more than a look at the board.</summary>
    protected virtual Task ShowRound() => Task.CompletedTask;

    /// <summary>Clears the view on the table, and tells what there is to tell.</summary>
    protected async Task Settle()
    {
        await Clock.FrameDelay(SettleSeconds, Lifetime);
        await Scoreboard.Close();
        await Exclaim(GetFlair());
        await ShowRound();
    }

    /// <summary>Sounds like a victory or a defeat; a tie is neither. Nobody hears it before the points are in sight.</summary>
    protected void SoundResult()
    {
        if (game.HasWon(Data) is { } hasWon)
            (hasWon ? "game.general.win" : "game.general.lose").PlaySound();
    }

    protected virtual async Task GameEnded()
    {
        ServerStatusDisplay.NotifyServerQuit();
        await Settle();
        SoundResult();
        await Scoreboard.ShowEndGameScoreboard(ScoreboardSelection.Quit);
        Act(GameActions.EndRound);
        Quit(QuitReason.GameEnded);
    }

    protected virtual void MenuAnswered(ScoreboardSelection selection)
    {
        if (selection == ScoreboardSelection.Pause)
            PauseHandler.Pause(!IsPaused);
    }

    protected override SceneObject Build()
    {
        var menuButton = Button(Icons.Menu, ButtonStyle.Plate).At(Align.UpperLeft, 28, -26).Named("menu");
        menuButton.Clicked += () => OpenMenu().Forget();
        gamePausedOverlay.OnPressed += Return;
        ServerStatusDisplay.OnFatalMessage += End;
        ServerStatusDisplay.OnQuit += Quit;
        Scoreboard.OnQuitPressed += () => Leave().Forget();
        var page = Layer().With(
            Cards.Place,
            Front.With(menuButton),
            QuestionLayer,
            new SceneObject("note").Add(new CardNote()),
            new SceneObject("exclamation").Filling().Add(exclamationText),
            new SceneObject("paused").Add(gamePausedOverlay),
            new SceneObject("boards").Add(Scoreboard));
        page.Add(ServerStatusDisplay);
        gamePausedOverlay.Hide(null, instant: true);
        return page;
    }

    protected override void Created()
    {
        base.Created();
        // Whoever closes the table has left it.
        View.OnClose += () => Quit(QuitReason.PressedQuit);
        BackHandler.Answer(AnswerBackKey, Lifetime).Forget();
        var loop = GameLoop.Current;
        loop.Closing += ConfirmClose;
        Lifetime.Register(() => loop.Closing -= ConfirmClose);
    }

    protected override void AppQuitting() => Quit(QuitReason.AppClosed);

    private void End()
    {
        isOver = true;
        OnOver?.Invoke();
    }

    private void GoOn()
    {
        QuestionLayer.FadeTo(1, QuestionFadeSeconds);
        Wait(paused: false, waitsForMenu);
    }

    private async Task RoundEnded()
    {
        await Settle();
        // Who plays slowly gets less time for a move, but not for the score.
        var seconds = game.Start.GetTimeLimit(game.Players.Local);
        ScoreShown(seconds);
        await Scoreboard.ShowEndRoundScoreboard(Data.PlayedRounds, ct => MoveTimer.WaitForTimer(seconds, ct), () => Act(GameActions.EndRound));
    }

    /// <summary>Whoever has to wait for the host may still look at the score, or leave.</summary>
    private void Return()
    {
        if (CanPause)
            PauseHandler.Pause(false);
        else
            OpenMenu().Forget();
    }

    /// <summary>No menu over another board: the score of a round is left by going on, or by leaving the table.</summary>
    private async Task OpenMenu()
    {
        if (Scoreboard.IsOpen)
            return;
        Wait(IsPaused, forMenu: game.IsBotsGame);
        try
        {
            MenuAnswered(await Scoreboard.ShowScoreboard(CanPause && !gamePausedOverlay.IsCounting, IsPaused, CanRestart));
        }
        finally
        {
            Wait(IsPaused, forMenu: false);
        }
    }

    private void Wait(bool paused, bool forMenu)
    {
        var waited = IsPaused || waitsForMenu;
        (IsPaused, waitsForMenu) = (paused, forMenu);
        if (waited != (paused || forMenu))
            OnPauseChanged?.Invoke(!waited);
    }

    /// <summary>Nobody opens a menu that can't be seen.</summary>
    private void AnswerBackKey()
    {
        if (GameLoop.Current.Scene.Root.Find<LoadingScreenView>() is not { IsCovering: true })
            OpenMenu().Forget();
    }

    /// <summary>With the window, the game is lost. Once it is over, there is nothing more to ask.</summary>
    private async Task<bool> ConfirmClose() => isOver || left.IsSet || await AsyncFlow.Together<bool>()
        .Add(cancelled => CoreScoreboard.ConfirmClose(
            cancelled, game.Players.Avatars.Count == 1, game.IsBotsGame, game.Players.IsGuest(game.Players.Local)))
        .Add(cancelled => AsyncUtil.WaitUntil(cancelled, () => isOver), () => false)
        .AwaitAny(Lifetime);

    /// <summary>A yes counts whenever it is given, also when the next round has begun meanwhile.</summary>
    private async Task Leave()
    {
        if (await CoreScoreboard.ConfirmQuit(Lifetime, game.Players.Avatars.Count == 1, game.IsBotsGame, game.Players.IsGuest(game.Players.Local)))
            Quit(QuitReason.PressedQuit);
    }
}
