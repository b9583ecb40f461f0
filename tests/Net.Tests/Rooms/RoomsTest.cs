/*
 * Gives room tests a server, devices and ways to observe them. A test builds a wish with Wish,
 * connects with Join, lets time pass with Loop.Step and reads the result with Hear. Each Device
 * joins a transport to a network manager and turns the manager's events into lines of text, so
 * that tests can compare whole conversations. Its datagrams pass through a Cable of its own, which
 * can drop them or add noise. The server is a Device as well, but it listens only after a derived
 * class has started it.
 */
using System.Net;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>A game server and devices in one process, over real sockets of this machine and on a clock moved by hand.</summary>
public abstract class RoomsTest : LoopTest
{
    /// <summary>
    /// Chosen anew for each test and shared by the server and all devices. As a field initializer
    /// it runs before the constructor, which passes it to the server.
    /// </summary>
    private readonly ushort port = Ports.FindFree();

    protected RoomsTest()
    {
        // Starts each test with no feature flag enabled, whatever ran before in the same process.
        FeatureFlags.SetEnabledFlags([]);
        Server = new Device(this, "server", port);
    }

    /// <summary>
    /// The room of each wish that names no other.
    /// </summary>
    protected Guid Match { get; } = Guid.NewGuid();

    internal Device Server { get; }

    /// <summary>A device that wants to join, with all that its messages say, true or not.</summary>
    internal ClientData Wish(string userId, bool isHost = false, GameMode game = GameMode.Spades, Guid? match = null, bool isPrivate = true, int bots = 0) =>
        ClientData.Empty with
        {
            RoomData = new RoomConnectionData("127.0.0.1", match ?? Match, port, isPrivate, game, 4, 77, $"{game}"),
            UserData = new UserConnectionData(userId, 21, $"team of {userId}", false, isHost),
            BotsData = [.. Enumerable.Range(1, bots).Select(bot => new BotClientData($"-{bot}", "bots"))],
            GameRuleSettings = [new("host", userId)],
        };

    /// <summary>
    /// Returns the device even if the server refused it. A test sees a refusal only in Heard, or in
    /// the state of the transport.
    /// </summary>
    internal Device Join(ClientData wish)
    {
        var device = new Device(this, wish.UserData.UserID, port);
        device.Network.ConnectClient(wish);
        Loop.Step(0.1);
        return device;
    }

    /// <summary>What a device or the server was told since the last call.</summary>
    internal string[] Hear(Device device)
    {
        // Copied first, since clearing the list would otherwise empty the answer too.
        string[] heard = [.. device.Heard];
        device.Heard.Clear();
        return heard;
    }

    /// <summary>Waits in real time, because answers come from other threads.</summary>
    protected void Wait(Func<bool> condition)
    {
        // Sleep(0) lets other threads run between the steps. The condition is asked again after
        // the loop, so it must stay true once it is met and must not change anything itself.
        for (var i = 0; i < 20_000 && !condition(); i++)
        {
            Loop.Step();
            Thread.Sleep(0);
        }
        Assert.True(condition(), "There is no answer.");
    }

    internal sealed class Device
    {
        /// <summary>
        /// One for each device, so that cutting it off leaves the others connected.
        /// </summary>
        private readonly Cable cable = new();

