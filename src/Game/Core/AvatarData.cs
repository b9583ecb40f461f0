using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>What the other players see of a player. The position is the seat from 1 to 4, which gives the colour.</summary>
public sealed record AvatarData(
    string UserName, string UserHash, bool IsGuest, long Position, UserInventoryItemData? Avatar = null, string? ProfileImageUrl = null);
