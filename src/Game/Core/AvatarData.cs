using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Who sits at the table, as far as the others may know. The position is the seat from 1 to 4, which gives the colour.</summary>
public sealed record AvatarData(
    string UserName, string UserHash, bool IsGuest, long Position, UserInventoryItemData? Avatar = null, string? ProfileImageUrl = null);
