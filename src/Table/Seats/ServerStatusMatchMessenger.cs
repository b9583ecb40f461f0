/*
 * Passes the events of an IDeviceNetwork on as events of its own. The constructor subscribes to
 * the network, and the Tell methods raise the matching events here; TellIssue also sorts one
 * network event into two. Only the disconnections come through a handler that is given the match
 * id, while the others are passed on just as the network raises them. Until Dispose is called, the
 * network's events keep a reference to this object.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Reports the connection problems of the players in one match.</summary>
public sealed class ServerStatusMatchMessenger : ISeatStatus, IDisposable
{
    private readonly IDeviceNetwork network;
    private readonly SpecificDisconnectHandler disconnects;

    public ServerStatusMatchMessenger(IDeviceNetwork network, Guid matchId)
    {
        this.network = network;
        disconnects = new SpecificDisconnectHandler(network, matchId);
        disconnects.OnDisconnected += info => OnAnyDisconnected?.Invoke(info);
        // Named methods instead of lambdas, because Dispose can only remove a delegate equal to
        // the one added. A new subscription here needs its counterpart there.
        network.OnAnyClientAfk += TellAfk;
        network.OnClientConnectionIssue += TellIssue;
        network.OnServerSilent += TellSilence;
        network.OnGameStartTimedOut += TellStart;
        network.OnGameRestartTimedOut += TellRestart;
        network.OnNetworkError += TellError;
    }

    public event Action<bool, uint, int>? OnAnyAfk;

    public event Action<bool, uint>? OnAnyBadLatency, OnAnyBadConnection;

    public event Action<bool>? OnServerSilent;

    public event Action<QuitInfo>? OnAnyDisconnected;

    public event Action? OnGameStartTimedOut, OnGameRestartTimedOut;

    public event Action<NetworkErrorData>? OnNetworkError;

    public void Dispose()
    {
        disconnects.Dispose();
        network.OnAnyClientAfk -= TellAfk;
        network.OnClientConnectionIssue -= TellIssue;
        network.OnServerSilent -= TellSilence;
        network.OnGameStartTimedOut -= TellStart;
        network.OnGameRestartTimedOut -= TellRestart;
        network.OnNetworkError -= TellError;
    }

    private void TellAfk(bool isAfk, uint player, int count) => OnAnyAfk?.Invoke(isAfk, player, count);

    private void TellIssue(uint player, ConnectionIssueType issue)
    {
        // True when a problem begins. LatencyVariation raises OnAnyBadLatency with true and
        // LatencyVariationFixed raises it with false; HighLatency raises OnAnyBadConnection with
        // true, and any other value raises that with false.
        var isBad = issue is ConnectionIssueType.LatencyVariation or ConnectionIssueType.HighLatency;
        if (issue is ConnectionIssueType.LatencyVariation or ConnectionIssueType.LatencyVariationFixed)
            OnAnyBadLatency?.Invoke(isBad, player);
        else
            OnAnyBadConnection?.Invoke(isBad, player);
    }

    private void TellSilence(bool isSilent) => OnServerSilent?.Invoke(isSilent);

    private void TellStart() => OnGameStartTimedOut?.Invoke();

    private void TellRestart() => OnGameRestartTimedOut?.Invoke();

    private void TellError(NetworkErrorData error) => OnNetworkError?.Invoke(error);
}
