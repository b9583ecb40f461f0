using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// A seat played in this process. It is made of parts, each of which listens (<see cref="IGameListener{TData}"/>),
/// moves (<see cref="IAsyncInput{TData}"/>), may leave (<see cref="IQuit"/>), or does several of these.
/// When it is the player's turn all inputs are asked, and the first to answer has made the move.
/// </summary>
public sealed class GameClient<TData> : IGameClient<TData>
    where TData : GameData
{
    private readonly Func<TData, uint, bool> mustAct;
    private readonly Action? onCleanup;
    private readonly CancellationToken ct;
    private readonly TurnClock turn;
    private readonly List<IGameListener<TData>> listeners;
    private readonly List<IAsyncInput<TData>> inputs;
    private readonly List<IQuit> quitters;

    /// <summary>Ends the question that the inputs are being asked.</summary>
    private CancellationTokenSource? question;

    public GameClient(
        uint playerId,
        Func<TData, uint, bool> mustAct,
        IReadOnlyCollection<object> parts,
        CancellationToken ct,
        Action? onCleanup = null,
        TurnClock? turn = null)
    {
        (PlayerId, this.mustAct, this.ct, this.onCleanup) = (playerId, mustAct, ct, onCleanup);
        this.turn = turn ?? new TurnClock();
        listeners = [.. parts.OfType<IGameListener<TData>>()];
        inputs = [.. parts.OfType<IAsyncInput<TData>>()];
        quitters = [.. parts.OfType<IQuit>().DefaultIfEmpty(new NeverQuit())];
        foreach (var input in inputs)
            input.OnAction += action => Server?.Action(PlayerId, action);
    }

    public uint PlayerId { get; }

    public IServer<TData>? Server { private get; set; }

    public void PushGame(TData data) => Handle(data).Forget();

    public void PushAction(string action) => Tell(listener => listener.PushAction(action));

    public Task<QuitInfo> SelectQuit(CancellationToken ct) => quitters.FirstToQuit(ct);

    public void Cleanup() => onCleanup?.Invoke();

    /// <summary>If a listener fails, the others still hear the news, and the player can still move.</summary>
    private void Tell(Action<IGameListener<TData>> tell)
    {
        foreach (var listener in listeners)
        {
            try
            {
                tell(listener);
            }
            catch (Exception error)
            {
                Log.Exception(error, "Seat client failed");
            }
        }
    }

    private async Task Handle(TData data)
    {
        // A new state settles the last question. A late answer to that would count as one to the next question.
        question?.Cancel();
        using var asked = CancellationTokenSource.CreateLinkedTokenSource(ct);
        question = asked;
        try
        {
            Tell(listener => listener.PushGame(data));
            if (!mustAct(data, PlayerId))
            {
                turn.Stop();
                return;
            }
            turn.Start();
            var answer = await AsyncFlow.Together<TData>()
                .Add(inputs.Select(input => new Select<TData>(token => input.Ask(data, PlayerId, token))))
                .AwaitAny(asked.Token);
            asked.Token.ThrowIfCancellationRequested();
            Server?.Sync(PlayerId, answer with { PlayerMoveDuration = answer.PlayerMoveDuration.With(PlayerId, (float)turn.Seconds) });
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            Log.Exception(error, "Seat client failed");
        }
        finally
        {
            if (question == asked)
                question = null;
        }
    }
}
