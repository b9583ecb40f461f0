/*
 * Turns a room's row, its players and its game server into the record that apps receive. Of loads
 * the players once and splits them into users and computer players, which Bot describes from the
 * packaged stock. TeamOf labels the side of a player for both lists and for the team map, so the
 * three agree.
 */
namespace Tavorin.Zorvik.Service.Play;

/// <summary>Rooms as apps see them.</summary>
internal static class RoomRecords
{
    /// <summary>The cards and the table of computer players.</summary>
    private static readonly List<InventoryItemDTO> Cards =
        [.. Stock.Packaged.Items.Where(item => item.Worn && item.Type != InventoryItemTypeDTO.Avatar).Select(item => item.Record)];

    public static RoomDTO Of(Call call, Room room)
    {
        var players = Rooms.Players(call, room);
        var (host, port, _) = GameServers.Of(call, room);
        // Absence means leaving only while the state is Playing, because the end of a game clears
        // Present for everyone in a public room. The team map mixes user and bot ids, and is built
        // only for games with teams: otherwise TeamOf yields null, which ToDictionary refuses as a
        // key.
        return new RoomDTO
        {
            RoomId = room.Id,
            UserId = room.HostId ?? 0,
            Game = room.Game.Record(call),
            Type = room.Public ? RoomTypeEnumDTO.Public : RoomTypeEnumDTO.Private,
            NumberOfPlayers = room.Seats,
            Players = new PlayersDTO
            {
                Joined =
                [
                    .. players.Where(player => player.UserId is not null).Select(player => new PlayerDTO(player.Ready)
                    {
                        Position = player.Position,
                        TeamId = TeamOf(room, player),
                        UserId = player.UserId!.Value,
                        User = Users.PublicProfile(call, player.UserId.Value),
                        HasLeft = room.State == RoomState.Playing && !player.Present,
                    }),
                ],
                Bots = [.. players.Where(player => player.BotId is not null).Select(player => Bot(call, room, player))],
                Teams = new TeamsDTO
                {
                    TeamPlayersMap = room.Game.Teams
                        ? players.GroupBy(player => TeamOf(room, player)!, player => player.UserId ?? player.BotId!.Value)
                            .ToDictionary(team => team.Key, team => team.ToList())
                        : null,
                },
            },
            MatchServerInstanceURL = $"udp://{host}:{port}",
            MatchMatchId = Guid.Parse(room.MatchId),
        };
    }

    /// <summary>
    /// Only for a player with a BotId, which is also the id of the stock item that supplies name,
    /// picture and avatar.
    /// </summary>
    private static RoomBotDTO Bot(Call call, Room room, Player player)
    {
        var face = Stock.Packaged.Get(player.BotId!.Value);
        return new RoomBotDTO
        {
            Position = player.Position,
            TeamId = TeamOf(room, player),
            FakeUserId = face.Id,
            Nickname = face.Name,
            Image = Files.Asset(call, $"{face.ContentKey!.ToLowerInvariant()}.png"),
            UserInventoryItems = [face.Record, .. Cards],
        };
    }

    /// <summary>
    /// With a TeamSize of 2, positions 1 and 2 give "1", and 3 and 4 give "2".
    /// </summary>
    private static string? TeamOf(Room room, Player player) => room.Game.Teams ? $"{room.SideOf(player)}" : null;
}
