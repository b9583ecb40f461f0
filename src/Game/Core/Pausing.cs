namespace Tavorin.Zorvik.Game.Core;

/// <summary>Stops while the game is paused.</summary>
public interface IPausable
{
    void OnPaused(bool isPaused);
}

/// <summary>Pauses a game for its player, or lets it go on.</summary>
public interface IPauseHandler
{
    void Pause(bool isPaused);
}

/// <summary>Pausing is not offered.</summary>
public sealed class NeverPause : IPauseHandler
{
    public void Pause(bool isPaused)
    {
    }
}

/// <summary>Pauses a game that runs on this device alone.</summary>
public sealed class OfflinePauser(IReadOnlyList<IPausable> pausables) : IPauseHandler
{
    public void Pause(bool isPaused)
    {
        foreach (var pausable in pausables)
            pausable.OnPaused(isPaused);
    }
}

/// <summary>
/// Pauses an online game: the request goes to the game server, and each device stops when the server says so.
/// </summary>
public sealed class MatchPauser : IPauseHandler, IDisposable
{
    private readonly INetworkManager network;
    private readonly Guid matchId;

    public MatchPauser(INetworkManager network, Guid matchId, IReadOnlyList<IPausable> pausables)
    {
        (this.network, this.matchId) = (network, matchId);
        var device = new OfflinePauser(pausables);
        network.AddGamePausedListener(matchId, (_, isPaused) => device.Pause(isPaused));
    }

    public void Pause(bool isPaused) => network.PauseGame(isPaused);

    public void Dispose() => network.RemoveGamePausedListener(matchId);
}

/// <summary>Stops at once when the game is paused, but goes on only after the countdown that the players see.</summary>
public sealed class AfterCount(IReadOnlyList<IPausable> pausables) : IPausable
{
    /// <summary>How long that countdown takes.</summary>
    public const float CountSeconds = 5;

    private readonly OfflinePauser pauser = new(pausables);
    private ScheduledCall? count;

    public void OnPaused(bool isPaused)
    {
        count?.Dispose();
        if (isPaused)
            pauser.Pause(true);
        else
            count = GameLoop.Current.After(CountSeconds, () => pauser.Pause(false));
    }
}
