/*
 * Lets strangers look for a table for four on one game server while some of them misbehave or a
 * connection fails. Play acts like a well-behaved app and tries again until a game begins, and
 * Disturb repeats one kind of trouble every second. Both run side by side on the loop, and the
 * test then counts the rooms on the server that have begun. The backend takes its time from the
 * loop, so its time limits pass in the same steps.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Tests.Transport;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Server;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>Strangers who want to play, among others who disturb them.</summary>
public sealed class StrangersTests : LoopTest
{
    private static readonly GamesData Spades = new(11, "SPADES", 4);

    private readonly BadNetwork wires = new();
    private readonly Network backend;
    private readonly MatchNetworkManager server;

    public StrangersTests()
    {
        backend = new Network(time: new LoopTime());
        var folder = Directory.CreateTempSubdirectory("games-").FullName;
        server = GameServer.AddTo(
            new SceneObject("server", Loop.Scene.Root), new GameServerSettings(1, 9, folder) { Address = "127.0.0.1:1" }, backend.GameServer(), wires);
        Loop.Step(1);
    }

    /// <summary>
    /// Of the 12 players, numbers 0, 3, 6 and 9 disturb. The other 8 are just enough for two tables
    /// of four, so exactly two games must have begun after 55 seconds, and none of these 8 may have
    /// lost a seat.
    /// </summary>
    [Theory]
    [InlineData("never get ready")]
    [InlineData("never come")]
    [InlineData("leave the room when all set out")]
    [InlineData("leave the table before the others come")]
    [InlineData("leave the table when all are there")]
    [InlineData("come to the table and say nothing there")]
    public void Players_who_disturb_do_not_keep_the_others_from_a_table(string attack)
    {
        // Every third player disturbs, so there is at least one in each room.
        for (var i = 0; i < 12; i++)
        {
            var person = Loop.RunUntilEnd(backend.SignUp($"{i}"));
            (i % 3 == 0 ? Disturb(person, attack) : Play(person)).Forget();
        }
        Loop.Step(55, frame: 0.1);
        Assert.Equal(2, server.Rooms.All.Count(room => room.HasBegun));
        Assert.Empty(Told);
    }

    [Fact]
    public void A_player_who_has_not_come_because_the_server_was_out_of_reach_keeps_the_seat()
    {
        var people = Enumerable.Range(0, 4).Select(i => Loop.RunUntilEnd(backend.SignUp($"{i}"))).ToList();
        foreach (var person in people)
            Loop.RunUntilEnd(person.Rooms.JoinPublicRoom(Spades));
        foreach (var person in people)
            Loop.RunUntilEnd(person.Rooms.PlayerSetReady());
        // The first player stays away, and the other three connect.
        foreach (var person in people[1..])
            Connect(person).ConnectClient(Loop.RunUntilEnd(person.Rooms.GetClientData(isHost: false, default)));
        Loop.Step(12);
        // From here the server hears nobody, so it cannot hold the absence against the first
        // player. The backend is not reached through these wires, so the seat can still be read
        // below.
        wires.Loss = 1;
        Loop.Step(10);
        // The game was called off.
        Assert.Empty(server.Rooms.All);
        Loop.RunUntilEnd(people[0].Rooms.Update());
        Assert.Contains(people[0].Rooms.RoomDto!.Players.Joined, player => player.UserId == people[0].Id);
    }

    /// <summary>
    /// The words of the attack choose the behaviour. "the " means that something happens once the
    /// room is complete, "room" that the player leaves the room, and "before" that the connection
    /// ends after one second. With "leave", it ends when all are connected. "come to the table and
    /// say nothing there" fits only the first, so that player connects and stays silent.
    /// </summary>
    private async Task Disturb(TestApp person, string attack)
    {
        var (rooms, network) = (person.Rooms, Connect(person));
        if (attack.Contains("leave"))
            network.OnAllClientsConnected += _ => network.DisconnectClient();
        while (true)
        {
            try
            {
                if (!rooms.IsInRoom)
                    await rooms.JoinPublicRoom(Spades);
                else if (rooms.RoomDto!.Players.Joined.FirstOrDefault(player => player.UserId == person.Id) is not { } me)
                {
                    network.EndConnection();
                    await rooms.LeaveRoom();
                }
                else if (!me.IsReadyToPlay && attack != "never get ready")
                    await rooms.PlayerSetReady();
                else if (attack.Contains("the ") && IsComplete(rooms.RoomDto))
                    await SetOut();
            }
            catch (Exception error) when (error is not OperationCanceledException)
            {
                // The backend has refused, so this player tries again in a second.
            }
            await Clock.Delay(1);
        }

        async Task SetOut()
        {
            if (attack.Contains("room"))
            {
                // One second longer than the 6 that Play waits, so the player leaves when the
                // others have already set out.
                await Clock.Delay(7);
                await rooms.LeaveRoom();
            }
            else if (network.GetMode() == INetworkManagerMode.Offline)
            {
                network.ConnectClient(await rooms.GetClientData(isHost: false, default));
                await Clock.Delay(1);
                if (attack.Contains("before"))
                    network.DisconnectClient();
            }
        }
    }

    /// <summary>Does what the app's screens do until the game begins, but without the backend's events.</summary>
    private async Task Play(TestApp person)
    {
        var rooms = person.Rooms;
        // Keeps the player ready exactly while the room is full. If one of four leaves, three are
        // left and the ready ones take it back; when a fourth comes, they get ready again.
        rooms.OnRoomUpdated += room =>
        {
            var me = room.Players.Joined.FirstOrDefault(player => player.UserId == person.Id);
            if (me is null)
                Told.Add($"{person.Name} has lost the seat");
            else if (me.IsReadyToPlay != IsFull(room))
                (IsFull(room) ? rooms.PlayerSetReady() : rooms.PlayerSetNotReady()).Forget();
        };
        await rooms.JoinPublicRoom(Spades);
        while (true)
        {
            await Clock.NextFrameWhen(() => IsComplete(rooms.RoomDto!));
            // The handler above must not change the readiness while the players are on their way
            // to the table.
            rooms.StopUpdatingRoom();
            await Clock.Delay(6);
            // Someone may have left during the 6 seconds, so the room is read again before IsFull
            // decides whether to connect.
            await rooms.Update();
            var network = Connect(person);
            using var end = new CancellationTokenSource();
            // Without this, Play would go on waiting at a table whose connection has failed.
            network.OnNetworkError += _ => end.Cancel();
            try
            {
                if (IsFull(rooms.RoomDto!))
                {
                    var room = await rooms.GetClientData(isHost: false, default);
                    await new ComputerDevice(network, room, new EngineDelay(), seat => new Random(seat)).Play(end.Token);
                    return;
                }
            }
            catch (Exception error) when (error is InvalidOperationException or OperationCanceledException)
            {
                // Not all players have come to the table.
                network.EndConnection();
            }
            // Each try makes its own connection, so the old one has to go before the next round.
            // Then the reading begins again, and with it the care for the readiness.
            network.Object.Destroy();
            await rooms.Update();
            rooms.StartUpdatingRoom();
        }
    }

    private MatchNetworkManager Connect(TestApp person)
    {
        var place = new SceneObject(person.Name, Loop.Scene.Root);
        return place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Network = wires })));
    }

    /// <summary>
    /// Counts only people, since bots are kept in a list of their own.
    /// </summary>
    private static bool IsFull(RoomData room) => room.Players.Joined.Count == 4;

    private static bool IsComplete(RoomData room) => IsFull(room) && room.Players.Joined.All(player => player.IsReadyToPlay);

    private sealed class LoopTime : TimeProvider
    {
        /// <summary>
        /// Must fit GetTimestamp, which counts in ticks; otherwise the backend's time limits would
        /// not keep pace with the loop.
        /// </summary>
        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => Clock.UtcNow;

        public override long GetTimestamp() => Clock.WallTime.Ticks;
    }
}
