using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// What a game needs of the place where it runs. The defaults fit a game that runs by itself, on the wall clock;
/// a device, the game server and a trial replace some of them.
/// </summary>
public sealed record GameHost
{
    public IDelay Delay { get; init; } = new EngineDelay();

    /// <summary>Decides all chance of a game. The same seed gives the same game.</summary>
    public Random Random { get; init; } = Random.Shared;

    /// <summary>Whether Euchre and Gin Rummy deal hands that are there to try something out.</summary>
    public bool DealsTestCards { get; init; }

    /// <summary>The chance of each seat's computer player. With a seed for each seat, it plays the same offline and online.</summary>
    public Func<int, Random>? SeatRandom { private get; init; }

    public IReadyMessengerServer ReadyMessenger { get; init; } = new LocalReadyMessengerServer();

    public IScoreSender Scores { get; init; } = new EmptyScoreSender();

    public IRankingSender Rankings { get; init; } = new EmptyRankingSender();

    public IGameQuitHandler QuitHandler { get; init; } = new EmptyQuitHandler();

    public IDisconnectHandler Disconnects { get; init; } = new NoConnections();

    public IMoveTimeLimiter MoveTimeLimiter { get; init; } = new InvariableMoveTimeLimiter();

    public IZorvikLogger Logger { get; init; } = new EmptyLogger();

    public Random RandomOf(int seat) => SeatRandom?.Invoke(seat) ?? Random;
}

/// <summary>Holds a game back until every device has built its table.</summary>
public interface IReadyMessengerServer
{
    Task WaitForAllClientsReady(CancellationToken ct);
}

/// <summary>Seats in the same process are ready as soon as they exist.</summary>
public sealed class LocalReadyMessengerServer : IReadyMessengerServer
{
    public Task WaitForAllClientsReady(CancellationToken ct) => Task.CompletedTask;
}

/// <summary>Leaves a game that has ended. It is told once why.</summary>
public interface IGameQuitHandler
{
    void QuitGame(QuitInfo info);
}

public sealed class EmptyQuitHandler : IGameQuitHandler
{
    public void QuitGame(QuitInfo info)
    {
    }
}

/// <summary>Knows who is still connected to a game.</summary>
public interface IDisconnectHandler
{
    /// <summary>Waits until no person is connected any more.</summary>
    Task WaitForAllDisconnected(CancellationToken ct);

    void Cleanup();
}

/// <summary>A game between computer players: it has no connections to wait for.</summary>
public sealed class NoConnections : IDisconnectHandler
{
    public Task WaitForAllDisconnected(CancellationToken ct) => Task.CompletedTask;

    public void Cleanup()
    {
    }
}

/// <summary>An offline game: it is over when this device has left it.</summary>
public sealed class LocalDisconnectHandler : IDisconnectHandler
{
    private readonly INetworkManager network;
    private readonly Signal disconnected = new();

    public LocalDisconnectHandler(INetworkManager network)
    {
        this.network = network;
        network.OnDisconnected += disconnected.Set;
    }

    public Task WaitForAllDisconnected(CancellationToken ct) => disconnected.Wait(ct);

    public void Cleanup() => network.OnDisconnected -= disconnected.Set;
}
