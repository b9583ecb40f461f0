using System.Net;
using System.Net.Sockets;
using System.Text;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Http;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>Senders who break the rules of HTTP, or read nothing, can fill neither the memory nor the log.</summary>
public sealed class SendingTests : IAsyncDisposable
{
    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;
    private readonly WebApplication server;

    public SendingTests() => server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data));

    public ValueTask DisposeAsync() => server.DisposeAsync();

    [Fact]
    public async Task Who_never_completes_a_request_delays_the_end_of_the_server_only_for_seconds()
    {
        await server.StartAsync(TestContext.Current.CancellationToken);
        var address = new Uri(server.Urls.Single());
        using var sender = new TcpClient(address.Host, address.Port);
        sender.Client.Send("PUT /zorvik-gateway/marketplace/v1/app/log HTTP/1.1\r\nHost: localhost\r\nContent-Length: 9\r\n\r\n{"u8);
        await Task.Delay(100, TestContext.Current.CancellationToken);
        await server.StopAsync(TestContext.Current.CancellationToken).WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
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

    /// <summary>A form can have a thousand empty files, and each would take 64 KB. So the page behind a link in a letter reads none.</summary>
    [Fact]
    public async Task A_form_with_files_is_not_read()
    {
        var reply = await Ask(
            "POST /letter/new-password?user=1&code=00000000-0000-0000-0000-000000000001",
            "Content-Type: multipart/form-data; boundary=x\r\nContent-Length: 60000", "--x\r\n");
        Assert.Equal("HTTP/1.1 200 OK", reply);
    }

    /// <summary>With an error in place of the refusal, each body that can't be read would add two kilobytes to the log.</summary>
    [Theory]
    [InlineData("PUT /zorvik-gateway/marketplace/v1/app/log", "Transfer-Encoding: chunked", "2\r\n{}\r\n0\r\n\r\n", "200 OK")]
    [InlineData("PUT /zorvik-gateway/marketplace/v1/app/log", "Transfer-Encoding: chunked", "no length\r\n", "400 Bad Request")]
    [InlineData(
        "POST /letter/new-password?user=1&code=00000000-0000-0000-0000-000000000001",
        "Content-Type: application/x-www-form-urlencoded\r\nTransfer-Encoding: chunked", "no length\r\n", "400 Bad Request")]
    public async Task A_body_needs_no_length_but_has_to_be_readable(string request, string headers, string body, string status) =>
        Assert.Equal($"HTTP/1.1 {status}", await Ask(request, headers, body));

    /// <summary>Sends a request, and yields the first line of the reply.</summary>
    private async Task<string?> Ask(string request, string headers, string body)
    {
        await server.StartAsync(TestContext.Current.CancellationToken);
        var address = new Uri(server.Urls.Single());
        using var sender = new TcpClient(address.Host, address.Port);
        sender.Client.Send(Encoding.ASCII.GetBytes($"{request} HTTP/1.1\r\nHost: localhost\r\n{headers}\r\n\r\n{body}"));
        using var reader = new StreamReader(sender.GetStream());
        return await reader.ReadLineAsync(TestContext.Current.CancellationToken);
    }
}
