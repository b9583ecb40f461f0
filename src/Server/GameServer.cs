using System.Globalization;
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

/// <param name="Port">The UDP port for games.</param>
/// <param name="VoicePort">The UDP port for voice chat.</param>
/// <param name="Folder">Keeps the reports that the backend has not received yet.</param>
public sealed record GameServerSettings(ushort Port, ushort VoicePort, string Folder)
{
    /// <summary>
    /// The address for apps: host and port, or ":7777" for a port of the backend's own machine. If it is null, the server finds it out.
    /// </summary>
    public string? Address { get; init; }
}

/// <summary>Runs the games and the voice chat of all rooms, on a thread of its own.</summary>
/// <param name="settings">The ports and the folder.</param>
/// <param name="backend">Knows the rooms, and receives reports of their games. Without it, any user may join any match.</param>
public sealed class GameServer(GameServerSettings settings, ApiClient? backend) : BackgroundService
{
    /// <summary>How long the end of the server waits until the backend has received the last reports.</summary>
    private const double LongestGoodbye = 3;

    private volatile Func<string?>[] problems = [];

    /// <summary>Why games or voice chat don't work at the moment, if that is so. This is public.</summary>
    public IEnumerable<string> Problems => problems.Select(problem => problem()).OfType<string>();

    /// <summary>Disconnects all devices, and waits for the end of the thread.</summary>
    public override void Dispose()
    {
        base.Dispose();
        Task.WhenAny(ExecuteTask ?? Task.CompletedTask).Wait();
    }

    /// <summary>Puts a game server into the scene.</summary>
    /// <param name="place">The object that the server lives in.</param>
    /// <param name="settings">The ports and the folder.</param>
    /// <param name="backend">Knows the rooms, and receives reports of their games.</param>
    /// <param name="way">The network to the devices; by default the real one.</param>
    public static MatchNetworkManager AddTo(
        SceneObject place, GameServerSettings settings, ApiClient? backend, IDatagramNetwork? way = null)
    {
        var reports = Path.Combine(settings.Folder, $"reports-{settings.Port}.txt");
        var transport = place.Add(new ZorvikKcpPeerTransport { Port = settings.Port, Network = way ?? new UdpNetwork() });
        var network = place.Add(new MatchNetworkManager(transport, backend, reports));
        place.Add(new BootstrapGameServer(network));
        if (backend is not null)
        {
            var account = new ServerAccount(backend);
            network.SeatPassword = backend.Configuration.Password;
            network.FindRecord = async id => Read((await account.Call(RoomApi.GetRoom.With(id)))!);
            network.TellMissing = (id, users) => account.Call(
                GameserverApi.EventPlayersMissing.With(
                    id, new() { UserIds = [.. users.Select(user => long.Parse(user, CultureInfo.InvariantCulture))] }));
            place.Add(new SignsOfLife(network, backend, settings));
        }
        return network;
    }

    protected override Task ExecuteAsync(CancellationToken stoppingToken) =>
        Task.Factory.StartNew(() => Run(stoppingToken), CancellationToken.None, TaskCreationOptions.LongRunning, TaskScheduler.Default);

    private void Run(CancellationToken stoppingToken)
    {
        using var loop = new GameLoop { GoodbyeSeconds = LongestGoodbye };
        using var end = stoppingToken.Register(loop.Quit);
        var place = new SceneObject("game server", loop.Scene.Root);
        AddTo(place, settings, backend);
        var (games, signs) = (place.Get<BootstrapGameServer>(), place.Get<SignsOfLife>());
        var voices = backend?.Configuration.Password is { } password
            ? new SceneObject("voices", loop.Scene.Root).Add(new VoiceRelay(settings.VoicePort, password, new UdpNetwork()))
            : null;
        problems = [() => games?.Problem, () => signs?.Problem, () => voices?.Problem];
        loop.Run();
    }

    private static RoomRecord Read(RoomDTO room) => new(
        room.MatchMatchId,
        GameModeExtensions.GetGameMode(room.Game!.GameCode!),
        room.Type == RoomTypeEnumDTO.Private,
        $"{room.UserId}",
        room.Players!.Joined!.ToDictionary(player => $"{player.UserId}", player => player.TeamId ?? ""),
        [.. room.Players.Bots!.Select(bot => new BotClientData($"{bot.FakeUserId}", bot.TeamId ?? ""))])
    {
        IsComplete = room.Players.Joined!.Count + room.Players.Bots!.Count == room.NumberOfPlayers
            && room.Players.Joined.TrueForAll(player => player.IsReadyToPlay),
        HaveLeft = [.. room.Players.Joined.Where(player => player.HasLeft).Select(player => $"{player.UserId}")],
    };
}
