using Microsoft.Extensions.Hosting;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Server;

/// <summary>Plays the games of all rooms, and lets friends talk there, on a thread of its own.</summary>
/// <param name="port">Where the devices come in.</param>
/// <param name="voicePort">Where they come in to talk.</param>
/// <param name="backend">Knows the rooms and hears of their games. Without it anybody may join anything, and nobody hears of it.</param>
public sealed class GameServer(ushort port, ushort voicePort, ApiClient? backend) : IHostedService, IDisposable
{
    private readonly TaskCompletionSource<GameLoop> started = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private Thread? thread;

    public Task StartAsync(CancellationToken cancellationToken)
    {
        thread = new Thread(Run) { Name = "games" };
        thread.Start();
        return started.Task;
    }

    public Task StopAsync(CancellationToken cancellationToken) => Task.Run(Dispose, cancellationToken);

    /// <summary>Says goodbye to all devices.</summary>
    public void Dispose()
    {
        if (thread is null)
            return;
        started.Task.Result.Quit();
        thread.Join();
    }

    /// <summary>Puts a game server into the scene.</summary>
    public static MatchNetworkManager AddTo(SceneObject place, ushort port, ApiClient? backend)
    {
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port }), backend));
        if (backend is not null)
        {
            var account = new ServerAccount(backend);
            network.SeatPassword = backend.Configuration.Password;
            network.FindRecord = async id => Read((await account.Call(RoomApi.GetRoom.With(id)))!);
        }
        place.Add(new BootstrapGameServer(network));
        return network;
    }

    private void Run()
    {
        using var loop = new GameLoop();
        started.SetResult(loop);
        AddTo(new SceneObject("game server", loop.Scene.Root), port, backend);
        if (backend?.Configuration.Password is { } password)
            new SceneObject("voices", loop.Scene.Root).Add(new VoiceRelay(voicePort, password, new UdpNetwork()));
        loop.Run();
    }

    private static RoomRecord Read(RoomDTO room) => new(
        room.MatchMatchId,
        GameModeExtensions.GetGameMode(room.Game!.GameCode!),
        room.Type == RoomTypeEnumDTO.Private,
        $"{room.UserId}",
        room.Players!.Joined!.ToDictionary(player => $"{player.UserId}", player => player.TeamId ?? ""),
        [.. room.Players.Bots!.Select(bot => new BotClientData($"{bot.FakeUserId}", bot.TeamId ?? ""))]);
}
