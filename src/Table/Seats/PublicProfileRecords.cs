using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.Table.Seats;

public sealed record PublicProfileUser(long UserId, string UserName, string UserHash, bool IsGuest, bool IsBot);

/// <summary>A player's picture. If there is a photo, it is shown in place of the avatar.</summary>
public sealed record PublicProfileAvatar(UserInventoryItemData? Item, Artwork? AvatarImage, Artwork? ProfileImage = null)
{
    public bool IsUsingProfileImage => ProfileImage is not null;

    public Artwork? Image => ProfileImage ?? AvatarImage;
}

public sealed record PublicProfileCards(UserInventoryItemData? Front, CardFronts FrontImages, UserInventoryItemData? Back, CardSide BackImage);

public sealed record PublicProfileTable(UserInventoryItemData? Item, Artwork Image);

/// <param name="Badges">The badges that the player has earned.</param>
/// <param name="BadgeImages">Their pictures by content id.</param>
public sealed record PublicProfileAchievement(IReadOnlyList<UserInventoryItemData> Badges, IReadOnlyDictionary<string, Artwork> BadgeImages);

/// <summary>All data of a player's profile except the ratings. The badges aren't shown.</summary>
public sealed record PublicProfileData(
    PublicProfileUser User, PublicProfileAvatar Avatar, PublicProfileCards Cards, PublicProfileTable Table, PublicProfileAchievement Achievement);
