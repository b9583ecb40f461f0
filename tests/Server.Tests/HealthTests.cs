using System.Net;
using System.Net.Sockets;
using Microsoft.Data.Sqlite;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>Whoever runs a server learns how it is doing, and what to do when it can't start.</summary>
public sealed class HealthTests : IDisposable
{
    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;

    public void Dispose() => Directory.Delete(data, recursive: true);

    [Fact]
    public async Task A_server_says_that_it_is_up_unless_nobody_can_play_there()
    {
        using var other = new UdpClient(0, AddressFamily.InterNetworkV6);
        var taken = ((IPEndPoint)other.Client.LocalEndPoint!).Port;
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--data", data, "--games", $":{taken}", "--voices", $"{Ports.FindFree()}"]);
        await server.StartAsync();
        using var web = new HttpClient { BaseAddress = new Uri(server.Urls.Single()) };
        HttpResponseMessage health;
        // It finds out on another thread.
        while ((health = await web.GetAsync("/service/")).IsSuccessStatusCode)
        {
            Assert.Equal("""{"health":"up"}""", await health.Content.ReadAsStringAsync());
            await Task.Delay(1);
        }
        Assert.Equal(HttpStatusCode.ServiceUnavailable, health.StatusCode);
        Assert.StartsWith($$"""{"health":"down","problem":"UDP port {{taken}}: """, await health.Content.ReadAsStringAsync());

        await using var backend = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--data", data, "--only", "backend"]);
        await backend.StartAsync();
        Assert.Equal("""{"health":"up"}""", await web.GetStringAsync($"{backend.Urls.Single()}/service/anything"));
    }

    [Theory]
    [InlineData("--dta /srv", "no option \"--dta\"")]
    [InlineData("games", "no option \"games\"")]
    [InlineData("--data", "--data needs a value")]
    [InlineData("--port http", "--port needs a port")]
    [InlineData("--games games.example", "--games needs a port")]
    [InlineData("--only backend --games :7777", "Give --games and --voices to the servers with --only games")]
    public void An_option_that_cannot_be_meant_is_named(string line, string told) =>
        Assert.Contains(told, Assert.Throws<ArgumentException>(() => BackendHost.Create(["--data", data, .. line.Split(' ')])).Message);

    [Fact]
    public void A_database_that_cannot_be_used_is_named_with_a_way_out()
    {
        var damaged = Directory.CreateDirectory(Path.Combine(data, "damaged")).FullName;
        File.WriteAllText(Path.Combine(damaged, "backend.db"), "This is a letter.");
        Assert.Contains($"{damaged}/backend.db is damaged. Put a copy in its place", Start(damaged));

        Assert.Null(Start(data));
        using (var connection = new SqliteConnection($"Data Source={data}/backend.db;Pooling=False"))
        {
            connection.Open();
            using var change = connection.CreateCommand();
            change.CommandText = "PRAGMA user_version = 1000";
            change.ExecuteNonQuery();
        }
        Assert.Contains($"{data}/backend.db is from a newer version", Start(data));

        static string? Start(string folder)
        {
            try
            {
                using var server = (IDisposable)BackendHost.Create(["--only", "backend", "--data", folder]);
                return null;
            }
            catch (InvalidOperationException error)
            {
                Assert.Contains("--data", error.Message);
                return error.Message;
            }
        }
    }
}
