using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;

namespace Tavorin.Zorvik.App.Accounts;

/// <summary>Finds what people look like: on a photo, or else by the face that they have put on.</summary>
public interface IPortraits
{
    /// <summary>Somebody's face. Photos are for friends and for oneself; strangers see the avatar.</summary>
    Task<FoundPicture?> Find(UserProfilePublicData person, bool onlyAvatar, CancellationToken ct);

    /// <summary>That of the signed-in user.</summary>
    Task<FoundPicture?> FindOwn(UserProfileData me, bool onlyAvatar, CancellationToken ct);

    /// <summary>None if there is nothing to be had from its address.</summary>
    Task<FoundPicture?> FindPhoto(AssetData? photo);
}

/// <inheritdoc cref="IPortraits"/>
public sealed class Portraits(
    UserManager users, FriendManager friends, Inventory inventory, MediaAssetManager media, IAvatarLoader avatars) : IPortraits
{
    public async Task<FoundPicture?> Find(UserProfilePublicData person, bool onlyAvatar, CancellationToken ct)
    {
        var isClose = person.UserId == users.UserProfile?.UserId || friends.IsFriend(person);
        if (!onlyAvatar && isClose && await FindPhoto(person.ProfileImage) is { } photo)
            return photo;
        // Lists of people tell what each of them wears.
        var avatar = person.EquippedItems.SelectItemOfType(InventoryItemType.Avatar)
            ?? (await inventory.GetEquippedItemData(person.UserId, ct)).Avatar;
        return await FindAvatar(avatar?.InventoryItem?.RemoteContentId, ct);
    }

    public async Task<FoundPicture?> FindOwn(UserProfileData me, bool onlyAvatar, CancellationToken ct) =>
        (onlyAvatar ? null : await FindPhoto(me.ProfileImage))
        ?? await FindAvatar(
            me.UserInventoryItems.Where(item => item.IsEquiped).SelectItemOfType(InventoryItemType.Avatar)?.InventoryItem?.RemoteContentId, ct);

    public async Task<FoundPicture?> FindPhoto(AssetData? photo) =>
        await media.GetMediaAssetSprite(photo) is { } found ? FoundPicture.Of(found) : null;

    private async Task<FoundPicture> FindAvatar(string? contentId, CancellationToken ct) =>
        new(await avatars.LoadAvatar(contentId ?? AvatarContentConstants.DefaultId, ct));
}
