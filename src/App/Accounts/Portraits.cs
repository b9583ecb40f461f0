using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Finds the pictures of users: their photo, or else their avatar.</summary>
public interface IPortraits
{
    /// <summary>Raised when there is other art than before: an avatar that was missing may be there.</summary>
    event Action OnChanged;

    /// <summary>The picture of a user. Photos are shown only of friends and of the signed-in user, avatars of everybody.</summary>
    Task<FoundPicture?> Find(UserProfilePublicData person, bool onlyAvatar, CancellationToken ct);

    /// <summary>The picture of the signed-in user.</summary>
    Task<FoundPicture?> FindOwn(UserProfileData me, bool onlyAvatar, CancellationToken ct);

    /// <summary>Null if there is no photo, or if it can't be fetched or shown.</summary>
    Task<FoundPicture?> FindPhoto(AssetData? photo);
}

/// <inheritdoc cref="IPortraits"/>
public sealed class Portraits(
    UserManager users, FriendManager friends, Inventory inventory, MediaAssetManager media, RemoteContentLoader avatars) : IPortraits
{
    public event Action OnChanged { add => avatars.OnChanged += value; remove => avatars.OnChanged -= value; }

    public async Task<FoundPicture?> Find(UserProfilePublicData person, bool onlyAvatar, CancellationToken ct)
    {
        var isClose = person.UserId == users.UserProfile?.UserId || friends.IsFriend(person);
        if (!onlyAvatar && isClose && await FindPhoto(person.ProfileImage) is { } photo)
            return photo;
        // Some lists of users come with the avatars. Otherwise the inventory is asked.
        var avatar = person.EquippedItems.SelectItemOfType(InventoryItemType.Avatar)
            ?? (await inventory.GetEquippedItemData(person.UserId, ct)).Avatar;
        return await FindAvatar(avatar?.InventoryItem?.RemoteContentId, ct);
    }

    public async Task<FoundPicture?> FindOwn(UserProfileData me, bool onlyAvatar, CancellationToken ct) =>
        (onlyAvatar ? null : await FindPhoto(me.ProfileImage))
        ?? await FindAvatar(
            me.UserInventoryItems.Where(item => item.IsEquiped).SelectItemOfType(InventoryItemType.Avatar)?.InventoryItem?.RemoteContentId, ct);

    public async Task<FoundPicture?> FindPhoto(AssetData? photo) =>
        await media.GetProfilePhoto(photo) is { } found ? FoundPicture.Of(found) : null;

    private async Task<FoundPicture> FindAvatar(string? contentId, CancellationToken ct) =>
        new(await avatars.LoadAvatar(contentId ?? AvatarContentConstants.DefaultId, ct));
}
