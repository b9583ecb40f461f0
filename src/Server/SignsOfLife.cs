using System.Net;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Tells the backend again and again that this game server is running, so that it gets rooms. After a new start it has another id,
/// because its earlier rooms are gone.
/// </summary>
internal sealed class SignsOfLife(MatchNetworkManager network, ApiClient backend, GameServerSettings settings) : Component
{
    /// <summary>Apps renew their tokens for voice chat after half of the time. By a clock that is further ahead, that is too late.</summary>
    private const int MostSecondsAhead = VoiceToken.Seconds / 2;

    private readonly ServerAccount account = new(backend);
    private Guid id = Guid.NewGuid();
    private bool hasStopped;
    private string? address = settings.Address;
    private string? failure;
    private bool isAhead;

    /// <summary>Why the backend sends no players here, if that is so.</summary>
    public string? Problem => failure is null ? null : "This game server can't report to the backend.";

    private string Place => new Uri(backend.Configuration.BasePath).Authority;

    protected override void Started()
    {
        network.OnServerStopped += () => hasStopped = true;
        GameLoop.Current.SayingGoodbye += Leave;
        Repeat(Lifetime).Forget();
    }

    protected override void Destroyed() => GameLoop.Current.SayingGoodbye -= Leave;

    private async Task Repeat(CancellationToken ct)
    {
        // The reports of the last start are sent first. While the backend is away, that takes long.
        if (!network.ReportsSent.IsCompleted)
            failure = "The last reports are not sent yet.";
        await network.ReportsSent;
        while (true)
        {
            if (network.GetMode() == INetworkManagerMode.ServerOnly)
            {
                if (hasStopped)
                    (id, hasStopped) = (Guid.NewGuid(), false);
                await Tell(isClosing: false);
            }
            await Clock.Delay(GameServerDTO.SecondsBetweenSigns, ct);
        }
    }

    private async Task Leave()
    {
        await network.ReportsSent;
        await Tell(isClosing: true);
    }

    private async Task Tell(bool isClosing)
    {
        try
        {
            address ??= await FindAddress();
            var answer = await account.Try(GameserverApi.PutGameServer.With(
                new() { Id = id, Address = address, VoicePort = settings.VoicePort, IsClosing = isClosing }));
            if (failure is not null)
                Log.Info($"This game server now reports to the backend at {Place}.");
            failure = null;
            if (answer.Headers.SentAt() is { } backendTime)
                CompareClocks(backendTime);
        }
        catch (Exception error)
        {
            if (failure != error.Message)
            {
                var reason = error is ApiException { Error: "WRONG_CREDENTIALS" } ? "ZORVIK_GAMESERVER is not the same there." : error.Message;
                Log.Error($"This game server can't report to the backend at {Place}, which sends no players until then: {reason}");
            }
            failure = error.Message;
        }
    }

    private void CompareClocks(DateTimeOffset backendTime)
    {
        var (ahead, wasAhead) = (Clock.UtcNow - backendTime, isAhead);
        isAhead = ahead.TotalSeconds > MostSecondsAhead;
        if (isAhead && !wasAhead)
            Log.Error($"This machine's clock is {ahead.TotalMinutes:0} minutes ahead of the backend's, so voice chat fails here. Set both right.");
    }

    /// <summary>The address of this machine in the backend's network. On the backend's own machine, it is only a port.</summary>
    private async Task<string> FindAddress()
    {
        var server = new Uri(backend.Configuration.BasePath);
        using var way = await AnyAddress.Connect(new DnsEndPoint(server.Host, server.Port), Lifetime);
        var own = ((IPEndPoint)way.LocalEndPoint!).Address;
        if (own.IsIPv4MappedToIPv6)
            own = own.MapToIPv4();
        return IPAddress.IsLoopback(own) ? $":{settings.Port}" : $"{new IPEndPoint(own, settings.Port)}";
    }
}
