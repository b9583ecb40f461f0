using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Rooms;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>
/// The road from a chosen game to its end: the house rules, a room, whoever else comes there, and the table. Wherever it ends, the user has
/// left the room.
/// </summary>
/// <param name="chosen">The game, and with whom it is played.</param>
public sealed class GameRoomLoadingController(AppPass app, SelectGameResult chosen)
{
    /// <summary>After so many seconds people see that they have to wait.</summary>
    private const double Patience = 1;

    private readonly GamesData game = chosen.GameDto ?? chosen.RoomInviteDto!.Room.Game;

    /// <summary>The backend's number of the game, if it has anybody to keep the result for.</summary>
    private long? GameId =>
        !app.Users.LoggedIn ? null
        : game.GameId > 0 ? game.GameId
        : app.Games.GetGameId(game.GameCode);

    /// <summary>Ends when the game has ended, or when the user has thought better of it.</summary>
    public async Task Execute(CancellationToken ct)
    {
        try
        {
            if (await GetSettings(ct) is not { } settings)
                return;
            var room = await Busy.Cover(SelectRoom, ct, Patience);
            while (room is not null && await room.WaitForReady(ct) is { Cancel: false } match && !await Play(match, settings, ct))
                room = await WaitAgain();
        }
        finally
        {
            // A room whose answer comes later than this is left at once. Nobody waits for the backend to hear of it.
            app.Rooms.CleanUp().Forget();
        }
    }

    /// <summary>False if a stranger hasn't come to the table.</summary>
    private async Task<bool> Play(GameRoomResult match, IReadOnlyDictionary<string, string> settings, CancellationToken ct)
    {
        using var note = match.IsOffline || app.Users.UserProfile is not { } user ? null : app.PlayedOnline.Note(user.UserId, game.GameCode);
        return await app.Launch(match.ClientData.AddGameRuleSettings(settings), match.IsOffline, GameId).Play(ct);
    }

    /// <summary>
    /// A stranger hasn't come to the table. The user waits for the next one in the same room, whoever has opened it. Null for somebody who has left.
    /// </summary>
    private async Task<IGameRoom?> WaitAgain()
    {
        await app.Rooms.Update();
        app.Rooms.StartUpdatingRoom();
        return app.Rooms.RoomDto is { } room ? new PublicRoomController(app, room) : null;
    }

    /// <summary>Whoever opens the table chooses its house rules. Null if they would rather not play.</summary>
    private async Task<IReadOnlyDictionary<string, string>?> GetSettings(CancellationToken ct)
    {
        var rules = Game.Games.RuleSettings;
        if (chosen.GameRoomType is not (GameRoomType.PrivateHost or GameRoomType.Bots) || !rules.HasSettings(game.GameCode))
            return new Dictionary<string, string>();
        await using var page = await app.Screens.Open(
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
            return new BotGameController(game, app.Computers);
        var room = await (chosen.GameRoomType switch
        {
            GameRoomType.PrivateHost => app.Rooms.StartPrivateRoom(game),
            GameRoomType.PrivateClient => app.Rooms.JoinPrivateRoom(chosen.RoomInviteDto!),
            _ => app.Rooms.JoinPublicRoom(game),
        });
        return chosen.GameRoomType switch
        {
            // There is nobody to wait for.
            var type when room.NumberOfPlayers == 1 => new SoloGameController(await app.Rooms.GetClientData(type == GameRoomType.PrivateHost, ct)),
            GameRoomType.PrivateHost => new PrivateRoomHostController(app, room),
            GameRoomType.PrivateClient => new PrivateRoomClientController(app, room),
            _ => new PublicRoomController(app, room),
        };
    }
}
