using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>What anybody looks like: a friend, a stranger, a computer player.</summary>
public sealed class PublicProfilePictureControl(float size) : ProfilePicture(size)
{
    private readonly IPortraits portraits = DI.Get<IPortraits>();
    private readonly SceneObject whiteOverlay = Layer();
    private UserProfilePublicData? user;

    /// <summary>Pressed; with nobody if it shows no user.</summary>
    public event Action<UserProfilePublicData?>? OnClick;

    public static PublicProfilePictureControl Make(float size = 48) => new SceneObject("face").Add(new PublicProfilePictureControl(size));

    /// <param name="profile">Nobody is no picture.</param>
    /// <param name="forceShowAvatar">No photo, not even of a friend.</param>
    /// <param name="enableWhiteOverlay">Pales the picture.</param>
    public void SetData(UserProfilePublicData? profile, bool forceShowAvatar = false, bool enableWhiteOverlay = false)
    {
        user = profile;
        EnableWhiteOverlay(enableWhiteOverlay);
        if (profile is null)
        {
            Picture.Show(null);
            return;
        }
        ShowStatus(profile.UserStatus);
        var avatar = profile.EquippedItems.SelectItemOfType(InventoryItemType.Avatar)?.InventoryItem?.Id;
        Picture.Show((profile.UserId, profile.ProfileImage?.Url, avatar, forceShowAvatar), ct => portraits.Find(profile, forceShowAvatar, ct))
            .Forget();
    }

    /// <summary>Somebody at a table. Whoever wears no avatar keeps the picture that is there.</summary>
    public Task SetDataFromAvatarData(AvatarData? data)
    {
        if (data?.Avatar?.InventoryItem?.RemoteContentId is { } avatar)
            return Picture.Show(avatar, async ct => await portraits.FindAvatar(avatar, ct));
        if (data is null)
            Picture.Show(null);
        return Task.CompletedTask;
    }

    /// <summary>A picture that the backend keeps, such as that of a computer player.</summary>
    public void SetMediaAsset(AssetData asset)
    {
        (user, ShowUserStatus) = (null, false);
        EnableWhiteOverlay(false);
        Picture.Show(asset, _ => portraits.FindPhoto(asset)).Forget();
    }

    public void EnableWhiteOverlay(bool enable) => whiteOverlay.ShownIf(enable);

    protected override void Created()
    {
        base.Created();
        whiteOverlay.Add(new Box { Fill = Color.White.Fade(0.6f), Radius = Object.Width / 2 });
        Object.With(whiteOverlay.Hidden());
        Zone.Clicked += () => OnClick?.Invoke(user);
    }
}
