using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Rooms;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Play;

namespace Tavorin.Zorvik.Lobby.Games;

/// <summary>
/// The road from a chosen game to its end: the house rules, a room, whoever else comes there, and the table. Wherever it ends, the user has
/// left the room.
/// </summary>
/// <param name="chosen">The game, and with whom it is played.</param>
public sealed class GameRoomLoadingController(SelectGameResult chosen)
{
    /// <summary>After so many seconds people see that they have to wait.</summary>
    private const double Patience = 1;

    private readonly GamesData game = chosen.GameDto ?? chosen.RoomInviteDto!.Room.Game;

    /// <summary>The backend's number of the game, if it has anybody to keep the result for.</summary>
    private long? GameId =>
        DI.Find<UserManager>() is not { LoggedIn: true } ? null
        : game.GameId > 0 ? game.GameId
        : DI.Get<GameCatalogManager>().GetGameId(game.GameCode);

    /// <summary>Ends when the game has ended, or when the user has thought better of it.</summary>
    public async Task Execute(CancellationToken ct)
    {
        try
        {
            if (await GetSettings(ct) is not { } settings)
                return;
            var room = await Busy.Cover(SelectRoom, ct, Patience);
            while (room is not null && await room.WaitForReady(ct) is { Cancel: false } match
                && !await Play(match, settings, room is RoomController, ct))
                room = await WaitAgain();
        }
        finally
        {
            // A room whose answer comes later than this is left at once. Nobody waits for the backend to hear of it.
            DI.Find<RoomManager>()?.CleanUp().Forget();
        }
    }

    /// <summary>False if a stranger hasn't come to the table.</summary>
    private Task<bool> Play(GameRoomResult match, IReadOnlyDictionary<string, string> settings, bool hasRoom, CancellationToken ct) => new GameLauncher(
        match.ClientData.AddGameRuleSettings(settings),
        match.IsOffline,
        GameId,
        hasRoom ? end => DI.Get<RoomManager>().GetClientData(match.ClientData.UserData.IsHost, end) : null).Play(ct);

    /// <summary>The user waits for the next stranger, in the same room, whoever has opened it. Null for somebody who has left it.</summary>
    private static async Task<IGameRoom?> WaitAgain()
    {
        var rooms = DI.Get<RoomManager>();
        await rooms.Update();
        rooms.StartUpdatingRoom();
        return rooms.RoomDto is { } room ? new PublicRoomController(room) : null;
    }

    /// <summary>Whoever opens the table chooses its house rules. Null if they would rather not play.</summary>
    private async Task<IReadOnlyDictionary<string, string>?> GetSettings(CancellationToken ct)
    {
        var rules = Game.Games.RuleSettings;
        if (chosen.GameRoomType is not (GameRoomType.PrivateHost or GameRoomType.Bots) || !rules.HasSettings(game.GameCode))
            return new Dictionary<string, string>();
        await using var page = await DI.Get<ViewController>().Open(
            () => new GameSettingsView(), ct, page => page.SetData(new(game, rules[game.GameCode])));
        IReadOnlyDictionary<string, string>? settings = null;
        await AsyncFlow.Branch()
            .AddBranch(page.PlayGame.Select, values => settings = values)
            .AddBranch(page.SelectGone)
            .Await(ct);
        return settings;
    }

    /// <summary>Null if the user would rather not wait.</summary>
    private Task<IGameRoom?> SelectRoom(CancellationToken ct) =>
        AsyncFlow.Together<IGameRoom?>().Add(FindRoom).Add(BackHandler.SelectBack, () => null).AwaitAny(ct);

    private async Task<IGameRoom?> FindRoom(CancellationToken ct)
    {
        if (chosen.GameRoomType == GameRoomType.Bots)
            return new BotGameController(game, DI.Get<BotDataGenerator>());
        var rooms = DI.Get<RoomManager>();
        var room = await (chosen.GameRoomType switch
        {
            GameRoomType.PrivateHost => rooms.StartPrivateRoom(game),
            GameRoomType.PrivateClient => rooms.JoinPrivateRoom(chosen.RoomInviteDto!),
            _ => rooms.JoinPublicRoom(game),
        });
        return chosen.GameRoomType switch
        {
            // There is nobody to wait for.
            var type when room.NumberOfPlayers == 1 => new SoloGameController(await rooms.GetClientData(type == GameRoomType.PrivateHost, ct)),
            GameRoomType.PrivateHost => new PrivateRoomHostController(room),
            GameRoomType.PrivateClient => new PrivateRoomClientController(room),
            _ => new PublicRoomController(room),
        };
    }
}
