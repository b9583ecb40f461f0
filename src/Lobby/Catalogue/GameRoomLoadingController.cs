using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Rooms;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>
/// Plays a chosen game: finds a room, waits for the other players, and opens the table. However that ends, the user leaves the room.
/// </summary>
/// <param name="chosen">The game, with whom it is played, and by which rules.</param>
public sealed class GameRoomLoadingController(AppPass app, SelectGameResult chosen)
{
    private readonly GamesData game = chosen.GameDto ?? chosen.RoomInviteDto!.Room.Game;

    /// <summary>The backend's id of the game. Null if no user is signed in, because no result is kept then.</summary>
    private long? GameId =>
        !app.Users.LoggedIn ? null
        : game.GameId > 0 ? game.GameId
        : app.Games.GetGameId(game.GameCode);

    /// <summary>Returns when the game is over, or when the user has left before.</summary>
    public async Task Execute(CancellationToken ct)
    {
        LayTable(ct).Forget();
        try
        {
            // Null if the user doesn't want to wait.
            var room = await Busy.CoverUntilBack(FindRoom, null, ct);
            while (room is not null && await room.WaitForReady(ct) is { Cancel: false } match && !await Play(match, ct))
                room = await Busy.CoverUntilBack(_ => WaitAgain(), null, ct);
        }
        finally
        {
            // The user may leave before the backend has answered with a room. The app leaves that room then as soon as the answer comes.
            app.Rooms.CleanUp().Forget();
        }
    }

    /// <summary>Shows the user's own table, where the players wait for each other.</summary>
    private async Task LayTable(CancellationToken ct)
    {
        var table = app.Users.LoggedIn ? app.Inventory.GetEquipedTableAssetId() : null;
        await app.Screens.OpenBackground().FadeToNewBackground(await app.Art.LoadTable(table ?? "", ct), ct);
    }

    /// <summary>Plays the game. False if another player hasn't come to the table.</summary>
    private Task<bool> Play(GameRoomResult match, CancellationToken ct) =>
        app.Launch(match.ClientData.AddGameRuleSettings(chosen.Rules), match.IsOffline, GameId).Play(ct);

    /// <summary>Waits in the same room again after a player hasn't come to the table. Null if the user has left the room.</summary>
    private async Task<IGameRoom?> WaitAgain()
    {
        await app.Rooms.Update();
        app.Rooms.StartUpdatingRoom();
        return app.Rooms.RoomDto is { } room ? new PublicRoomController(app, room) : null;
    }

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
            // A game for one player starts at once.
            var type when room.NumberOfPlayers == 1 => new SoloGameController(await app.Rooms.GetClientData(type == GameRoomType.PrivateHost, ct)),
            GameRoomType.PrivateHost => new PrivateRoomHostController(app, room),
            GameRoomType.PrivateClient => new PrivateRoomClientController(app, room),
            _ => new PublicRoomController(app, room),
        };
    }
}
