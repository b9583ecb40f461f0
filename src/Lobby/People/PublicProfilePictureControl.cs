using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>The picture of a friend, a stranger or a computer player.</summary>
public sealed class PublicProfilePictureControl(float size) : ProfilePicture(size, hasRing: true)
{
    public static PublicProfilePictureControl Make(float size = 48) => new SceneObject("face").Add(new PublicProfilePictureControl(size));

    /// <param name="profile">The user; null for no picture.</param>
    /// <param name="forceShowAvatar">Whether to show the avatar even of a user with a photo.</param>
    public void SetData(UserProfilePublicData? profile, bool forceShowAvatar = false)
    {
        if (profile is null)
        {
            Picture.Show(null);
            return;
        }
        ShowStatus(profile.UserStatus);
        var avatar = profile.EquippedItems.SelectItemOfType(InventoryItemType.Avatar)?.InventoryItem?.Id;
        Picture.Show((profile.UserId, profile.ProfileImage?.Url, avatar, forceShowAvatar), ct => Portraits.Find(profile, forceShowAvatar, ct))
            .Forget();
    }

    /// <summary>Shows a picture that the backend keeps, such as that of a computer player.</summary>
    public void SetMediaAsset(AssetData asset)
    {
        ShowUserStatus = false;
        Picture.Show(asset, _ => Portraits.FindPhoto(asset)).Forget();
    }
}
