/*
 * Runs game servers on a loop stepped by hand and checks when they start again and what they
 * report to the backend. Most tests call StartServer, which opens a server with a backend account
 * and fills one room, and then begin and end that room's game. A Recorder plays the backend: it
 * keeps each request as text and answers with what the test chooses. Reports are sent beside the
 * game, so tests wait for a returned task or for ReportsSent before they look at the requests.
 */
using System.Net;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Tests;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>The starts and stops of a game server, and its reports to the backend.</summary>
public sealed class GameServerTests : RoomsTest
{
    private const string Token = "GET /auth/jwt/client-credentials-token";
    private const string Start = "PUT /game/77/start-game";
    private const string End = "PUT /game/77/end-game";
    /// <summary>
    /// Rating and rank as the backend gives them. The server turns them into changes: 1215.5 - 1200
    /// = 15.5 and 3 - 5 = -2.
    /// </summary>
    private const string Scores =
        """{"showRating":true,"userNewHighScoreMap":{"7":{"oldRating":1200.0,"newRating":1215.5,"oldRank":5,"newRank":3}}}""";

    private static readonly Dictionary<string, int> Positions = new() { ["7"] = 0, ["8"] = 1 };

    private Device host = null!;

    [Fact]
    public void A_server_that_has_stopped_or_could_not_start_is_up_again_after_three_seconds()
    {
        // Holds the UDP port, so that the server under test cannot start.
        var blocker = new Device(this, "another server", Server.Transport.Port);
        blocker.Network.StartAsServer();
        var server = Server.Transport.Object.Add(new BootstrapGameServer(Server.Network, (_, _) => Task.FromResult<IGameFlow>(new Endless())));
        Loop.Step(7);
        Assert.False(Server.Transport.Server.IsActive);
        Assert.Contains($"UDP port {Server.Transport.Port}: ", server.Problem);
        // Seven seconds leave room for more than one attempt, yet the problem is logged once and
        // on a single line.
        Assert.DoesNotContain('\n', Assert.Single(Logged, line => line.Contains(server.Problem!)));

        blocker.Network.StopServer();
        Loop.Step(2.5);
        Assert.True(Server.Transport.Server.IsActive);
        Assert.Null(server.Problem);
        // Inside an app, the game server uses the app's feature flags.
        Assert.DoesNotContain(FeatureFlagsConstants.DefaultFeatureFlags, FeatureFlags.Enabled);

        // Twice, to show that a restarted server takes players and can be restarted again. The
        // checks at 2.9 and 3.1 seconds enclose the delay of three.
        for (var i = 0; i < 2; i++)
        {
            var ann = Join(Wish("ann", isHost: true, bots: 3));
            Loop.Step(1.1);
            Assert.StartsWith("all there", Hear(ann)[0]);
            Server.Network.StopServer();
            Loop.Step(2.9);
            Assert.False(Server.Transport.Server.IsActive);
            Loop.Step(0.2);
            Assert.True(Server.Transport.Server.IsActive);
        }
        Assert.DoesNotContain(Logged, line => line.StartsWith("GameServer has crashed"));

        server.Destroy();
        // Longer than the restart delay, so a restart still pending would show.
        Loop.Step(4);
        Assert.False(Server.Transport.Server.IsActive);

        // The game server ends while the network stops. The log must not announce another start.
        server = Server.Transport.Object.Add(new BootstrapGameServer(Server.Network));
        Loop.Step(0.1);
        server.Destroy();
        Server.Network.StopServer();
        Loop.Step(4);

        // The same holds at the end of the process.
        Server.Transport.Object.Add(new BootstrapGameServer(Server.Network));
        Loop.Step(0.1);
        Loop.Quit();
        Server.Network.StopServer();
        Loop.Step(4);
        Assert.False(Server.Transport.Server.IsActive);
        // Just the two stops in the loop above are announced. Neither the destroyed servers nor
        // the one at the end of the process add a line.
        Assert.Equal(2, Logged.Count(line => line == "GameServer has closed, rebooting it in 3 seconds..."));
    }

