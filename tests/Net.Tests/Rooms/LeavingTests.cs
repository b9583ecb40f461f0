/*
 * Plays games between devices run by a computer, breaks connections in various ways, and checks
 * which player the server names to the backend as the one who ended the game. The constructor
 * starts a server that reports to a recording backend, seats Ann and Bob at a table for two, and
 * returns only when the game is under way. Each test then makes players or the server fall silent,
 * steps time on, and reads the recorded end-game request through WaitFor. The time between two
 * failures matters, because it decides who left first and whether the server itself was at fault.
 */
using System.Net;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Tests;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>Two players leave a game one after the other. The backend is told who has ended it.</summary>
public sealed class LeavingTests : RoomsTest
{
    /// <summary>
    /// Holds the start of the last fields of the request; tests add the user id and the closing
    /// brace, as in 11}.
    /// </summary>
    private const string LostBy = "\"endMethod\":\"player_disconnected\",\"disconnectedUserId\":";

    /// <summary>
    /// The id 0 means that no player is blamed.
    /// </summary>
    private const string ServersFault = "\"endMethod\":\"room_error\",\"disconnectedUserId\":0}";

    /// <summary>
    /// Answers a GET with a token and any other request with an empty success, and keeps them all
    /// for the tests to search.
    /// </summary>
    private readonly Recorder backend = new()
    {
        Reply = request => (HttpStatusCode.OK, request.StartsWith("GET") ? """{"access_token":"new"}""" : ""),
    };
    private readonly Device server;
    private readonly Device ann;
    private readonly Device bob;

    public LeavingTests()
    {
        // Uses the port of the inherited Server, which isn't started in this class, so that
        // devices from Join and Play reach this one.
        server = new Device(this, "reporting server", Server.Transport.Port, backend.Client(settings => settings.Username = "gameserver"));
        new ServerGameController(server.Network).ShowView();
        (ann, bob) = (Play("11", isHost: true), Play("12", isHost: false));
        // Tests begin in a running game, and what Bob heard up to then is dropped so that they can
        // compare exact lines.
        WaitFor("start-game");
        Loop.Step(5);
        Hear(bob);
    }

    /// <summary>
    /// The steps of a story are three seconds apart, so it is clear who went first. The last word
    /// of a step picks the action: "drops" cuts the connection without a farewell, "app" closes the
    /// app, and anything else quits with a reason that must not shift the blame.
    /// </summary>
    [Theory]
    [InlineData("ann drops; bob quits", 11)]
    [InlineData("ann drops; bob drops", 11)]
    [InlineData("bob quits; ann drops", 12)]
    [InlineData("ann says that the game has ended", 11)]
    [InlineData("ann says that the game is broken", 11)]
    [InlineData("ann closes the app", 11)]
    public void The_first_player_to_leave_has_ended_the_game_even_if_the_device_gives_another_reason(string story, int leaver)
    {
        foreach (var step in story.Split("; "))
        {
            var (device, player) = step.StartsWith("ann") ? (ann, 1u) : (bob, 2u);
            if (step.EndsWith("drops"))
                device.Transport.DisconnectClientImmediate();
            else if (step.EndsWith("app"))
                device.CloseApp();
            else
            {
                device.Network.DisconnectClient(new QuitSerializer().Serialize(new QuitInfo(player, step.Split(' ')[^1] switch
                {
                    "ended" => QuitReason.GameEnded,
                    "broken" => QuitReason.FatalMessage,
                    _ => QuitReason.PressedQuit,
                })));
            }
            Loop.Step(3);
        }
        // WaitFor also makes sure that the second departure doesn't lead to a second report.
        Assert.EndsWith($"{LostBy}{leaver}}}", WaitFor("end-game"));
    }

