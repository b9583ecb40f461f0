using System.Net;
using System.Net.Sockets;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Tells the backend again and again that this game server is there, so that it gets rooms. Each start makes another server of it:
/// the rooms that it had are gone.
/// </summary>
internal sealed class SignsOfLife(MatchNetworkManager network, ApiClient backend, GameServerSettings settings) : Component
{
    private readonly ServerAccount account = new(backend);
    private Guid id = Guid.NewGuid();
    private bool hasStopped;
    private string? address = settings.Address;
    private string? failure;

    /// <summary>Why nobody is sent here to play, if that is so.</summary>
    public string? Problem => failure is null ? null : "The backend can't be told that games are played here.";

    protected override void Started()
    {
        network.OnServerStopped += () => hasStopped = true;
        GameLoop.Current.SayingGoodbye += Leave;
        Repeat(Lifetime).Forget();
    }

    protected override void Destroyed() => GameLoop.Current.SayingGoodbye -= Leave;

    private async Task Repeat(CancellationToken ct)
    {
        // What the last start has left to report was before this one.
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
            await account.Try(GameserverApi.PutGameServer.With(
                new() { Id = id, Address = address, VoicePort = settings.VoicePort, IsClosing = isClosing }));
            failure = null;
        }
        catch (Exception error)
        {
            if (failure != error.Message)
                Log.Error($"The backend can't be told that games are played here. It sends nobody until it is: {error.Message}");
            failure = error.Message;
        }
    }

    /// <summary>This machine as the backend's network knows it. A port alone is one of the backend's own machine.</summary>
    private async Task<string> FindAddress()
    {
        var server = new Uri(backend.Configuration.BasePath);
        using var way = new Socket(SocketType.Dgram, ProtocolType.Udp);
        await way.ConnectAsync(server.Host, server.Port);
        var own = ((IPEndPoint)way.LocalEndPoint!).Address;
        if (own.IsIPv4MappedToIPv6)
            own = own.MapToIPv4();
        return IPAddress.IsLoopback(own) ? $":{settings.Port}" : $"{new IPEndPoint(own, settings.Port)}";
    }
}
