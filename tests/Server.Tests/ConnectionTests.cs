using System.Net;
using Microsoft.AspNetCore.Connections;
using Tavorin.Zorvik.Crowd;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>However many connections somebody opens, the server goes on for all others.</summary>
public sealed class ConnectionTests
{
    [Fact(Timeout = 300_000)]
    public async Task One_network_address_cannot_take_all_connections()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows doesn't limit how many files and connections a process has open.");
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using var server = await ServerProcess.Start(data, files: 600);
        var (greedy, other) = (IPAddress.Loopback, IPAddress.Parse("127.0.0.2"));
        var idle = await Siege.Open(greedy, server.Address, 700);
        Assert.StartsWith("""{"health":"up""", await Siege.Ask(other, server.Address));
        await Assert.ThrowsAsync<HttpRequestException>(() => Siege.Ask(greedy, server.Address));

        idle.ForEach(connection => connection.Dispose());
        while (await Record.ExceptionAsync(() => Siege.Ask(greedy, server.Address)) is not null)
            await Task.Delay(10, TestContext.Current.CancellationToken);
    }

    [Theory]
    [InlineData(false, 7, "10.0.0.1 has 7 open, as many as one network address can have.")]
    [InlineData(true, 30, "30 are open, as many as this server can have.")]
    public async Task Behind_a_proxy_only_all_connections_together_are_limited(bool isBehindProxy, int most, string told)
    {
        var (time, logged) = (new ManualTime(), new List<string>());
        using var log = Log.Listen(entry => logged.AddRange(entry.Message.Contains("turned away") ? [entry.Message] : []));
        var connections = new Connections(files: 40, isBehindProxy, time);
        var (served, end) = (0, new TaskCompletionSource());
        var open = Enumerable.Range(0, 50).Select(_ => Connect()).ToList();
        Assert.Equal(most, served);
        Assert.Equal([$"Connections were turned away: {told}"], logged);
        time.Advance(60);
        await Connect();
        Assert.Equal(2, logged.Count);

        end.SetResult();
        await Task.WhenAll(open);
        await Connect();
        Assert.Equal(most + 1, served);

        Task Connect() => connections.Serve(
            new DefaultConnectionContext { RemoteEndPoint = new IPEndPoint(IPAddress.Parse("10.0.0.1"), 5000) },
            _ =>
            {
                served++;
                return end.Task;
            });
    }
}
