using System.Diagnostics;
using System.Globalization;
using System.Net;
using System.Net.Sockets;

namespace Tavorin.Zorvik.Crowd;

/// <summary>Opens so many connections from one network address that a server would have no file left for others.</summary>
internal static class Siege
{
    private const int Files = 4000;

    /// <summary>Measures how long others wait for an answer meanwhile. It fails if there is none.</summary>
    public static async Task Measure(TextWriter output)
    {
        var data = Directory.CreateTempSubdirectory("siege").FullName;
        try
        {
            using var server = await ServerProcess.Start(data, Files);
            var idle = await Open(IPAddress.Loopback, server.Address, 2 * Files);
            var taken = new List<double>();
            while (taken.Count < 100)
            {
                var start = Stopwatch.GetTimestamp();
                await Ask(IPAddress.Parse("127.0.0.2"), server.Address);
                taken.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
            }
            output.WriteLine(string.Create(
                CultureInfo.InvariantCulture,
                $"| an answer, while another network address opens {idle.Count} connections | {taken.Order().ElementAt(taken.Count / 2):0} |"));
            idle.ForEach(connection => connection.Dispose());
        }
        finally
        {
            Directory.Delete(data, recursive: true);
        }
    }

    /// <summary>Opens connections that send nothing.</summary>
    /// <param name="from">An address of this machine.</param>
    /// <param name="server">The server's address.</param>
    /// <param name="count">How many of them. Those that the server turns away at once are left out.</param>
    public static async Task<List<Socket>> Open(IPAddress from, string server, int count)
    {
        var idle = new List<Socket>();
        for (var i = 0; i < count; i++)
        {
            try
            {
                idle.Add(await Connect(from, new Uri(server), CancellationToken.None));
            }
            catch (SocketException error) when (error.SocketErrorCode == SocketError.ConnectionReset)
            {
                // The server has turned this one away already.
            }
        }
        return idle;
    }

    /// <summary>Asks how the server is doing, on a connection of its own.</summary>
    public static async Task<string> Ask(IPAddress from, string server)
    {
        using var web = new HttpClient(new SocketsHttpHandler
        {
            ConnectCallback = async (_, ct) => new NetworkStream(await Connect(from, new Uri(server), ct), ownsSocket: true),
        });
        web.Timeout = TimeSpan.FromMinutes(1);
        return await web.GetStringAsync($"{server}/service/");
    }

    private static async Task<Socket> Connect(IPAddress from, Uri server, CancellationToken ct)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        socket.Bind(new IPEndPoint(from, 0));
        await socket.ConnectAsync(IPAddress.Parse(server.Host), server.Port, ct);
        return socket;
    }
}