    [Fact]
    public void The_backend_hears_of_each_start_and_end_once()
    {
        var backend = new Recorder { Reply = Answer };
        var network = StartServer(backend);
        // Not awaited, as in a game. The report of the end still has to reach the backend after
        // that of the start.
        network.BeginGameScore(Match, default);
        var rankings = Wait(network.EndGameScore(Match, Positions, RoomEndMethod.PlayerDisconnected, "8", default));
        Assert.Equal([new RankingData("7", -2, 15.5, 3, true)], rankings);
        // The game has already ended, so this gives no rankings and sends no request.
        Assert.Empty(Wait(network.EndGameScore(Match, Positions, RoomEndMethod.GameFinished, null, default)));
        // A restart allows one more end to be reported but sends no start of its own, hence two
        // ends after one start below.
        network.RestartGameScore(Match, default);
        // "nobody" is not a number, so the request names user 0 as the leaver.
        Wait(network.EndGameScore(Match, Positions, RoomEndMethod.GameFinished, "nobody", default));
        // An unknown match is ignored without a request.
        Assert.Empty(Wait(network.EndGameScore(Guid.NewGuid(), Positions, RoomEndMethod.GameFinished, null, default)));

        Assert.Equal([Token, Start, End, End], backend.Requests.Select(Short));
        Assert.EndsWith(""","playerPositions":{"7":0,"8":1},"endMethod":"player_disconnected","disconnectedUserId":8}""", backend.Requests[2]);
        Assert.EndsWith("\"disconnectedUserId\":0}", backend.Requests[3]);
    }

    [Fact]
    public void When_the_last_player_is_gone_the_end_of_the_game_is_reported()
    {
        var backend = new Recorder { Reply = Answer };
        var network = StartServer(backend);
        network.BeginGameScore(Match, default);
        host.Network.EndConnection();
        // Token, start and end. Nobody calls EndGameScore here; the loss of the only human player
        // triggers the report.
        Wait(() => backend.Requests.Count == 3);
        Assert.Equal([Token, Start, End], backend.Requests.Select(Short));
        Assert.EndsWith(""","playerPositions":{},"endMethod":"player_disconnected","disconnectedUserId":7}""", backend.Requests[2]);
    }

    [Fact]
    public void No_player_is_reported_as_the_leaver_when_the_server_stops()
    {
        var backend = new Recorder { Reply = Answer };
        var network = StartServer(backend);
        network.BeginGameScore(Match, default);
        // Stopping cuts off the host as well, but that must not count as a player leaving.
        network.StopServer();
        Wait(network.ReportsSent);
        // Gives a mistaken end report time to arrive before the requests are compared.
        Loop.Step(1);
        Assert.Equal([Token, Start], backend.Requests.Select(Short));
    }

    [Fact]
    public void Reports_that_could_not_be_sent_are_sent_after_the_next_start()
    {
        var file = Path.Combine(Directory.CreateTempSubdirectory("reports").FullName, "reports.txt");
        // Each request fails, the one for the token included, so both reports end up in the file.
        var network = StartServer(new Recorder { Reply = _ => (HttpStatusCode.BadGateway, "") }, file);
        network.BeginGameScore(Match, default);
        var end = network.EndGameScore(Match, Positions, RoomEndMethod.GameFinished, null, default);
        // The game gets its empty answer although the report is still unsent.
        Assert.Empty(Wait(end));
        // The backend is away for an hour.
        Loop.Step(3600, frame: 0.5);

        var backend = new Recorder { Reply = Answer };
        // Takes the same file, and sends start and end in their old order. The file is deleted
        // once it is empty of reports.
        var next = new Device(this, "next start", Server.Transport.Port, Account(backend), file).Network;
        Wait(next.ReportsSent);
        Assert.Equal([Token, Start, End], backend.Requests.Select(Short));
        Assert.EndsWith(""","playerPositions":{"7":0,"8":1},"endMethod":"game_finished","disconnectedUserId":0}""", backend.Requests[2]);
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void Reports_in_a_file_that_another_program_has_to_itself_are_sent_later()
    {
        var file = Path.Combine(Directory.CreateTempSubdirectory("reports").FullName, "reports.txt");
        // A line with only a game id is the report of a start.
        File.WriteAllText(file, "5");
        var backend = new Recorder { Reply = Answer };
        MatchNetworkManager network;
        // The lock lasts while the server is set up, so the file cannot be read then. It is read
        // after a later report, which is why game 5 comes behind game 77.
        using (new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None))
            network = StartServer(backend, file);
        network.BeginGameScore(Match, default);
        Wait(network.ReportsSent);
        Assert.Equal([Token, Start, "PUT /game/5/start-game"], backend.Requests.Select(Short));
        Assert.False(File.Exists(file));
    }

