using System.Net;
using System.Text;
using Microsoft.AspNetCore.Connections;
using Tavorin.Zorvik.Backend.Client;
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

    [Fact(Timeout = 60_000)]
    public async Task What_a_device_sends_and_nobody_reads_takes_little_memory()
    {
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using var server = await ServerProcess.Start(data);
        var before = server.Memory;
        var devices = await Siege.Open(IPAddress.Loopback, server.Address, 300);
        foreach (var device in devices)
        {
            device.Send(Encoding.ASCII.GetBytes($"GET {ZorvikRemoteConfig.ServicePath}/message/events/one HTTP/1.1\r\nHost: localhost\r\n\r\n"));
            device.SendTimeout = 100;
            Record.Exception(() => device.Send(new byte[1_000_000]));
        }
        await Task.Delay(1000, TestContext.Current.CancellationToken);
        Assert.InRange(server.Memory - before, 0, 150_000_000);
        devices.ForEach(device => device.Dispose());
    }

    [Fact]
    public async Task Many_networks_together_cannot_take_all_connections_either()
    {
        var connections = new Connections(most: 30, isBehindProxy: false, new ManualTime());
        var greedy = Enumerable.Range(0, 60).Select(i => Connect($"2001:db8:0:{i % 6}00::1")).ToList();
        var others = Enumerable.Range(0, 6).Select(i => Connect($"10.0.0.{i % 3}")).ToList();
        Assert.All(others, other => Assert.False(other.IsCompleted));
        await Task.WhenAll(greedy[..6]);
        Assert.Equal(30, greedy.Concat(others).Count(one => !one.IsCompleted));

        Task Connect(string address)
        {
            var connection = new DefaultConnectionContext { RemoteEndPoint = new IPEndPoint(IPAddress.Parse(address), 5000) };
            return connections.Serve(connection, async one =>
            {
                var end = new TaskCompletionSource();
                using var closed = one.ConnectionClosed.Register(end.SetResult);
                await end.Task;
            });
        }
    }

    [Theory]
    [InlineData(false, 7, "10.0.0.1 has 7 open, as many as one network address can have.")]
    [InlineData(true, 30, "30 are open, as many as this server can have.")]
    public async Task Behind_a_proxy_only_all_connections_together_are_limited(bool isBehindProxy, int most, string told)
    {
        var (time, logged) = (new ManualTime(), new List<string>());
        using var log = Log.Listen(entry => logged.AddRange(entry.Message.Contains("turned away") ? [entry.Message] : []));
        var connections = new Connections(most: 30, isBehindProxy, time);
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
