namespace Tavorin.Zorvik.Game.Core;

/// <summary>Is told everything that happens in a game. No call waits for an answer.</summary>
public interface IGameListener<in TData>
{
    /// <summary>Receives the whole state after every step.</summary>
    void PushGame(TData data);

    /// <summary>Receives an event of the game, one of <see cref="GameActions"/>.</summary>
    void PushAction(string action);
}

/// <summary>Chooses moves: a person at the table, a computer player, or whoever moves when the time is up.</summary>
public interface IAsyncInput<TData>
{
    /// <summary>An action that is no move, such as "I have seen the score".</summary>
    event Action<string>? OnAction;

    /// <summary>Yields the state as it is after the player's move. An input may never answer.</summary>
    Task<TData> Ask(TData data, uint player, CancellationToken ct);
}

/// <summary>Somebody whose leaving ends the game.</summary>
public interface IQuit
{
    Task<QuitInfo> SelectQuit(CancellationToken ct);
}

/// <summary>Where the seats send their moves and actions.</summary>
public interface IServer<in TData>
{
    void Sync(uint sender, TData answer);

    void Action(uint sender, string action);
}

/// <summary>One seat, as the flow sees it: a player in this process, or somebody far away.</summary>
public interface IGameClient<TData> : IGameListener<TData>, IQuit
{
    uint PlayerId { get; }

    IServer<TData> Server { set; }

    /// <summary>Releases what the seat holds.</summary>
    void Cleanup();
}

/// <summary>The course of one game.</summary>
public interface IGameFlow
{
    /// <summary>Raised once, when the game is over for whatever reason.</summary>
    event Action? OnQuit;

    Task Execute(CancellationToken ct);

    /// <summary>Ends a game that is not played any more, or never was, so that it releases what it holds.</summary>
    void InvokeQuit();
}

/// <summary>The events that a flow pushes. A seat that has seen the end of a round answers with the same text.</summary>
public static class GameActions
{
    public const string StartGame = "Start";
    public const string EndRound = "RoundEnded";
    public const string EndGame = "GameEnded";
}

public enum QuitReason : byte
{
    /// <summary>Not known, as when a connection was lost.</summary>
    Undefined,
    PressedQuit,
    FatalMessage,
    GameEnded,
    AppClosed,
}

/// <summary>Who ended a game, and why.</summary>
public sealed record QuitInfo(uint PlayerId, QuitReason Reason)
{
    /// <summary>The game came to its end by itself.</summary>
    public static readonly QuitInfo Finished = new(GameData.NoPlayer, QuitReason.GameEnded);
}
