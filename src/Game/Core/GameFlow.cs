using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// The authoritative course of one game. It owns the state, shows it to all seats after every step and asks them for
/// their moves. A game derives its own flow from this one and writes down its course in <see cref="Play"/>.
/// </summary>
public abstract class GameFlow<TData>(TData start, GameHost host) : IGameFlow, IServer<TData>
    where TData : GameData
{
    /// <summary>How many seconds the end of a game waits for the new rankings.</summary>
    private const double LongestReport = 3;

    private Func<uint, TData, bool>? question;
    private (string Action, RollCall Players)? replies;

    public event Action? OnQuit;

    /// <summary>The current state. Read it again after every wait: a move may have replaced it.</summary>
    public TData Data { get; private set; } = start;

    /// <summary>The players' seats. <see cref="GameAssembly"/> fills them before the game starts.</summary>
    public GameSeats<TData> Seats { get; set; } = new([]);

    protected GameHost Host => host;

    /// <summary>
    /// Each player's place at the end of the game, or when a player left it. The lowest number wins, whatever it is, and players with the same
    /// number share a place: partners do, and all players after a tie.
    /// </summary>
    public abstract SeatTable<int> GetScorePositions();

    /// <summary>Plays until the game ends or a player leaves.</summary>
    public async Task Execute(CancellationToken ct)
    {
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(Play, EndOnComplete)
                .AddBranch(Seats.SelectQuit, EndOnAborted)
                .Await(ct);
        }
        finally
        {
            InvokeQuit();
        }
    }

    public void InvokeQuit()
    {
        var quit = OnQuit;
        OnQuit = null;
        quit?.Invoke();
    }

    /// <summary>Releases the seats, and everything that the flow listens to.</summary>
    public void Cleanup()
    {
        try
        {
            Seats.Cleanup();
        }
        finally
        {
            host.Disconnects.Cleanup();
        }
    }

    /// <summary>Takes a player's move out of the answer, if the player was asked and the rules allow the move.</summary>
    public virtual void Sync(uint sender, TData answer)
    {
        if (question is null)
            return;
        try
        {
            if (question(sender, answer))
                return;
            host.Logger.Error($"PlayerId {sender} made a move that is not allowed; asked again");
        }
        catch (Exception error)
        {
            // Answers come from the players' devices. One that makes no sense must not end the game for the others.
            host.Logger.Exception(error);
        }
        AskAgain(sender).Forget();
    }

    public virtual void Action(uint sender, string action)
    {
        Info($"Received action \"{action}\" from playerId {sender}");
        if (replies?.Action == action)
            replies.Value.Players.Answered(sender);
    }

    /// <summary>The course of the game, from the first deal to the last.</summary>
    protected abstract Task Play(CancellationToken ct);

    protected Task Pause(double seconds, CancellationToken ct) => host.Delay.Delay(seconds, ct);

    /// <summary>Makes a state the current one and shows it to all seats.</summary>
    protected void Push(TData next)
    {
        Data = next;
        Info($"Pushed to all players in game, game state {next}");
        Seats.PushGame(next);
    }

    protected void PushAction(string action)
    {
        Info($"Pushed to all players in game, action \"{action}\"");
        Seats.PushAction(action);
    }

    /// <summary>Reports the start of the game, and waits until the tables of all players are ready.</summary>
    protected async Task Begin(CancellationToken ct)
    {
        await host.Scores.BeginGameScore(ct);
        await Pause(0.5, ct);
        await host.ReadyMessenger.WaitForAllClientsReady(ct);
        PushAction(GameActions.StartGame);
    }

    /// <summary>Puts a player in turn and waits for the move. How long it took decides how long the next one may take.</summary>
    protected Task<TMove> Ask<TMove>(uint player, Move<TData, TMove> move, CancellationToken ct) => Ask(player, Data, move, ct);

    /// <summary>Asks for a move in a state that differs from the current one.</summary>
    /// <param name="player">The player to ask.</param>
    /// <param name="asking">The state in which the player has to move.</param>
    /// <param name="move">What is asked for.</param>
    /// <param name="ct">Ends the wait.</param>
    /// <param name="isTimed">Whether the time that the move took counts for the next one.</param>
    protected async Task<TMove> Ask<TMove>(uint player, TData asking, Move<TData, TMove> move, CancellationToken ct, bool isTimed = true)
    {
        var made = await AskAll([player], asking with { InTurnId = player }, move, ct);
        if (isTimed)
            LimitMoveTime(player);
        Push(Data with { InTurnId = GameData.NoPlayer });
        return made[player];
    }

    /// <summary>Shows a state in which several players have to move, and waits until each has done so, in any order.</summary>
    protected async Task<IReadOnlyDictionary<uint, TMove>> AskAll<TMove>(
        IReadOnlyCollection<uint> players, TData asking, Move<TData, TMove> move, CancellationToken ct)
    {
        ct.ThrowIfCancellationRequested();
        var made = new Dictionary<uint, TMove>();
        var asked = new RollCall(players);
        // A seat in this process may answer while it is shown the state, so the question comes first.
        question = Take;
        try
        {
            Push(asking);
            await asked.All(ct);
            return made;
        }
        finally
        {
            question = null;
        }

        bool Take(uint player, TData answer)
        {
            if (!asked.IsMissing(player))
                return true;
            var choice = move.Read(answer, player);
            if (!move.IsAllowed(Data, player, choice))
                return false;
            Data = move.Apply(Data, player, choice) with
            {
                PlayerMoveDuration = Data.PlayerMoveDuration.With(player, answer.PlayerMoveDuration[player]),
            };
            Info($"PlayerId {player} answered {(choice is IEnumerable<int> ids ? string.Join(", ", ids) : choice)}");
            made[player] = choice;
            asked.Answered(player);
            return true;
        }
    }

    /// <summary>Tells all seats that the round is over, and waits until every player has looked at the score.</summary>
    protected async Task WaitForRoundEndSeen(CancellationToken ct)
    {
        var seen = new RollCall(Data.PlayerIds);
        replies = (GameActions.EndRound, seen);
        PushAction(GameActions.EndRound);
        await seen.All(ct);
        replies = null;
    }

    protected virtual async Task EndOnComplete(CancellationToken ct)
    {
        await ReportEnd(RoomEndMethod.GameFinished, ct);
        host.QuitHandler.QuitGame(QuitInfo.Finished);
        PushAction(GameActions.EndGame);
        await host.Disconnects.WaitForAllDisconnected(ct);
    }

    /// <summary>
    /// Reports how the game has ended, and sends the players their new rankings if it was finished. If the backend doesn't answer in
    /// time, the game goes on, and the rankings come later.
    /// </summary>
    protected async Task ReportEnd(RoomEndMethod method, CancellationToken ct)
    {
        var (report, latest) = (Report(), Clock.Time + LongestReport);
        await AsyncUtil.WaitUntil(ct, () => report.IsCompleted || Clock.Time >= latest);
        if (report.IsCompleted)
            await report;
        else
            report.Forget();

        async Task Report()
        {
            var rankings = await host.Scores.EndGameScore(GetScorePositions(), method, GameData.NoPlayer, ct);
            if (method == RoomEndMethod.GameFinished)
                host.Rankings.SendToPlayers(rankings);
        }
    }

    protected virtual async Task EndOnAborted(QuitInfo info, CancellationToken ct)
    {
        if (info.Reason is QuitReason.Undefined or QuitReason.PressedQuit or QuitReason.AppClosed)
            await host.Scores.EndGameScore(GetScorePositions(), RoomEndMethod.PlayerDisconnected, info.PlayerId, ct);
        else if (info.Reason == QuitReason.FatalMessage)
            await host.Scores.EndGameScore(GetScorePositions(), RoomEndMethod.RoomError, GameData.NoPlayer, ct);
        host.QuitHandler.QuitGame(info);
    }

    private void LimitMoveTime(uint player)
    {
        var seconds = Data.PlayerMoveDuration[player];
        var next = host.MoveTimeLimiter.CalculateMoveTimeLimit(player, Data.PlayerTimeLimits[player], seconds);
        Data = Data with { PlayerTimeLimits = Data.PlayerTimeLimits.With(player, next) };
        Info($"[TIME LIMIT] PlayerId {player} took {seconds}s and gets {next}s for the next move");
    }

    /// <summary>Waits for a frame first: a seat that always gives a wrong answer at once would hold the frame for ever.</summary>
    private async Task AskAgain(uint player)
    {
        var asked = question;
        await Clock.NextFrame();
        if (question == asked)
            Seats.PushGame(Data, player);
    }

    /// <summary>Logs a step. A state takes a while to print, so the text is made only if the log keeps it.</summary>
    private void Info(FormattableString step)
    {
        if (host.Logger.IsRead)
            host.Logger.Info(FormattableString.Invariant(step));
    }
}
