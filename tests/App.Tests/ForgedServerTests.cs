/*
 * Puts the app's backend access in front of a raw TCP server that answers with whatever bytes a
 * test wants. Answer has to be started first and is left waiting for the connection while the app
 * makes its request. It is awaited last, so errors on the server's side are seen too.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>An app whose server wants to do it harm.</summary>
public sealed class ForgedServerTests : IDisposable
{
    private readonly TcpListener server = new(IPAddress.Loopback, Ports.FindFree());
    private readonly CancellationTokenSource end = new();

    public ForgedServerTests() => server.Start();

    private BackendAccess App => BackendAccess.To(Path.GetTempPath(), $"http://{server.LocalEndpoint}");

    /// <summary>
    /// Cancelling comes first, so that an Answer still waiting for a caller or writing to one ends
    /// before its listener goes.
    /// </summary>
    public void Dispose()
    {
        end.Cancel();
        server.Dispose();
        end.Dispose();
    }

    [Fact]
    public async Task An_event_without_an_end_is_not_collected()
    {
        var sent = 0;
        var sending = Answer("200 OK\r\nContent-Type: text/event-stream", async app =>
        {
            var letters = new byte[1 << 16];
            Array.Fill(letters, (byte)'a');
            // Sends one line without a break in pieces of 64 KiB, up to 64 MiB. An app that
            // collected it all would let the loop finish.
            for (; sent < 64 << 20; sent += letters.Length)
                await app.WriteAsync(letters, end.Token);
        });
        await Assert.ThrowsAsync<InvalidDataException>(() => App.Events("token", _ => { }, end.Token));
        // The app has closed the connection, so a write fails. What was sent by then, including
        // bytes still in buffers, has to be at most 32 MiB.
        await Assert.ThrowsAnyAsync<IOException>(() => sending);
        Assert.InRange(sent, 0, 32 << 20);
    }

    [Fact]
    public async Task A_request_is_not_led_elsewhere()
    {
        using var home = new TcpListener(IPAddress.Loopback, Ports.FindFree());
        home.Start();
        // A 307 asks for the same method and body at the new address, so following it would hand
        // over the name and password.
        var sending = Answer($"307 Temporary Redirect\r\nLocation: http://{home.LocalEndpoint}/reset", _ => Task.CompletedTask);
        var refusal = await Assert.ThrowsAsync<HttpRequestException>(() => App.Client.Call(AuthApi.AuthLoginOAuth2.With(new() { Username = "ada", Password = "secret" })));
        Assert.Equal(HttpStatusCode.TemporaryRedirect, refusal.StatusCode);
        // Not even a connection was made to the other address.
        Assert.False(home.Pending());
        await sending;
    }

    /// <summary>Answers the next request.</summary>
    private async Task Answer(string head, Func<NetworkStream, Task> write)
    {
        using var caller = await server.AcceptTcpClientAsync(end.Token);
        await using var app = caller.GetStream();
        // One read of up to 4096 bytes is enough, since the content of the request doesn't matter.
        _ = await app.ReadAsync(new byte[4096], end.Token);
        // The head is the status and any headers, without the last line break. No length is given,
        // so the body lasts until the connection is closed, which happens when this method ends.
        await app.WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {head}\r\nConnection: close\r\n\r\n"), end.Token);
        await write(app);
    }
}
