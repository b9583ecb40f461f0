/*
 * Checks whether a seat shows a player's photo or the avatar, and how pictures of badges are
 * loaded. The test class is itself the avatar loader: it notes each id it is asked for in avatars,
 * so a test can tell what was loaded and what was not. Photos come from a small HTTP server on
 * this machine, which a test answers by hand or leaves silent. Load wraps one player into the
 * dictionary that the loader expects.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

public sealed class AvatarUIResourceLoaderTests : LoopTest, IAvatarLoader
{
    private readonly List<string> avatars = [];

    [Fact]
    public void Friends_see_a_photo()
    {
        // Port 0 lets the system pick a free one, which LocalEndpoint then tells.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var images = Load(Player("Avatar_Mei", $"http://{server.LocalEndpoint}/photo.png"), tryUseProfileImage: true);
        // Answer blocks until a client connects, so the load must already be under way.
        Answer(server, Picture.Draw(20, 10, _ => { }).EncodePng());
        Assert.True(Loop.Await(images).IsUsingProfileImage);
        // With a photo at hand, the avatar is not even asked for.
        Assert.Empty(avatars);
    }

    [Fact]
    public void A_photo_that_does_not_load_does_not_hold_up_the_game()
    {
        // This server listens but does not answer, so the request hangs. After 7 seconds the
        // loader is still waiting, and by 9 it has given up and taken the avatar.
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var images = Load(Player("Avatar_Mei", $"http://{server.LocalEndpoint}/photo.png"), tryUseProfileImage: true);
        Loop.Step(7);
        Assert.False(images.IsCompleted);
        Loop.Step(2);
        Assert.False(Loop.Await(images).IsUsingProfileImage);
        Assert.Equal(["Avatar_Mei"], avatars);
    }

    [Theory]
    [InlineData("Avatar_Mei", true, "Avatar_Mei")]
    [InlineData("Avatar_Mei", false, "Avatar_Mei")]
    [InlineData(null, false, "Default")]
    public void Without_a_photo_there_is_an_avatar(string? avatar, bool tryUseProfileImage, string expected)
    {
        // Not a usable address, so a photo can't load. The new Guid makes it unique, and a log
        // line that contains it must come from this test.
        var address = $"nowhere {Guid.NewGuid()}";
        var image = Loop.Await(Load(Player(avatar, address), tryUseProfileImage));
        Assert.False(image.IsUsingProfileImage);
        Assert.NotNull(image.Image);
        Assert.Equal([expected], avatars);
        // A failed photo is logged with its address. If photos are not wanted, the address is not
        // tried and so does not appear in the log.
        Assert.Equal(tryUseProfileImage, Logged.Exists(line => line.Contains(address)));
        Assert.Equal(avatar is null, Logged.Exists(line => line.Contains("User with id 77 had no valid equipped avatar!")));
    }

    [Fact]
    public void Each_picture_of_a_badge_is_loaded_once()
    {
        using var loader = new AvatarUIResourceLoader(this);
        // Badge_Wins comes twice but is loaded once, and the images are keyed by id. The list of
        // badges itself comes back whole and in its order.
        var badges = new[] { "Badge_Wins", "", "Badge_Friends", "Badge_Wins" }.Select(Item).ToList();
        var found = Loop.RunUntilEnd(loader.FetchAchievements(new AchievementCosmeticsData(badges), default));
        Assert.Equal(badges, found.Badges);
        Assert.Equal(["Badge_Wins", "Badge_Friends"], avatars);
        Assert.Equal(avatars, found.BadgeImages.Keys);
    }

    /// <summary>
    /// Finishes at once, so the time that passes in a test is that of the photo.
    /// </summary>
    Task<Artwork> IAvatarLoader.LoadAvatar(string id, CancellationToken ct)
    {
        avatars.Add(id);
        return Task.FromResult(new Artwork((_, _) => { }));
    }

    private static AvatarData Player(string? avatar, string address) => new(
        "Mei",
        "#mei",
        IsGuest: false,
        Position: 1,
        avatar is null ? null : Item(avatar),
        address);

    private static UserInventoryItemData Item(string contentId) =>
        new(new(1, "Mei", "", contentId, InventoryItemType.Avatar), IsEquiped: true, Amount: 1, IsNew: false);

    private static void Answer(TcpListener server, byte[] body)
    {
        using var client = server.AcceptTcpClient();
        var stream = client.GetStream();
        // Waits for the first bytes of the request, so that the answer does not come before the
        // question.
        stream.ReadAtLeast(new byte[4096], 1);
        // Content-Length tells the client where the picture ends, and the connection serves no
        // second request.
        stream.Write(Encoding.ASCII.GetBytes($"HTTP/1.1 200 OK\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n"));
        stream.Write(body);
    }

    private async Task<PublicProfileAvatar> Load(AvatarData player, bool tryUseProfileImage)
    {
        // The loader is disposed after the images have arrived, because the method awaits them
        // inside the using scope. The id 77 is the one in the log message about a missing avatar.
        using var loader = new AvatarUIResourceLoader(this);
        return (await loader.LoadAvatarOrProfileImages(new Dictionary<uint, AvatarData> { [77] = player }, tryUseProfileImage, default))[77];
    }
}