    /// <summary>
    /// Closing the app leaves no time for the usual second between the farewell and the end of the
    /// connection, so both lines must arrive within 0.1 seconds.
    /// </summary>
    [Fact]
    public void The_others_hear_at_once_when_a_player_closes_the_app()
    {
        ann.CloseApp();
        Loop.Step(0.1);
        Assert.Equal(["1 quits 010100000004", "1 is gone"], Hear(bob));
    }

    [Fact]
    public void A_player_whose_moves_do_not_arrive_is_told_so_though_the_others_can_be_heard()
    {
        var told = new List<bool>();
        ann.Network.OnServerSilent += told.Add;
        // Mute stops only what Ann sends. She still receives, so silence on her side can't reveal
        // the problem, and she has to be told.
        ann.IsMute = true;
        Loop.Step(6);
        Assert.Equal([true], told);
        Assert.Equal(["1 is away, 1 in all"], Hear(bob));
        ann.IsMute = false;
        Loop.Step(6);
        Assert.Equal([true, false], told);
    }

    [Fact]
    public void A_player_who_leaves_after_the_last_card_keeps_nobody_from_the_result()
    {
        // The task is not awaited, since it runs alongside the steps below. With the result
        // already under way, Ann's departure is no quitting: Bob hears that she is gone, but no
        // reason.
        server.Network.EndGameScore(Match, new Dictionary<string, int>(), RoomEndMethod.GameFinished, null, default).Forget();
        ann.Network.DisconnectClient();
        Loop.Step(2);
        Assert.Equal(["1 is gone"], Hear(bob));
    }

    /// <summary>Both players are silent for equally long. Then the server gives them up, or one of them gives up the server.</summary>
    [Theory]
    [InlineData("the server's network fails", ServersFault)]
    [InlineData("the server stands still", ServersFault)]
    [InlineData("ann's network fails, and then bob's", LostBy + "11}")]
    public void No_player_loses_a_game_because_the_server_could_not_be_reached(string story, string end)
    {
        // The longer prefix has to be tested first, as "the server" matches both server stories.
        // Further down that is intended.
        if (story.StartsWith("the server's"))
            server.IsCutOff = true;
        else if (story.StartsWith("the server"))
            server.Network.Object.Active = false;
        else
            ann.IsCutOff = true;
        Loop.Step(3);
        // Bob follows three seconds after Ann, and that gap is enough to put the blame on her.
        bob.IsCutOff = story.StartsWith("ann");
        Loop.Step(40);
        // Even a player who really leaves after 43 seconds isn't blamed, because the server had
        // been out of reach before.
        if (story.StartsWith("the server"))
            ann.CloseApp();
        server.Network.Object.Active = true;
        Loop.Step(30);
        Assert.EndsWith(end, WaitFor("end-game"));
    }

    /// <summary>After it stood still, the server first reads what had waited for it. That doesn't mean that its players are still there.</summary>
    [Theory]
    [InlineData("both are gone", ServersFault)]
    [InlineData("ann was gone before, and bob gives up the server", ServersFault)]
    [InlineData("ann is heard again, and then is gone", LostBy + "11}")]
    public void Only_players_who_are_there_after_the_server_stood_still_can_lose_by_leaving(string story, string end)
    {
        // Another table has a player who stays.
        Join(Wish("13", match: Guid.NewGuid()));
        // In one story Ann is already silent for six seconds when the server stops, so her silence
        // can't be put down to the standstill.
        ann.IsCutOff = story.StartsWith("ann was");
        Loop.Step(6);
        server.Network.Object.Active = false;
        Loop.Step(12);
        bob.IsCutOff = story.StartsWith("both");
        ann.IsCutOff = !story.StartsWith("ann is");
        // Bob needs the longer wait to give up the server by himself; in the other stories the
        // server comes back after 24 seconds in all.
        Loop.Step(story.EndsWith("server") ? 60 : 12);
        // What has waited can't be read in one frame, and there is always more.
        server.Noise = 500;
        server.Network.Object.Active = true;
        if (story.StartsWith("ann is"))
        {
            // Waits until the server has really heard Ann again. Only then does her silence count
            // as leaving, and 70 seconds are more than the 60 for which a private game waits.
            Wait(() => bob.Heard.Contains("1 is back, 0 in all"));
            ann.IsCutOff = true;
        }
        Loop.Step(70);
        Assert.EndsWith(end, WaitFor("end-game"));
    }

