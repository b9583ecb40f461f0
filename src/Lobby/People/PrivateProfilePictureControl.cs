using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>What the signed-in user looks like: the photo, and the avatar as a badge on it; without a photo the avatar alone.</summary>
public sealed class PrivateProfilePictureControl(float size, bool showAvatar) : ProfilePicture(size)
{
    private readonly IPortraits portraits = DI.Get<IPortraits>();
    private readonly PictureSlot badge = new();
    private readonly SceneObject badgePlace = new("badge");
    private UserProfileData? user;

    public event Action<UserProfileData>? OnClick;

    /// <param name="size">Its width and height.</param>
    /// <param name="showAvatar">Whether there is a badge.</param>
    public static PrivateProfilePictureControl Make(float size = 48, bool showAvatar = false) =>
        new SceneObject("own face").Add(new PrivateProfilePictureControl(size, showAvatar));

    public void SetData(UserProfileData profile)
    {
        user = profile;
        ShowStatus(profile.UserStatus);
        var avatar = profile.UserInventoryItems.FirstOrDefault(
            item => item.IsEquiped && item.InventoryItem?.Type == InventoryItemType.Avatar)?.InventoryItem?.Id;
        Picture.Show((profile.UserId, profile.ProfileImage, avatar), ct => portraits.FindOwn(profile, onlyAvatar: false, ct)).Forget();
        badgePlace.ShownIf(showAvatar && profile.ProfileImage is not null);
        badge.Show((profile.UserId, avatar), ct => portraits.FindOwn(profile, onlyAvatar: true, ct)).Forget();
    }

    /// <summary>Shows a picture that belongs to somebody else.</summary>
    public void SetAvatarImageLarge(Artwork? artwork) => Picture.Show(artwork is null ? null : new FoundPicture(artwork));

    /// <inheritdoc cref="SetAvatarImageLarge"/>
    public void SetAvatarImageSmall(Artwork? artwork) => badge.Show(artwork is null ? null : new FoundPicture(artwork));

    /// <summary>The next tap.</summary>
    public Task Select(CancellationToken ct) => AsyncUtil.SelectButton(Zone, ct);

    protected override void Created()
    {
        base.Created();
        badgePlace.Size = Object.Size * 0.42f;
        badgePlace.Add(badge);
        Object.With(badgePlace.At(Align.LowerRight, 2, -2).Hidden());
        Zone.Clicked += () =>
        {
            if (user is not null)
                OnClick?.Invoke(user);
        };
    }
}
