using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>
/// Reports each player who leaves a match, once. A player who presses "quit" sends a reason. If only the connection ends, this waits
/// some seconds, because the reason may still arrive.
/// </summary>
public sealed class SpecificDisconnectHandler : IDisposable
{
    private const double GenericDisconnectWaitTime = 5;

    private readonly IOnlineNetwork network;
    private readonly Guid matchId;
    private readonly QuitSerializer serializer = new();
    private readonly CancellationTokenSource end = new();

    /// <summary>The players who have left. While a reason is waited for, it is null.</summary>
    private readonly Dictionary<uint, QuitInfo?> left = [];

    public SpecificDisconnectHandler(IOnlineNetwork network, Guid matchId)
    {
        (this.network, this.matchId) = (network, matchId);
        network.OnAnyClientDisconnectedWithInfo += HandleWithInfo;
        network.OnAnyClientDisconnected += HandleBare;
    }

    public event Action<QuitInfo>? OnDisconnected;

    public void Dispose()
    {
        network.OnAnyClientDisconnectedWithInfo -= HandleWithInfo;
        network.OnAnyClientDisconnected -= HandleBare;
        end.Cancel();
    }

    private void HandleWithInfo(uint player, Guid match, byte[]? message)
    {
        if (match != matchId)
            return;
        var info = Read(player, message);
        if (!left.TryGetValue(player, out var known))
        {
            left.Add(player, info ??= new QuitInfo(player, QuitReason.Undefined));
            OnDisconnected?.Invoke(info);
        }
        else if (known is null)
            left[player] = info;
    }

    private void HandleBare(uint player, Guid match)
    {
        if (match == matchId && left.TryAdd(player, null))
            WaitForInfo(player).Forget();
    }

    private async Task WaitForInfo(uint player)
    {
        await Clock.Delay(GenericDisconnectWaitTime, end.Token);
        OnDisconnected?.Invoke(left[player] ??= new QuitInfo(player, QuitReason.Undefined));
    }

    /// <summary>Reads why the sender leaves. A message about another player is ignored.</summary>
    private QuitInfo? Read(uint player, byte[]? message)
    {
        try
        {
            return serializer.IsValid(message) && serializer.Deserialize(message!) is var info && info.PlayerId == player ? info : null;
        }
        catch (Exception error) when (error is InvalidDataException or EndOfStreamException)
        {
            return null;
        }
    }
}

/// <summary>
/// Ends a match on the game server when the first player leaves it. A device can only say that its player left: the server knows by
/// itself whether the game is over or has broken.
/// </summary>
public sealed class ServerClientsQuit : IQuit
{
    private readonly Signal playerLeft = new();
    private QuitInfo? first;

    public ServerClientsQuit(SpecificDisconnectHandler disconnects) => disconnects.OnDisconnected += info =>
    {
        first ??= info.Reason is QuitReason.PressedQuit or QuitReason.AppClosed ? info : info with { Reason = QuitReason.Undefined };
        playerLeft.Set();
    };

    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await playerLeft.Wait(ct);
        return first!;
    }
}

/// <summary>A match on the game server is over when the last person has left it.</summary>
public sealed class GenericDisconnectHandler : IDisconnectHandler
{
    private readonly IOnlineNetwork network;
    private readonly Guid matchId;
    private readonly RollCall people;

    public GenericDisconnectHandler(IOnlineNetwork network, Guid matchId, IEnumerable<uint> people)
    {
        (this.network, this.matchId, this.people) = (network, matchId, new RollCall(people));
        network.OnAnyClientDisconnected += Handle;
    }

    public Task WaitForAllDisconnected(CancellationToken ct) => people.All(ct);

    public void Cleanup() => network.OnAnyClientDisconnected -= Handle;

    private void Handle(uint player, Guid match)
    {
        if (match == matchId)
            people.Answered(player);
    }
}