    /// <summary>Ann and Bob play at another table.</summary>
    [Theory]
    [InlineData("the host's internet", ServersFault, ServersFault)]
    [InlineData("22's internet", LostBy + "22}")]
    public void No_friend_loses_a_game_because_the_internet_failed_at_the_home_of_another_player(string failing, params string[] ends)
    {
        var table = Guid.NewGuid();
        Play("21", isHost: true, GameMode.Spades, table);
        // User 22 has to stay first, because the second story cuts off only that device. User 21,
        // the host, is left out of the list and keeps the connection in both stories.
        Device[] away = [.. new[] { "22", "23", "24" }.Select(friend => Play(friend, isHost: false, GameMode.Spades, table)), ann, bob];
        Wait(() => away[0].Match is not null);
        Loop.Step(5);
        foreach (var device in failing.StartsWith("22") ? away[..1] : away)
            device.IsCutOff = true;
        Loop.Step(60);
        // The number of expected ends also says how many games must fail: both tables in the first
        // story, only the friends' table in the second.
        Wait(() => Ends().Count() == ends.Length);
        Assert.All(Ends().Zip(ends), end => Assert.EndsWith(end.Second, end.First));

        // If only the friend's internet fails, Ann and Bob play to the end.
        IEnumerable<string> Ends() => backend.Requests.Where(sent => sent.Contains("end-game") && !sent.Contains("game_finished"));
    }

    /// <summary>
    /// Bob and his second device at another table fall silent together, five seconds after Ann. She
    /// comes back and they don't, so the loss goes to Bob, user 12, and the extra silent device
    /// doesn't turn it into a fault of the server.
    /// </summary>
    [Fact]
    public void A_second_device_does_not_help_to_leave_a_lost_game()
    {
        var second = Join(Wish("13", match: Guid.NewGuid()));
        ann.IsCutOff = true;
        Loop.Step(5);
        bob.IsCutOff = second.IsCutOff = true;
        Loop.Step(5);
        ann.IsCutOff = false;
        Loop.Step(70);
        Assert.EndsWith($"{LostBy}12}}", WaitFor("end-game"));
    }

    /// <summary>
    /// Once the server has announced an error, a player who drops out afterwards isn't blamed.
    /// </summary>
    [Fact]
    public void No_player_loses_a_game_that_has_failed_on_the_server()
    {
        server.Network.SendErrorToClients(Match, NetworkErrorType.Undefined);
        ann.Transport.DisconnectClientImmediate();
        Loop.Step(6);
        Assert.EndsWith(ServersFault, WaitFor("end-game"));
    }

    /// <summary>
    /// Starts a device that joins and plays by itself, with random choices seeded by the seat so
    /// that they repeat. It returns before the device has joined, so callers have to wait for the
    /// game.
    /// </summary>
    private Device Play(string userId, bool isHost, GameMode game = GameMode.GinRummy, Guid? match = null)
    {
        var device = new Device(this, userId, Server.Transport.Port);
        new ComputerDevice(device.Network, Wish(userId, isHost, game, match), new EngineDelay(), seat => new Random(seat)).Play(default).Forget();
        return device;
    }

    /// <summary>
    /// Returns the full text of the one request that contains the given words, and fails if there
    /// are several, so a game reported twice is noticed.
    /// </summary>
    private string WaitFor(string request)
    {
        Wait(() => backend.Requests.Any(sent => sent.Contains(request)));
        return Assert.Single(backend.Requests, sent => sent.Contains(request));
    }
}
