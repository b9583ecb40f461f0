using System.Net;
using System.Net.Sockets;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Play;
using Tavorin.Zorvik.Table.Seats;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Table.Tests.Games;

/// <summary>A person at a table whose game runs on a server, with somebody else at another device, over real sockets.</summary>
public sealed class OnlineAtTheTableTests : LoopTest, IInAppReview
{
    private static readonly Guid Match = Guid.NewGuid();

    private readonly ushort port = FreePort();
    private readonly MatchNetworkManager friend;

    public OnlineAtTheTableTests()
    {
        GameContent.Register();
        FeatureFlags.SetEnabledFlags([]);
        Loop.Scene.Root.Size = new(1280, 720);
        DI.Register(ViewController.Create());
        var (art, chat) = (new ContentLoader(), new PackagedChatContent());
        DI.Register<ITableLoader>(art);
        DI.Register<ICardLoader>(art);
        DI.Register<IAvatarLoader>(art);
        DI.Register<IEmoteLoader>(chat);
        DI.Register<IPhraseLoader>(chat);
        DI.Register<ISoloGameResults>(new OfflineGameResultHelper(new SoloGameApiInMemory()));
        DI.Register<IInAppReview>(this);
        DI.Register<Func<TableCompany>>(() => TableCompany.None);

        var (server, mine) = (Connect("server"), Connect("device"));
        friend = Connect("friend");
        DI.Register<IMatchNetworkManager>(mine);
        DI.Register<INetworkManager>(mine);
        new ServerGameController(server).ShowView();
    }

    [Fact]
    public void Two_play_and_each_sees_what_the_other_does()
    {
        var playing = new GameLauncher(Room("ann", isHost: true, "ann", "bob"), isOffline: false).Play(default);
        new ComputerDevice(friend, Room("bob", isHost: false, "ann", "bob"), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        Assert.Equal(["ann", "bob"], Loop.Scene.Root.FindAll<PlayerUI>().Select(seat => seat.UserHash).Order());

        // The host stops the game for both, and lets it go on.
        Press("menu");
        Loop.Step(0.5);
        Press("Pause");
        Loop.Step(1);
        Assert.Contains("Taking a break. Click to go on.", Texts);

        friend.DisconnectClient();
        Loop.Step(2);
        Assert.Contains("Another player has left", Texts);
        Press("OK");
        Loop.RunUntilEnd(playing);
        Loop.Step(1);
        Assert.Null(Loop.Scene.Root.Find<PlayerUI>());
    }

    /// <summary>The host's computer players have joined before the friend has, so that nobody sits in the order of joining.</summary>
    [Fact]
    public void The_score_names_those_as_partners_who_sit_opposite_each_other()
    {
        new GameLauncher(Spades("ann", isHost: true), isOffline: false).Play(default).Forget();
        new ComputerDevice(friend, Spades("bob", isHost: false), new InstantDelay(), seat => new Random(seat)).Play(default).Forget();
        Loop.Step(8);
        Assert.Contains("You & cat", Texts);
        Assert.Contains("dan & bob", Texts);

        ClientData Spades(string userId, bool isHost)
        {
            var room = Room(userId, isHost, "ann", "cat", "bob", "dan");
            return room with
            {
                RoomData = room.RoomData with { GameMode = GameMode.Spades, GameCode = "SPADES", MaxClientsInRoom = 4 },
                UserData = room.UserData with { TeamID = userId == "ann" ? "1" : "2" },
                BotsData = [new("cat", "1"), new("dan", "2")],
            };
        }
    }

    void IInAppReview.IncreaseGamesPlayedCount(bool isWin)
    {
    }

    private static ushort FreePort()
    {
        using var socket = new UdpClient(new IPEndPoint(IPAddress.Loopback, 0));
        return (ushort)((IPEndPoint)socket.Client.LocalEndPoint!).Port;
    }

    private MatchNetworkManager Connect(string name)
    {
        var place = new SceneObject(name, Loop.Scene.Root);
        return place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port })));
    }

    private ClientData Room(string userId, bool isHost, params string[] users)
    {
        return ClientData.Empty with
        {
            RoomData = new RoomConnectionData("127.0.0.1", Match, port, IsPrivateRoom: true, GameMode.GinRummy, 2, 1, "GIN_RUMMY"),
            UserData = new UserConnectionData(userId, 21, "", AllowOfflineIfNoConnection: false, isHost),
            AvatarDatas = users.Index().ToDictionary(user => user.Item, user => new AvatarData(user.Item, user.Item, IsGuest: false, user.Index + 1)),
            GameCosmeticDatas = users.ToDictionary(user => user, _ => Items.DefaultCosmetics),
            ChatData = ChatData.Default,
        };
    }
}
