using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What the user wants to play.</summary>
/// <param name="GameDto">The game; null if the invitation names it.</param>
/// <param name="GameRoomType">With whom the game is played.</param>
/// <param name="RoomInviteDto">The invitation that was accepted, for <see cref="GameRoomType.PrivateClient"/>.</param>
public sealed record SelectGameResult(GamesData? GameDto, GameRoomType GameRoomType, RoomInviteData? RoomInviteDto = null)
{
    /// <summary>The value of each house rule that the user has chosen, by the rule's key. All others are as usual.</summary>
    public IReadOnlyDictionary<string, string> Rules { get; init; } = new Dictionary<string, string>();
}
