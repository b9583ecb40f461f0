using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

public sealed class AvatarUIResourceLoaderTests : IAvatarLoader, IDisposable
{
    private readonly ConcurrentQueue<string> lines = new();
    private readonly List<string> avatars = [];
    private readonly IDisposable listening;

    public AvatarUIResourceLoaderTests() => listening = Log.Listen(entry => lines.Enqueue(entry.Message));

    public void Dispose() => listening.Dispose();

    [Fact]
    public async Task Friends_see_a_photo()
    {
        using var server = new TcpListener(IPAddress.Loopback, 0);
        server.Start();
        var images = Load(Player("Avatar_Mei", $"http://{server.LocalEndpoint}/photo.png"), tryUseProfileImage: true);
        await Answer(server, Picture.Draw(20, 10, _ => { }).EncodePng());
        Assert.True((await images).IsUsingProfileImage);
        Assert.Empty(avatars);
    }

    [Theory]
    [InlineData("Avatar_Mei", true, "Avatar_Mei")]
    [InlineData("Avatar_Mei", false, "Avatar_Mei")]
    [InlineData(null, false, "Default")]
    public async Task Without_a_photo_there_is_an_avatar(string? avatar, bool tryUseProfileImage, string expected)
    {
        var address = $"nowhere {Guid.NewGuid()}";
        var image = await Load(Player(avatar, address), tryUseProfileImage);
        Assert.False(image.IsUsingProfileImage);
        Assert.NotNull(image.Image);
        Assert.Equal([expected], avatars);
        Assert.Equal(tryUseProfileImage, lines.Any(line => line.Contains(address)));
        Assert.Equal(avatar is null, lines.Any(line => line.StartsWith("User with id 77 had no valid equipped avatar!")));
    }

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
        avatar is null ? null : new(new(1, "Mei", "", avatar, InventoryItemType.Avatar), IsEquiped: true, Amount: 1, IsNew: false),
        address);

    private static async Task Answer(TcpListener server, byte[] body)
    {
        using var client = await server.AcceptTcpClientAsync();
        var stream = client.GetStream();
        await stream.ReadAtLeastAsync(new byte[4096], 1);
        await stream.WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 200 OK\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n"));
        await stream.WriteAsync(body);
    }

    private async Task<PublicProfileAvatar> Load(AvatarData player, bool tryUseProfileImage)
    {
        using var loader = new AvatarUIResourceLoader(this);
        return (await loader.LoadAvatarOrProfileImages(new Dictionary<uint, AvatarData> { [77] = player }, tryUseProfileImage, default))[77];
    }
}
