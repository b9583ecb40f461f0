namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>
/// Moves on the game server for a player whose time is up, and confirms the score. The player's device normally does both, so
/// this waits a little longer.
/// </summary>
/// <param name="turn">How long the player's turn has lasted.</param>
/// <param name="timer">Waits until the time is up.</param>
/// <param name="input">Chooses the move.</param>
/// <param name="scoreSeconds">How long a player may look at the end of a round and its score.</param>
/// <param name="ct">Ends the game.</param>
public sealed class LatePlayer<TData>(TurnClock turn, IMoveTimer timer, IAsyncInput<TData> input, float scoreSeconds, CancellationToken ct)
    : IGameListener<TData>, IAsyncInput<TData>
    where TData : GameData
{
    /// <summary>Seconds in which a move that was made in time can still arrive.</summary>
    private const float Grace = 5;

    /// <summary>Counts the states. To keep the latest would hold the memory of all its cards.</summary>
    private int states;

    public event Action<string>? OnAction;

    public void PushGame(TData data) => states++;

    public void PushAction(string action)
    {
        if (action == GameActions.EndRound)
            GoOn().Forget();
    }

    public async Task<TData> Ask(TData data, uint player, CancellationToken ct)
    {
        await timer.WaitForTimer(data.GetTimeLimit(player) + Grace - (float)turn.Seconds, ct);
        return await input.Ask(data, player, ct);
    }

    private async Task GoOn()
    {
        var shown = states;
        await timer.WaitForTimer(scoreSeconds + Grace, ct);
        // Once the game has gone on, the player may be looking at the next score.
        if (states == shown)
            OnAction?.Invoke(GameActions.EndRound);
    }
}