        public Device(RoomsTest test, string name, ushort port, ApiClient? backend = null, string? reportFile = null)
        {
            Transport = new SceneObject(name, test.Loop.Scene.Root).Add(new ZorvikKcpPeerTransport { Port = port, Network = cable });
            Network = Transport.Object.Add(new ClosingManager(Transport, backend, reportFile));
            Network.OnAllClientsConnected += response =>
            {
                // Keeps the latest answer, so that tests can look at the teams, bots and rules the
                // server decided on.
                Match = response;
                Heard.Add($"all there: {string.Join(' ', response.ClientsConnectedData.UserIds.Select(player => $"{player.Key}={player.Value}"))}");
            };
            Network.OnNetworkError += error => Heard.Add($"{error.NetworkErrorType}");
            Network.OnDisconnected += () => Heard.Add("left");
            Network.OnGameRoomClosed += _ => Heard.Add("closed");
            Network.OnGameStartTimedOut += () => Heard.Add("no start");
            Network.OnAnyClientAfk += (isAfk, player, count) => Heard.Add($"{player} is {(isAfk ? "away" : "back")}, {count} in all");
            Network.OnAnyClientDisconnected += (player, _) => Heard.Add($"{player} is gone");
            // The bytes 1 and 255 become "01FF". Without any, the line would end in a space, which
            // TrimEnd removes.
            Network.OnAnyClientDisconnectedWithInfo += (player, _, info) => Heard.Add($"{player} quits {Convert.ToHexString(info ?? [])}".TrimEnd());
            Network.OnClientConnectionIssue += (player, issue) => Heard.Add($"{player} has {issue}");
            Network.OnMessageReceived += (player, message) => Heard.Add($"{player} says {message}");
            Network.OnServerStopped += () => Heard.Add("stopped");
        }

        public ZorvikKcpPeerTransport Transport { get; }

        public MatchNetworkManager Network { get; }

        /// <summary>
        /// Null until all players are connected for the first time.
        /// </summary>
        public AllClientsConnectedResponse? Match { get; private set; }

        public List<string> Heard { get; } = [];

        /// <summary>The app is closed on this device alone.</summary>
        public void CloseApp() => ((ClosingManager)Network).CloseApp();

        /// <summary>The machine is cut off: no message leaves it, and none arrives.</summary>
        public bool IsCutOff
        {
            // Sets both directions, so a false here also ends a silence that was begun with
            // IsMute.
            set => cable.IsCut = cable.IsMute = value;
        }

        /// <summary>So many datagrams of strangers have arrived before all that isn't read yet.</summary>
        public int Noise
        {
            set => cable.Noise = value;
        }

        /// <summary>No message leaves the machine, but those of others arrive.</summary>
        public bool IsMute
        {
            set => cable.IsMute = value;
        }
    }

    /// <summary>
    /// Makes the closing of the app callable from a test. Device always creates this type, which is
    /// why its cast in CloseApp holds.
    /// </summary>
    private sealed class ClosingManager(ITransport transport, ApiClient? backend, string? reportFile)
        : MatchNetworkManager(transport, backend, reportFile)
    {
        public void CloseApp() => AppQuitting();
    }

    /// <summary>The real network, which can be cut off.</summary>
    private sealed class Cable : IDatagramNetwork
    {
        private readonly UdpNetwork network = new();

        public bool IsCut { get; set; }

        public bool IsMute { get; set; }

        public int Noise { get; set; }

        /// <summary>
        /// The sockets ask the cable at each call, so a switch works at once on connections that
        /// are already open.
        /// </summary>
        public IDatagrams Connect(IPEndPoint server, KcpPeerConfig config) => new End(this, network.Connect(server, config));

        public IDatagrams Listen(ushort port, KcpPeerConfig config) => new End(this, network.Listen(port, config));

        private sealed class End(Cable cable, IDatagrams socket) : IDatagrams
        {
            public bool TryReceive(Span<byte> datagram, SocketAddress sender, out int length)
            {
                length = 0;
                // With a noise of 3, the next three calls report an empty datagram and leave the
                // socket alone. While the cable is cut, a datagram is still taken from the socket
                // but not reported, so it is lost and doesn't turn up after the cable is mended.
                return cable.Noise-- > 0 || (socket.TryReceive(datagram, sender, out length) && !cable.IsCut);
            }

            public void Send(ReadOnlySpan<byte> datagram, SocketAddress receiver)
            {
                // Dropped without an error, as the sender of a lost datagram learns nothing of it
                // either.
                if (!cable.IsMute)
                    socket.Send(datagram, receiver);
            }

            public void Dispose() => socket.Dispose();
        }
    }
}
