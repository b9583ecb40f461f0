using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What the user wants to play.</summary>
/// <param name="GameDto">Null if the invitation names it.</param>
/// <param name="GameRoomType">With whom.</param>
/// <param name="RoomInviteDto">The invitation that was accepted, for <see cref="GameRoomType.PrivateClient"/>.</param>
public sealed record SelectGameResult(GamesData? GameDto, GameRoomType GameRoomType, RoomInviteData? RoomInviteDto = null);
