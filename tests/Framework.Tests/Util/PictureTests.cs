/*
 * Checks how pictures are fetched over HTTP, with a listener in the test itself as the server, and
 * how colours are written in hex. The constructor starts the listener and collects log messages in
 * a queue; Answered plays the server for a single request, and Dispose ends both.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Nimbrel.Tests.Util;

public sealed class PictureTests : IDisposable
{
    /// <summary>
    /// 20 by 10, so the aspect ratio must come out as 2.
    /// </summary>
    private static readonly byte[] Wide = Picture.Draw(20, 10, _ => { }).EncodePng();

    /// <summary>
    /// Port 0 lets the system choose a free port, which is known only after Start.
    /// </summary>
    private readonly TcpListener server = new(IPAddress.Loopback, 0);
    private readonly ConcurrentQueue<string> logged = new();
    private readonly IDisposable listening;

    public PictureTests()
    {
        server.Start();
        listening = Log.Listen(entry => logged.Enqueue(entry.Message));
    }

    private string Address => $"http://{server.LocalEndpoint}/picture.png";

    public void Dispose()
    {
        listening.Dispose();
        server.Dispose();
    }

    [Fact]
    public async Task A_picture_is_fetched()
    {
        var picture = await Answered("200 OK", Wide);
        Assert.Equal(2, picture.AspectRatio());
    }

    [Theory]
    [InlineData("200 OK")]
    [InlineData("404 Not Found")]
    public async Task A_download_that_is_no_picture_is_logged_and_gives_none(string status)
    {
        // Both a good status with a body that can't be decoded and an error status must give null,
        // for which AspectRatio answers 1.
        var picture = await Answered(status, "<html>"u8.ToArray());
        Assert.Null(picture);
        Assert.Equal(1, picture.AspectRatio());
        Assert.Contains(logged, line => line.EndsWith($", URL:{Address}"));
    }

    [Fact]
    public async Task A_server_that_is_not_there_is_logged_with_its_address()
    {
        // Taken before Stop, after which the listener no longer reports its chosen port.
        var address = Address;
        server.Stop();
        Assert.Null(await TextureUtil.GetRemoteTexture(address));
        Assert.Null(await TextureUtil.GetRemoteTexture("no address"));
        Assert.Contains(logged, line => line.EndsWith($", URL:{address}"));
        // The same failure that GetRemoteTexture logs and turns into null is thrown by
        // DownloadFile.
        await Assert.ThrowsAsync<DownloadException>(() => DownloadUtil.DownloadFile(address));
    }

    /// <summary>
    /// Values are limited to 0 to 1, then scaled to 255 and rounded: 0.1 gives 25.5 and so 1A, 7
    /// gives FF.
    /// </summary>
    [Theory]
    [InlineData(1, 1, 1, 1, "FFFFFFFF")]
    [InlineData(1, 0, 0, 0.5f, "FF000080")]
    [InlineData(7, -1, 0.1f, 0, "FF001A00")]
    public void A_colour_is_written_for_a_colour_tag(float r, float g, float b, float a, string hex) =>
        Assert.Equal(hex, new Color(r, g, b, a).ToHex());

    private async Task<Picture?> Answered(string status, byte[] body)
    {
        // Not awaited yet, because the request can't finish before the lines below have accepted
        // and answered it.
        var fetching = TextureUtil.GetRemoteTexture(Address);
        using var client = await server.AcceptTcpClientAsync();
        var stream = client.GetStream();
        await stream.ReadAtLeastAsync(new byte[4096], 1);
        await stream.WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nContent-Length: {body.Length}\r\nConnection: close\r\n\r\n"));
        await stream.WriteAsync(body);
        return await fetching;
    }
}
