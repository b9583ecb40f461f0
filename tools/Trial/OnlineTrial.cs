using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Text.Json;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Trial;

/// <summary>A game server for a trial. The players are in other processes, each behind a socket of its own.</summary>
internal sealed class OnlineTrial : IDisposable
{
    private readonly GameLoop loop = new();
    private readonly ushort port = FreePort();
    private readonly string game;
    private readonly List<Process> players = [];

    /// <param name="game">The game's name on the command line.</param>
    /// <param name="create">Makes the game of a room.</param>
    public OnlineTrial(string game, Func<MatchNetworkManager, GameSetup, CancellationToken, Task<IGameFlow>> create)
    {
        this.game = game;
        FeatureFlags.SetEnabledFlags([]);
        var place = new SceneObject("server", loop.Scene.Root);
        Network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port })));
        new ServerGameController(Network, (setup, ct) => create(Network, setup, ct)).ShowView();
    }

    public MatchNetworkManager Network { get; }

    /// <summary>Plays some games from the first deal to the last trick, in the order of their seeds.</summary>
    public static IReadOnlyList<(TrialResult? Result, string Text)> PlayGames(string game, TrialOptions options)
    {
        var results = new (TrialResult? Result, string Text)?[options.Games];
        using var trial = new OnlineTrial(game, (network, setup, ct) =>
        {
            var number = NumberOf(setup.Match.MatchId);
            return Games.Of(setup.Match.GameMode).Accept(new OnlineGame(
                network, setup, ct, options with { Seed = options.Seed + number }, (result, text) => results[number] = (result, text)));
        });
        trial.Invite(options);
        // A game also ends if its players fail.
        trial.RunWhile(() => results.Any(result => result is null) || trial.players.Exists(process => !process.HasExited));
        return [.. results.Select(result => result!.Value)];
    }

    /// <summary>
    /// Fills a server with rooms of four players who think as long as people, and tells what half a minute of play costs the server.
    /// </summary>
    public static string MeasureRooms(int count)
    {
        const int Processes = 4, WarmUp = 25, Seconds = 30, Rest = 16;
        var complete = 0;
        using var trial = new OnlineTrial("spades", (network, setup, ct) =>
        {
            complete++;
            return Games.Of(setup.Match.GameMode).Accept(new ServerGame(network, setup, ct));
        });
        var (lastFrame, slowest, end) = (Clock.WallTime, TimeSpan.Zero, default(TimeSpan?));
        var (process, used) = (Process.GetCurrentProcess(), TimeSpan.Zero);
        foreach (var part in Enumerable.Range(0, count).Chunk((count + Processes - 1) / Processes))
            trial.Invite(new TrialOptions(Games: part.Length) { First = part[0], Thinks = true });

        trial.RunWhile(
            () =>
            {
                // What goes on between two frames counts, too, if it delays the next.
                var frame = Clock.WallTime - lastFrame - TimeSpan.FromMilliseconds(Rest);
                lastFrame = Clock.WallTime;
                // Only in this trial do all rooms begin and deal at once, so that isn't measured.
                if (complete == count)
                    end ??= Clock.WallTime + TimeSpan.FromSeconds(WarmUp + Seconds);
                if (end is null || Clock.WallTime < end - TimeSpan.FromSeconds(Seconds))
                {
                    used = process.TotalProcessorTime;
                    process.Refresh();
                    return true;
                }
                if (Clock.WallTime >= end)
                    return false;
                slowest = frame > slowest ? frame : slowest;
                return true;
            },
            Rest);
        process.Refresh();
        return JsonSerializer.Serialize(new
        {
            rooms = count,
            processorPercent = Math.Round((process.TotalProcessorTime - used).TotalSeconds / Seconds * 100, 1),
            memoryMb = process.WorkingSet64 >> 20,
            slowestFrameMs = Math.Round(slowest.TotalMilliseconds, 1),
        });
    }

    /// <summary>Starts a process that plays the seats of some games.</summary>
    public void Invite(TrialOptions options) =>
        players.Add(Process.Start(Environment.ProcessPath!, [.. Assembly, game, .. options.ToWords(), "--port", $"{port}"]));

    /// <summary>Runs frames, by default as fast as messages come.</summary>
    /// <param name="isNeeded">The loop ends when this is false.</param>
    /// <param name="rest">The milliseconds between two frames.</param>
    public void RunWhile(Func<bool> isNeeded, int rest = 1)
    {
        loop.FrameEnded += () =>
        {
            if (!isNeeded() || players.Exists(HasGivenUp))
                loop.Quit();
        };
        loop.Rest = rest;
        loop.Run();
        if (players.Exists(HasGivenUp))
            throw new InvalidOperationException("A process with players has failed. Without --online, the trial tells the seed of the game.");
    }

    public void Dispose()
    {
        foreach (var process in players)
        {
            process.Kill();
            process.Dispose();
        }
        loop.Dispose();
    }

    /// <summary>The number of the game that a match plays. Players and server find the same seed by it, since no message carries one.</summary>
    public static int NumberOf(Guid matchId) => int.Parse($"{matchId:N}"[^8..], NumberStyles.HexNumber, CultureInfo.InvariantCulture);

    public static Guid MatchOf(int number) => Guid.Parse($"00000000-0000-0000-0000-0000{number:x8}");

    private static bool HasGivenUp(Process process) => process is { HasExited: true, ExitCode: not 0 };

    /// <summary>The trial's own library, if it was started by "dotnet Trial.dll": a new process has to name it again.</summary>
    public static string[] Assembly =>
        Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet" ? [typeof(OnlineTrial).Assembly.Location] : [];

    private static ushort FreePort()
    {
        using var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        return (ushort)((IPEndPoint)socket.Client.LocalEndPoint!).Port;
    }

    private sealed class OnlineGame(
        MatchNetworkManager network, GameSetup setup, CancellationToken ct, TrialOptions options, Action<TrialResult, string> end)
        : IGameVisitor<Task<IGameFlow>>
    {
        public async Task<IGameFlow> Visit<TData>(GameDefinition<TData> definition)
            where TData : GameData
        {
            var text = new StringWriter(CultureInfo.InvariantCulture);
            var table = new TrialTable<TData>(definition, options, text);
            var flow = await definition.Accept(new ServerGame(network, setup, ct) { Adjust = table.Adjust, Watching = table.Watching });
            flow.OnQuit += () => end(table.End((GameFlow<TData>)flow), text.ToString());
            return flow;
        }
    }
}
