using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.People;

/// <summary>The signed-in user's photo, with the avatar as a badge on it. Without a photo, the avatar takes its place.</summary>
public sealed class PrivateProfilePictureControl(float size, bool showAvatar, bool hasRing) : ProfilePicture(size, hasRing)
{
    private readonly PictureSlot badge = new();
    private readonly SceneObject badgePlace = new("badge");
    private readonly ClickZone zone = new() { Interactable = false };

    /// <summary>Whether the picture can be pressed.</summary>
    public bool Interactable { set => zone.Interactable = value; }

    /// <param name="size">The picture's width and height.</param>
    /// <param name="showAvatar">Whether a photo has the avatar as a badge.</param>
    /// <param name="hasRing">Whether there is room for the ring that tells the user's status.</param>
    public static PrivateProfilePictureControl Make(float size = 40, bool showAvatar = false, bool hasRing = false) =>
        new SceneObject("own face").Add(new PrivateProfilePictureControl(size, showAvatar, hasRing));

    public void SetData(UserProfileData profile)
    {
        ShowStatus(profile.UserStatus);
        var avatar = profile.UserInventoryItems.FirstOrDefault(
            item => item.IsEquiped && item.InventoryItem?.Type == InventoryItemType.Avatar)?.InventoryItem?.Id;
        Picture.Show((profile.UserId, profile.ProfileImage, avatar), ct => Portraits.FindOwn(profile, onlyAvatar: false, ct)).Forget();
        badgePlace.ShownIf(showAvatar && profile.ProfileImage is not null);
        if (showAvatar)
            badge.Show((profile.UserId, avatar), ct => Portraits.FindOwn(profile, onlyAvatar: true, ct)).Forget();
    }

    /// <summary>Shows any avatar, for decoration.</summary>
    public void SetAvatarImageLarge(Artwork? avatar) => Picture.Show(avatar is null ? null : new FoundPicture(avatar));

    /// <summary>Returns at the next press.</summary>
    public Task Select(CancellationToken ct) => zone.Select(ct);

    protected override void Reload()
    {
        base.Reload();
        badge.Reload();
    }

    protected override void Created()
    {
        base.Created();
        badgePlace.Size = Object.Size * 0.42f;
        badgePlace.Add(badge);
        // The zone has its own object, because a disabled zone pales the picture on its object.
        var press = Layer();
        // This box is invisible, but the focus ring takes its round shape.
        press.Add(new Box { Fill = Color.Clear, Radius = Object.Width / 2 });
        Object.With(press.Add(zone), badgePlace.At(Align.LowerRight, 2, -2).Hidden());
    }
}
