/*
 * Checks that equipping an avatar changes the picture in the header within a tenth of a second, by
 * way of the profile's update event.
 */
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.People;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class FaceTests : LobbyTest
{
    [Fact]
    public void The_header_shows_a_new_avatar_at_once()
    {
        Start("Rowan");
        Header.UpdateProfilePicture(Users.UserProfile);
        Users.OnProfileUpdated += () => Header.UpdateProfilePicture(Users.UserProfile);
        var inventory = App.Inventory;
        // A face that is not equipped yet, or the check would pass without any change.
        var face = inventory.GetAvatars().First(avatar => !avatar.IsEquiped).InventoryItem!;
        Run(inventory.EquipItem(face.Id, default));
        Loop.Step(0.1);
        var slot = Header.Object.Find<PrivateProfilePictureControl>()!.Object.Find<PictureSlot>()!;
        Assert.Same(PackagedContent.Avatars[face.RemoteContentId!], slot.Object.Find<Sprite>()!.Artwork);
    }
}
