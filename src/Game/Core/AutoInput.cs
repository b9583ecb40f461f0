namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// The automatic move: a computer player chooses at once, but its move counts only when the player's time is up.
/// A move that takes longer than that counts as soon as it is found.
/// </summary>
public sealed class AutoInput<TData>(IMoveTimer moveTimer, IAsyncInput<TData> input) : IAsyncInput<TData>
    where TData : GameData
{
    /// <summary>Never raised, because only moves are automatic.</summary>
    public event Action<string>? OnAction
    {
        add { }
        remove { }
    }

    public async Task<TData> Ask(TData data, uint player, CancellationToken ct)
    {
        var move = input.Ask(data, player, ct);
        await Task.WhenAll(move, moveTimer.WaitForTimer(data.GetTimeLimit(player), ct));
        return await move;
    }
}
