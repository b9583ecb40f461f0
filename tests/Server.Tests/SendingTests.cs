using System.Net;
using System.Net.Sockets;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>Senders who break the rules of HTTP, or read nothing, can fill neither the memory nor the log.</summary>
public sealed class SendingTests : IAsyncDisposable
{
    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;
    private readonly WebApplication server;

    public SendingTests() => server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data));

    public ValueTask DisposeAsync() => server.DisposeAsync();

    [Theory(Timeout = 60_000)]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Who_reads_no_pictures_or_never_completes_one_gets_no_more_but_can_play(bool sends)
    {
        await server.StartAsync(TestContext.Current.CancellationToken);
        using var web = new Web();
        var app = new ApiClient(new Configuration { BasePath = new ZorvikRemoteConfig(server.Urls.Single()).BasePath }, web);
        app.Configuration.AccessToken = (await app.Call(AuthApi.AuthGuestSignup)).AccessToken;
        var me = (await app.Call(UserApi.GetCurrentUser)).UserId;
        byte[] photo = [.. Picture.Draw(9, 9, _ => { }).EncodePng(), .. new byte[5_000_000]];
        var picture = await app.Call(UserApi.PutUserPicture.With(me, new(new MemoryStream(photo), "{}")));

        var address = new Uri(picture.Url!);
        var request = sends
            ? $"PUT {ZorvikRemoteConfig.ServicePath}/user/{me}/picture HTTP/1.1\r\nAuthorization: Bearer {app.Configuration.AccessToken}\r\nContent-Length: 5000000"
            : $"GET {address.PathAndQuery} HTTP/1.1";
        var lazy = new List<TcpClient>();
        while (await Ask() != HttpStatusCode.Conflict)
        {
            Assert.InRange(lazy.Count, 0, 500);
            lazy.Add(new TcpClient(address.Host, address.Port) { ReceiveBufferSize = 4096 });
            lazy[^1].Client.Send(Encoding.ASCII.GetBytes($"{request}\r\nHost: localhost\r\n\r\n"));
        }
        await app.Call(UserApi.UserPing);
        lazy.ForEach(one => one.Dispose());
        while (await Ask() != HttpStatusCode.OK)
            await Task.Delay(20, TestContext.Current.CancellationToken);

        async Task<HttpStatusCode> Ask()
        {
            using var browser = new HttpClient();
            using var reply = await browser.GetAsync(address, TestContext.Current.CancellationToken);
            return reply.StatusCode;
        }
    }

    [Fact(Timeout = 20_000)]
    public async Task Who_never_completes_a_request_delays_the_end_of_the_server_only_for_seconds()
    {
        await server.StartAsync(TestContext.Current.CancellationToken);
        var address = new Uri(server.Urls.Single());
        using var sender = new TcpClient(address.Host, address.Port);
        sender.Client.Send("PUT /zorvik-gateway/marketplace/v1/app/log HTTP/1.1\r\nHost: localhost\r\nContent-Length: 9\r\n\r\n{"u8);
        await Task.Delay(100, TestContext.Current.CancellationToken);
        await server.StopAsync(TestContext.Current.CancellationToken);
    }

    [Fact]
    public async Task A_network_can_open_the_event_streams_of_a_school_but_not_any_number()
    {
        var (sending, end) = (new Sending(), new TaskCompletionSource());
        var open = new List<Task>();
        // However many pictures others send or read slowly, events still arrive.
        using var pictures = sending.Count(new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Loopback } }, long.MaxValue / 2);
        while (Ask() != HttpStatusCode.Conflict)
            Assert.InRange(open.Count, 0, 5000);
        Assert.InRange(open.Count, 3000, 5000);
        end.SetResult();
        await Task.WhenAll(open);
        Assert.Equal(HttpStatusCode.OK, Ask());

        HttpStatusCode Ask()
        {
            var context = new DefaultHttpContext();
            open.Add(sending.SendEvents(context, () => end.Task));
            return (HttpStatusCode)context.Response.StatusCode;
        }
    }

    /// <summary>A sender with IPv6 could use another address for each request.</summary>
    [Theory]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:2ff:aaaa::9", true)]
    [InlineData("2001:db8:1:200::1", "2001:db8:1:300::1", false)]
    [InlineData("::ffff:192.0.2.1", "192.0.2.1", true)]
    [InlineData("192.0.2.1", "192.0.2.2", false)]
    public void All_addresses_that_a_sender_can_choose_count_as_one(string one, string other, bool isSame)
    {
        Assert.Equal(isSame, SenderAt(one) == SenderAt(other));

        static string? SenderAt(string address) =>
            Routes.SenderOf(new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Parse(address) } }.Request);
    }

    /// <summary>With an error in place of the refusal, each body that can't be read would add two kilobytes to the log.</summary>
    [Theory]
    [InlineData("PUT /zorvik-gateway/marketplace/v1/app/log", "Transfer-Encoding: chunked", "2\r\n{}\r\n0\r\n\r\n", "200 OK")]
    [InlineData("PUT /zorvik-gateway/marketplace/v1/app/log", "Transfer-Encoding: chunked", "no length\r\n", "400 Bad Request")]
    [InlineData(
        "POST /letter/new-password?user=1&code=00000000-0000-0000-0000-000000000001",
        "Content-Type: multipart/form-data\r\nContent-Length: 1", "x", "400 Bad Request")]
    public async Task A_body_needs_no_length_but_has_to_be_readable(string request, string headers, string body, string status)
    {
        await server.StartAsync(TestContext.Current.CancellationToken);
        var address = new Uri(server.Urls.Single());
        using var sender = new TcpClient(address.Host, address.Port);
        sender.Client.Send(Encoding.ASCII.GetBytes($"{request} HTTP/1.1\r\nHost: localhost\r\n{headers}\r\n\r\n{body}"));
        using var reader = new StreamReader(sender.GetStream());
        Assert.Equal($"HTTP/1.1 {status}", await reader.ReadLineAsync(TestContext.Current.CancellationToken));
    }
}
