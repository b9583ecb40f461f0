using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Trial;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

/// <summary>Whole games, each seat at a device of its own, or with computer players on the server.</summary>
public sealed class OnlineGameTests : RoomsTest
{
    private readonly List<Recorded> games = [];

    public OnlineGameTests() => new ServerGameController(Server.Network, Create).ShowView();

    [Theory]
    [InlineData(GameMode.Spades, 2)]
    [InlineData(GameMode.Hearts, 4)]
    [InlineData(GameMode.Euchre, 1)]
    [InlineData(GameMode.GinRummy, 2)]
    [InlineData(GameMode.Solitaire, 1)]
    public void Every_game_is_played_to_its_end_between_devices(GameMode game, int people)
    {
        var seats = Games.Of(game).Players;
        var playing = Enumerable.Range(0, people)
            .Select(i => Play(Wish($"{i + 1}", isHost: i == 0, game, bots: i == 0 ? seats - people : 0)))
            .ToList();

        Loop.RunUntilEnd(Task.WhenAll(playing), atMostSeconds: 20_000, frame: 0.1);
        Loop.Step(2);

        var played = Assert.Single(games);
        Assert.Equal("Start", played.Actions[0]);
        Assert.Equal("GameEnded", played.Actions[^1]);
        Assert.Equal(0, Server.Network.Rooms.Count);
        Assert.DoesNotContain(Logged, line => line.Contains("failed") || line.Contains("not allowed"));
    }

    private Task Play(ClientData wish) => new ComputerDevice(
        new Device(this, wish.UserData.UserID, wish.RoomData.Port).Network, wish, new InstantDelay(), seat => new Random(seat)).Play(default);

    private Task<IGameFlow> Create(GameSetup setup, CancellationToken ct)
    {
        games.Add(new Recorded());
        return Games.Of(setup.Match.GameMode).Accept(new ServerGame(Server.Network, setup, ct) { Watching = [games[^1]] });
    }

    /// <summary>All that was told to everybody.</summary>
    private sealed class Recorded : IGameListener<GameData>
    {
        public List<GameData> States { get; } = [];

        public List<string> Actions { get; } = [];

        public void PushGame(GameData data) => States.Add(data);

        public void PushAction(string action) => Actions.Add(action);
    }
}
