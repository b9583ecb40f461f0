using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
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
/// The screen of a running game: the cards, and all messages and questions around them. It is the local player's only
/// connection to the game: it shows the states, and sends moves, pauses and the wish to leave. Each game adds its own elements.
/// </summary>
public abstract class GameView<TData>(TableSetup<TData> game) : Screen, IGameListener<TData>, IAsyncInput<TData>, IQuit, IPausable
    where TData : GameData
{
    /// <summary>After the last card, the table waits for so long before it shows the result of a round.</summary>
    private const float SettleSeconds = 0.5f;

    private const double QuestionFadeSeconds = 0.2;

    private readonly Signal left = new();
    private readonly ExclamationText exclamationText = new();
    private readonly GamePausedOverlay gamePausedOverlay = new();
    private readonly FocusScope keysInPause = new() { Enabled = false };
    private QuitReason whyLeft;
    private bool waitsForMenu;
    private bool isOver;

    public event Action<string>? OnAction;

    /// <summary>
    /// Raised when the game is paused, and when it goes on after the countdown. A game against computer players is
    /// also paused while the menu is open.
    /// </summary>
    public event Action<bool>? OnPauseChanged;

    /// <summary>
    /// Raised when the game is over, regularly or because a player has left, and the player only has the result or a message to read.
    /// Also raised when the player leaves the table, unless the app is closed.
    /// </summary>
    public event Action? OnOver;

    /// <summary>Pauses the game when the player wants that and <see cref="CanPause"/> allows it.</summary>
    public IPauseHandler PauseHandler { private get; set; } = new NeverPause();

    public bool CanPause
    {
        private get;
        set => field = gamePausedOverlay.IsHost = value;
    }

    /// <summary>Measures the time that the player has to look at the score.</summary>
    public IMoveTimer MoveTimer { private get; set; } = new NoMoveTimer();

    /// <summary>Moves for the player when the time for a move is over.</summary>
    public IAsyncInput<TData>? AutoPlayer { private get; set; }

    public ServerStatusDisplay ServerStatusDisplay { get; } = new()
    {
        ShowRankingMessages = !game.Players.IsGuest(game.Players.Local) && !game.IsPublic,
        IsRated = game.IsRated,
        SecondsOfPatience = TransportTimes.TimeoutTime(isPrivateRoom: !game.IsPublic) / 1000,
    };

    /// <inheritdoc cref="TableSetup{TData}.IsRated"/>
    public bool IsRated => game.IsRated;

    /// <summary>The match, its players and its rules.</summary>
    protected TableSetup<TData> Game => game;

    /// <summary>The latest state.</summary>
    protected TData Data { get; private set; } = game.Start;

    protected abstract CardVisualizer<TData> Cards { get; }

    /// <summary>The board that serves as the menu and after a round, and the board after the game.</summary>
    protected abstract (ScorePanel Round, ScorePanel Final) Boards { get; }

    protected CoreScoreboard Scoreboard => field ??= new CoreScoreboard(game.Players, Boards.Round, Boards.Final);

    /// <summary>The layer above the cards and questions, and below a pause.</summary>
    protected SceneObject Front { get; } = Layer();

    /// <summary>
    /// The layer above a pause, and below the boards. It holds the seats, so that players can close their microphones and cameras during a pause.
    /// </summary>
    protected SceneObject Seats { get; } = Layer().Named("seats");

    /// <summary>The layer for the game's questions, to which Tab comes before <see cref="Front"/>. It is hidden while the game is paused.</summary>
    protected SceneObject QuestionLayer { get; } = Layer().Named("questions");

    protected bool IsPaused { get; private set; }

    /// <summary>Whether nothing gets through between this device and the game server. It is never set in a game on this device.</summary>
    protected bool IsCutOff { get; private set; }

    /// <summary>Whether a ring of buttons is open at a seat. During a pause, a press beside it closes only the ring.</summary>
    protected bool IsRingOpen
    {
        set => gamePausedOverlay.TakesPresses = !value;
    }

    /// <summary>What keeps the game from going on, such as a player without a connection; empty for nothing. A pause tells it.</summary>
    protected string Trouble
    {
        set => gamePausedOverlay.Trouble = value;
    }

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
                Scoreboard.IsResultDue = true;
                GameEnded().Forget();
                break;
        }
    }

    /// <summary>
    /// Waits for the player's move, and shows it at once, without waiting for the game server. The game's next state
    /// decides: a card goes back if the game has refused the move.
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

    /// <summary>Ends when the player has left the table, for any reason.</summary>
    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await left.Wait(ct);
        return new QuitInfo(game.Players.Local, whyLeft);
    }

    /// <summary>Leaves the table. If that is called several times, the first reason counts.</summary>
    public void Quit(QuitReason reason)
    {
        if (left.IsSet)
            return;
        whyLeft = reason;
        if (reason != QuitReason.AppClosed)
            End();
        left.Set();
    }

    public void OnPaused(bool isPaused)
    {
        if (isPaused)
        {
            gamePausedOverlay.Show();
            keysInPause.Enabled = true;
            QuestionLayer.FadeTo(0, QuestionFadeSeconds);
            Wait(paused: true, waitsForMenu);
        }
        else if (IsPaused && !gamePausedOverlay.IsCounting)
        {
            gamePausedOverlay.Hide(GoOn, instant: false);
        }
    }

    /// <summary>Shows the ratings after a game that counts in the rankings.</summary>
    public void UpdateRankings(IReadOnlyList<RankingData> rankings) => Scoreboard.UpdateRankings(rankings);

    /// <summary>Asks the player for the move that the state needs, and answers the state after it.</summary>
    protected abstract Task<TData> AskMove(TData data, CancellationToken ct);

    /// <summary>Completes an automatic move after the player's time has run out. A game can keep what the player has already chosen.</summary>
    protected virtual TData FinishMove(TData automatic) => automatic;

    /// <summary>Called when the player's move is shown on the table, before it is sent to the game.</summary>
    protected virtual Task MoveShown(TData data, CancellationToken ct) => Task.CompletedTask;

    /// <summary>Shows all of a state except its cards.</summary>
    protected abstract void Show(TData data);

    protected virtual void GameStarted()
    {
    }

    /// <summary>The exclamation at the end of a round; empty for none.</summary>
    protected virtual string GetFlair() => "";

    protected void Act(string action) => OnAction?.Invoke(action);

    protected Task Exclaim(string text) => text.Length > 0 ? exclamationText.StartExclamation(text, Lifetime) : Task.CompletedTask;

    /// <summary>Called when the score of a round is shown, with the seconds that the player has to look at it.</summary>
    protected virtual void ScoreShown(float seconds)
    {
    }

    /// <summary>Shows how the points of the round came about, if the game needs more than the board for that.</summary>
    protected virtual Task ShowRound() => Task.CompletedTask;

    /// <summary>Waits a moment, closes the boards, and shows the exclamation and the points of the round.</summary>
    protected async Task Settle()
    {
        await Clock.FrameDelay(SettleSeconds, Lifetime);
        await Scoreboard.Close();
        await Exclaim(GetFlair());
        await ShowRound();
    }

    /// <summary>Called when <see cref="IsCutOff"/> has changed.</summary>
    protected virtual void ConnectionChanged()
    {
    }

    /// <summary>Plays the sound of a victory or a defeat, and none after a tie. It is called when the player can see the result.</summary>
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
            QuestionLayer,
            Front.With(menuButton),
            new SceneObject("exclamation").Filling().Add(exclamationText),
            Layer().With(new SceneObject("paused").Add(gamePausedOverlay), Seats).Add(keysInPause),
            new SceneObject("note").Add(new CardNote()),
            new SceneObject("boards").Add(Scoreboard));
        page.Add(ServerStatusDisplay);
        gamePausedOverlay.Hide(null, instant: true);
        return page;
    }

    protected override void Configure(View view) => view.NoticePlace = Align.Upper;

    protected override void Created()
    {
        base.Created();
        // Closing the table's screen means leaving the game.
        View.OnClose += () => Quit(QuitReason.PressedQuit);
        BackHandler.Answer(AnswerBackKey, Lifetime).Forget();
        var loop = GameLoop.Current;
        loop.Closing += ConfirmClose;
        Lifetime.Register(() => loop.Closing -= ConfirmClose);
        if (game.Online?.Status is not { } status)
            return;
        status.OnServerSilent += ServerSilent;
        Lifetime.Register(() => status.OnServerSilent -= ServerSilent);
    }

    protected override void AppQuitting() => Quit(QuitReason.AppClosed);

    private void ServerSilent(bool isSilent)
    {
        IsCutOff = isSilent;
        ConnectionChanged();
    }

    private void End()
    {
        isOver = true;
        OnOver?.Invoke();
    }

    private void GoOn()
    {
        keysInPause.Enabled = false;
        QuestionLayer.FadeTo(1, QuestionFadeSeconds);
        Wait(paused: false, waitsForMenu);
    }

    private async Task RoundEnded()
    {
        await Settle();
        // A slow player gets less and less time for a move, but not for the score.
        var seconds = game.Start.GetTimeLimit(game.Players.Local);
        ScoreShown(seconds);
        await Scoreboard.ShowEndRoundScoreboard(Data.PlayedRounds, ct => MoveTimer.WaitForTimer(seconds, ct), () => Act(GameActions.EndRound));
    }

    /// <summary>
    /// Called when the pause screen is pressed. The host ends the pause; all others open the menu, where they can see the score or leave.
    /// </summary>
    private void Return()
    {
        if (CanPause)
            PauseHandler.Pause(false);
        else
            OpenMenu().Forget();
    }

    /// <summary>Opens the menu, unless another board is open.</summary>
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

    /// <summary>Opens the menu with Escape, unless the loading screen covers the table.</summary>
    private void AnswerBackKey()
    {
        if (GameLoop.Current.Scene.Root.Find<LoadingScreenView>() is not { IsCovering: true })
            OpenMenu().Forget();
    }

    /// <summary>Asks before the window closes, since the game would be lost. Once the game is over, it doesn't ask.</summary>
    private async Task<bool> ConfirmClose() => isOver || left.IsSet || await AsyncFlow.Together<bool>()
        .Add(cancelled => CoreScoreboard.ConfirmClose(
            cancelled, game.Players.Avatars.Count == 1, game.IsBotsGame, game.IsRated))
        .Add(cancelled => AsyncUtil.WaitUntil(cancelled, () => isOver), () => false)
        .AwaitAny(Lifetime);

    /// <summary>Asks the player and leaves the table. The answer still counts if the next round has begun meanwhile.</summary>
    private async Task Leave()
    {
        if (await CoreScoreboard.ConfirmQuit(Lifetime, game.Players.Avatars.Count == 1, game.IsBotsGame, game.IsRated))
            Quit(QuitReason.PressedQuit);
    }
}
