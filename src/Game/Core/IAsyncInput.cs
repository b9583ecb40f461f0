namespace Tavorin.Zorvik.Game.Core;

/// <summary>Chooses a player's moves: the person at the table, a computer player, or the automatic move when the time is up.</summary>
public interface IAsyncInput<TData>
{
    /// <summary>An action that is no move, such as "I have seen the score".</summary>
    event Action<string>? OnAction;

    /// <summary>Yields the state as it is after the player's move. An input may never answer.</summary>
    Task<TData> Ask(TData data, uint player, CancellationToken ct);
}