    [Fact]
    public void A_report_with_an_old_token_or_without_an_answer_is_made_again()
    {
        // Answers to the reports in turn: the start fails and is repeated, then the end meets an
        // expired token, which is fetched anew before the end is repeated. Requests for a token
        // take nothing from the queue, and once it is empty everything succeeds.
        var failures = new Queue<HttpStatusCode>([HttpStatusCode.BadGateway, HttpStatusCode.OK, HttpStatusCode.Unauthorized]);
        var backend = new Recorder
        {
            Reply = request => !request.StartsWith("GET") && failures.TryDequeue(out var status) && status != HttpStatusCode.OK
                ? (status, """{"error":"Unauthorized"}""")
                : Answer(request),
        };
        var network = StartServer(backend);
        network.BeginGameScore(Match, default);
        Assert.Single(Wait(network.EndGameScore(Match, Positions, RoomEndMethod.GameFinished, null, default)));
        Assert.Equal([Token, Start, Start, End, Token, End], backend.Requests.Select(Short));
    }

    [Fact]
    public void A_backend_that_refuses_the_password_is_asked_less_and_less_often_and_gets_the_report_later()
    {
        var isRefused = true;
        var backend = new Recorder
        {
            Reply = request => isRefused ? (HttpStatusCode.Conflict, """{"error":"WRONG_CREDENTIALS"}""") : Answer(request),
        };
        var network = StartServer(backend);
        network.BeginGameScore(Match, default);
        Loop.Step(3600, frame: 0.5);
        // Between 20 and 40 requests in 3600 seconds means 90 to 180 seconds between them on
        // average. The pauses grow, but not without limit.
        Assert.InRange(backend.Requests.Count, 20, 40);
        isRefused = false;
        Wait(network.ReportsSent);
        // The report was kept through the whole hour and goes out once the password is accepted.
        Assert.Equal(Start, Short(backend.Requests[^1]));
    }

    [Fact]
    public void A_backend_that_refuses_or_is_gone_stops_no_game_and_a_room_may_close_meanwhile()
    {
        // The login works and the reports themselves are refused.
        var backend = new Recorder { Reply = request => request.StartsWith(Token) ? Answer(request) : (HttpStatusCode.Conflict, "{}") };
        var network = StartServer(backend);
        // Beginning a game must not wait for the backend, so the task is complete on return.
        Assert.True(network.BeginGameScore(Match, default).IsCompletedSuccessfully);
        var end = network.EndGameScore(Match, Positions, RoomEndMethod.GameFinished, null, default);
        // The room closes while the end is still being reported. The waiting caller must get an
        // empty result, not hang or fail.
        network.StopServer();
        Assert.Empty(Wait(end));
        Assert.Contains(Logged, line => line.Contains("EndGameScore failed on GameFinished"));
        Assert.DoesNotContain(Logged, line => line.Contains("success"));
    }

    private static (HttpStatusCode Status, string Content) Answer(string request) =>
        (HttpStatusCode.OK, request.StartsWith(Token) ? """{"access_token":"new"}""" : request.StartsWith(End) ? Scores : "");

    /// <summary>
    /// Keeps the method and the path and drops the body, so requests can be compared with the
    /// constants above.
    /// </summary>
    private static string Short(string request) => string.Join(' ', request.Split(' ')[..2]);

    /// <summary>A server with an account at the backend and one room that is complete.</summary>
    private MatchNetworkManager StartServer(Recorder backend, string? reportFile = null)
    {
        // Three bots and the host fill the room, so the game can begin as soon as this returns.
        // The host is kept for tests that cut its connection.
        var network = new Device(this, "reporting server", Server.Transport.Port, Account(backend), reportFile).Network;
        network.StartAsServer();
        host = Join(Wish("7", isHost: true, bots: 3));
        return network;
    }

    private static ApiClient Account(Recorder backend) => backend.Client(settings => settings.Username = "gameserver");

    private T Wait<T>(Task<T> task)
    {
        // The cast picks the overload for a plain Task. Without it this method would call itself
        // forever.
        Wait((Task)task);
        return task.Result;
    }

    /// <summary>
    /// IsCompleted is also true for a task that failed or was cancelled, so this overload does not
    /// surface an error; reading Result in the one above does.
    /// </summary>
    private void Wait(Task task) => Wait(() => task.IsCompleted);

    /// <summary>
    /// A game that does not end by itself, so the server closes only when the test stops it.
    /// </summary>
    private sealed class Endless : IGameFlow
    {
        public event Action? OnQuit;

        public IQuit Quitter { get; set; } = new NeverQuit();

        public Task Execute(CancellationToken ct) => AsyncUtil.Infinite(ct);

        public void InvokeQuit() => OnQuit?.Invoke();
    }
}
