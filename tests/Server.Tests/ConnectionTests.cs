/*
 * Besieges a server with idle, unread or unfinished connections and checks that it still answers
 * others and that its memory stays within a bound. Each test with a server starts a process of its
 * own on a new folder, because the limit of files and the measured memory belong to a whole
 * process. Siege.Open yields raw sockets, which a test holds until its checks are done, since
 * disposing them would end the siege. The last test needs no server and works on an EventStream
 * alone.
 */
using System.Net;
using System.Net.Sockets;
using System.Text;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Crowd;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>However many connections somebody opens, the server goes on for all others.</summary>
public sealed class ConnectionTests
{
    [Fact]
    public async Task One_network_address_cannot_take_all_connections()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows doesn't limit how many files and connections a process has open.");
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using var server = await ServerProcess.Start(data, files: 900);
        var idle = await Siege.Open(IPAddress.Loopback, server.Address, 700);
        Assert.StartsWith("""{"health":"up""", await Siege.Ask(IPAddress.Parse("127.0.0.2"), server.Address));
        idle.ForEach(connection => connection.Dispose());
    }

    [Fact(Timeout = 60_000)]
    public async Task Idle_connections_end_while_many_others_are_open()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows doesn't limit how many files and connections a process has open.");
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using var server = await ServerProcess.Start(data, files: 900);
        using var web = new HttpClient();
        // Without other connections the reply leaves its connection open, so a later "close" is
        // due to the 150 idle ones.
        Assert.False(await IsClosed());
        var idle = await Siege.Open(IPAddress.Loopback, server.Address, 150);
        // They wait in the system's queue until the server accepts them.
        while (!await IsClosed())
            await Task.Delay(1, TestContext.Current.CancellationToken);
        idle.ForEach(connection => connection.Dispose());

        // ConnectionClose is null if the reply lacks the header, and the comparison with true
        // counts that as open.
        async Task<bool> IsClosed() => (await web.GetAsync($"{server.Address}/service/")).Headers.ConnectionClose == true;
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
            // Once the buffers are full, the send blocks until its timeout of 100 ms throws, and
            // the exception is dropped because both outcomes are fine. The devices offer 300 x 1
            // MB, twice the growth of 150 MB that is allowed below.
            Record.Exception(() => device.Send(new byte[1_000_000]));
        }
        await Task.Delay(1000, TestContext.Current.CancellationToken);
        Assert.InRange(server.Memory, 0, before + 150_000_000);
        devices.ForEach(device => device.Dispose());
    }

    /// <summary>All connections come from the proxy. They count for the devices that they are for.</summary>
    [Fact]
    public async Task One_device_behind_a_proxy_cannot_take_all_connections()
    {
        Assert.SkipWhen(OperatingSystem.IsWindows(), "Windows doesn't limit how many files and connections a process has open.");
        var data = Directory.CreateTempSubdirectory("server").FullName;
        using var server = await ServerProcess.Start(data, files: 900, isBehindProxy: true);
        var others = await Listen("10.0.0.2", 20);
        var greedy = await Listen("10.0.0.1", 400);
        Assert.DoesNotContain(others, IsClosed);
        // Of the 400, at least 100 must be closed to make room, and at least 100 must stay open.
        Assert.InRange(greedy.Count(IsClosed), 100, 300);
        others.Concat(greedy).ToList().ForEach(connection => connection.Dispose());

        // As a proxy does, this connects when there is a request.
        async Task<List<Socket>> Listen(string device, int count)
        {
            var connections = new List<Socket>();
            while (connections.Count < count)
            {
                var connection = Assert.Single(await Siege.Open(IPAddress.Loopback, server.Address, 1));
                connections.Add(connection);
                connection.Send(Encoding.ASCII.GetBytes(
                    $"GET {ZorvikRemoteConfig.ServicePath}/message/events/one HTTP/1.1\r\nHost: localhost\r\nX-Forwarded-For: {device}\r\n\r\n"));
                // Waits until the server has answered this request, so it has dealt with the
                // device's header before the next connection opens.
                connection.Receive(new byte[1000]);
            }
            return connections;
        }

        static bool IsClosed(Socket connection)
        {
            try
            {
                // Poll also says yes when data has arrived. So what was sent is read away first,
                // and only a read of 0 bytes means that the server has ended the connection.
                while (connection.Poll(0, SelectMode.SelectRead))
                {
                    if (connection.Receive(new byte[1000]) == 0)
                        return true;
                }
                return false;
            }
            catch (SocketException)
            {
                return true;
            }
        }
    }

    /// <summary>Thousands of photos may be on their way at a time, and some never arrive.</summary>
    [Fact(Timeout = 60_000)]
    public async Task A_photo_takes_no_memory_until_it_is_complete()
    {
        using var server = await ServerProcess.Start(Directory.CreateTempSubdirectory("server").FullName);
        var guest = server.App((await server.App().Call(AuthApi.AuthGuestSignup)).AccessToken!);
        var me = (await guest.Call(UserApi.GetCurrentUser)).UserId;
        // Measured after the first requests, so what the server loads for them doesn't count as
        // growth.
        var before = server.Memory;
        var devices = await Siege.Open(IPAddress.Loopback, server.Address, 30);
        foreach (var device in devices)
        {
            // The line break before the closing quotes isn't part of the text. It takes two empty
            // lines to end the header with one.
            device.Send(Encoding.ASCII.GetBytes(
                $"""
                PUT {ZorvikRemoteConfig.ServicePath}/user/{me}/picture HTTP/1.1
                Host: localhost
                Authorization: Bearer {guest.Configuration.AccessToken}
                Content-Length: 5000000


                """.ReplaceLineEndings("\r\n")));
            // 100,000 bytes are missing, so no photo is complete. Together 30 x 4.9 MB have been
            // sent, about twice the 75 MB allowed below.
            device.Send(new byte[4_900_000]);
        }
        Assert.InRange(server.Memory, 0, before + 75_000_000);
        byte[] photo = [.. Picture.Draw(9, 9, _ => { }).EncodePng(), .. new byte[1_000_000]];
        var kept = await guest.Call(UserApi.PutUserPicture.With(me, new(new MemoryStream(photo), "{}")));
        using var web = new HttpClient();
        Assert.Equal(photo, await web.GetByteArrayAsync(kept.Url, TestContext.Current.CancellationToken));
        devices.ForEach(device => device.Dispose());
    }

    [Fact]
    public async Task Of_the_events_for_a_slow_device_only_the_last_of_each_kind_wait()
    {
        var (events, ct) = (new EventStream(), TestContext.Current.CancellationToken);
        // Event 6 is the only invitation, and 7 replaces the friend events 1 to 5. TakeAll also
        // empties the stream, so 8 comes alone afterwards.
        for (var id = 1; id <= 7; id++)
            events.Add(new ServiceEvent(id, $"{id}", id == 6 ? "invitation" : "friend", ""));
        Assert.Equal([6L, 7], (await events.TakeAll(ct)).Select(one => one.Id));
        events.Add(new ServiceEvent(8, "8", "friend", ""));
        Assert.Equal([8L], (await events.TakeAll(ct)).Select(one => one.Id));
    }
}
