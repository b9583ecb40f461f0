/*
 * Brings servers into trouble and checks what they tell about it in the health reply, in the log
 * or in the exception that stops their start. Nearly all servers run inside the test process
 * through BackendHost.Create, so a test can hand them settings, listen to their log and stop them.
 * The test framework makes a new object for each test case, which gives each its own data folder.
 * Open and Execute change the database beside a running server, WaitFor polls the health until it
 * has the expected status, and Hurry makes timers short enough to wait for.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Configuration;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Crowd;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>The operator of a server learns how it is doing, and what to do if it can't start.</summary>
[Collection(nameof(HealthTests))] // SharedLinkTests makes its server log the same, and so mustn't run beside this.
public sealed class HealthTests
{
    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;

    [Theory]
    [InlineData("--games", false, "UDP port {0}: ")]
    [InlineData("--voices", false, "UDP port {0}: ")]
    [InlineData("", true, "This game server can't report to the backend.")]
    [InlineData("", true, "This game server can't report to the backend.", "77")]
    public async Task A_server_without_games_or_voices_says_so(string takenOption, bool isPasswordWrong, string problem, string? lastReport = null)
    {
        // Port 0 lets the system choose a port, and this socket holds it until the test ends, so
        // the server can't bind it.
        using var other = new UdpClient(0, AddressFamily.InterNetworkV6);
        var taken = ((IPEndPoint)other.Client.LocalEndPoint!).Port;
        // Only the option under test gets the taken port. In the cases with an empty option both
        // ports are free, and the wrong password is the only trouble.
        var (games, voices) = (takenOption == "--games" ? taken : Ports.FindFree(), takenOption == "--voices" ? taken : Ports.FindFree());
        // The name of the file contains the port for games, so the port is chosen first. The file
        // must be there before the server is made.
        if (lastReport is not null)
            File.WriteAllText(Path.Combine(data, $"reports-{games}.txt"), lastReport);
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--data", data, "--games", $":{games}", "--voices", $":{voices}"],
            isPasswordWrong ? new ServiceSettings(data) { GameServer = "games:another" } : null);
        await server.StartAsync();

        // WaitFor has no limit of its own, so a server that never reports trouble would hang the
        // test without this one.
        var told = await WaitFor(server, HttpStatusCode.ServiceUnavailable).WaitAsync(TimeSpan.FromSeconds(30));
        // With two dollar signs only double braces are filled in, and the single ones belong to
        // the JSON. Only the beginning is compared, because more text can follow the port.
        Assert.StartsWith($$"""{"health":"down","problem":"{{string.Format(problem, taken)}}""", told);
    }

    [Fact]
    public async Task A_server_that_cannot_write_says_so_until_it_can()
    {
        var outbox = Path.Combine(data, "outbox");
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend", "--outbox", outbox], new ServiceSettings(data) { Time = new Hurry() });
        // This throws unless the folder exists and is empty, so Create must have made it already.
        // A file then takes its name, and no letter can be written below it.
        Directory.Delete(outbox);
        File.WriteAllText(outbox, "This is a letter.");
        await server.StartAsync();
        Assert.Equal("""{"health":"down","problem":"The outbox can't be written."}""", await WaitFor(server, HttpStatusCode.ServiceUnavailable));
        // The test doesn't make the folder again, so the server has to get by without help to be
        // up again.
        File.Delete(outbox);
        Assert.StartsWith("""{"health":"up""", await WaitFor(server, HttpStatusCode.OK));
    }

    [Fact(Timeout = 60_000)]
    public async Task A_backend_without_a_game_server_says_so_but_is_not_down()
    {
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data) { GameServer = "games:secret", Time = new Hurry() });
        await server.StartAsync();
        // The status is 200 with and without a game server, so the whole text is compared. The
        // loop goes on until the text changes or the test's timeout cancels it.
        while (await WaitFor(server, HttpStatusCode.OK) != """{"health":"up","problem":"No game server is running."}""")
            await Task.Delay(1, TestContext.Current.CancellationToken);

        // Name and password are the two halves of the GameServer setting above, split at the
        // colon.
        var settings = new Configuration { BasePath = new ZorvikRemoteConfig(server.Urls.Single()).BasePath, Username = "games", Password = "secret" };
        var account = new ServerAccount(new ApiClient(settings, new Web()));
        await account.Try(GameserverApi.PutGameServer.With(new() { Id = Guid.NewGuid(), Address = ":7777" }));
        while (await WaitFor(server, HttpStatusCode.OK) != """{"health":"up"}""")
            await Task.Delay(1, TestContext.Current.CancellationToken);
    }

    [Fact]
    public async Task A_mistake_in_the_notices_is_logged_soon_though_no_app_asks_for_them()
    {
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data) { Time = new Hurry() });
        await server.StartAsync();
        // The listener may see the message more than once. TrySetResult ignores repetitions, where
        // SetResult would throw.
        var logged = new TaskCompletionSource();
        using var log = Log.Listen(entry =>
        {
            // The listener gets other entries too, so the message is recognised by this test's own
            // folder and the wrong key.
            if (entry.Message.StartsWith(data) && entry.Message.Contains("\"hosts\""))
                logged.TrySetResult();
        });
        File.WriteAllText(Path.Combine(data, "notices.json"), """{"hosts":{}}""");
        await logged.Task.WaitAsync(TimeSpan.FromSeconds(30));
    }

    [Fact]
    public async Task A_proxy_that_the_server_does_not_know_of_is_told_once()
    {
        await using var server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data));
        await server.StartAsync();
        // Requests are handled on other threads than the test's, so entries can arrive while the
        // test reads them.
        var logged = new ConcurrentQueue<string>();
        using var log = Log.Listen(entry => logged.Enqueue(entry.Message));
        using var proxy = new HttpClient { BaseAddress = new Uri(server.Urls.Single()) };
        // A request without the header comes first, to show that the advice is due to the header
        // and not to just any request.
        await proxy.GetStringAsync("/service/");
        Assert.DoesNotContain(logged, IsAboutProxy);
        // A default header goes along with both requests that follow, and yet only one line may be
        // logged.
        proxy.DefaultRequestHeaders.Add("X-Forwarded-For", "203.0.113.7");
        await proxy.GetStringAsync("/service/");
        await proxy.GetStringAsync("/service/");
        Assert.Single(logged, IsAboutProxy);

        static bool IsAboutProxy(string line) => line.Contains("ASPNETCORE_FORWARDEDHEADERS_ENABLED=true");
    }

    [Theory]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    public async Task A_server_that_fails_says_why_and_one_that_is_stopped_has_not_failed(bool fails, int code)
    {
        var (time, logged) = (new Hurry(), new List<string>());
        // Keeps only entries with the text that Hurry throws, so whatever else is logged doesn't
        // disturb the count.
        using var log = Log.Listen(entry => logged.AddRange(entry.Message.Contains(Hurry.Trouble) ? [entry.Message] : []));
        await using var server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data) { Time = time });
        await server.StartAsync();
        // The clock fails only after the start, so the failure hits a running server and not
        // StartAsync.
        time.Fails = fails;
        if (!fails)
            server.Lifetime.StopApplication();
        Assert.Equal(code, await BackendHost.WaitForEnd(server).WaitAsync(TimeSpan.FromSeconds(30)));
        // The code serves as the count too: a failure ends with 1 and one entry, a stop with 0 and
        // none.
        Assert.Equal(code, logged.Count);
    }

    [Fact]
    public async Task A_server_whose_database_is_locked_says_so_until_a_change_is_saved()
    {
        await using var server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend", "--data", data]);
        await server.StartAsync();
        using (var other = Open())
        {
            // BEGIN IMMEDIATE takes SQLite's write lock at once, though nothing is changed. It
            // lasts until the connection is disposed at the end of the block.
            Execute(other, "BEGIN IMMEDIATE");
            // A second server meets the lock at the same time as the request to the first. Its
            // result is awaited inside the block, while the lock is still held.
            var next = Task.Run(() => StartIn(data), TestContext.Current.CancellationToken);
            Assert.Equal(HttpStatusCode.Conflict, await Post(server, "guest_signup"));
            Assert.Equal("Another program has locked the database.", await next);
            Assert.Equal(
                """{"health":"down","problem":"Another program has locked the database."}""",
                await WaitFor(server, HttpStatusCode.ServiceUnavailable));
        }
        // This changes nothing, so it doesn't show that the database can be written.
        await Post(server, "logout");
        Assert.Equal(HttpStatusCode.ServiceUnavailable, await Ask(server));
        // The lock is gone, and this signup is a change that gets saved. Only after it may the
        // health be up again.
        Assert.Equal(HttpStatusCode.OK, await Post(server, "guest_signup"));
        await WaitFor(server, HttpStatusCode.OK);
    }

    [Fact]
    public async Task A_server_whose_database_gets_damaged_says_so_even_if_some_changes_can_still_be_saved()
    {
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend"], new ServiceSettings(data) { GameServer = "games:secret" });
        await server.StartAsync();
        using (var other = Open())
        {
            // Moves all changes from the log into the main file and empties the log. Otherwise
            // SQLite could read an intact copy of the page from there, and the damage below would
            // go unnoticed.
            Execute(other, "PRAGMA wal_checkpoint(TRUNCATE)");
            using (var file = File.Open($"{data}/backend.db", FileMode.Open, FileAccess.Write, FileShare.ReadWrite))
            {
                // SQLite counts pages from 1, so page 5 would begin at 4096 x 4 = 16384. The
                // scalar is a boxed long and must be cast as such before the calculation.
                file.Position = 4096 * ((long)Execute(other, "SELECT rootpage FROM sqlite_schema WHERE name = 'user_item'")! - 1);
                file.Write(new byte[4096]);
            }
            // After a change by another program, the server reads the file anew.
            Execute(other, "UPDATE sqlite_sequence SET seq = 20000 WHERE name = 'user'");
        }
        Assert.Equal(HttpStatusCode.Conflict, await Post(server, "guest_signup"));

        using var games = new HttpClient { DefaultRequestHeaders = { Authorization = new("Basic", Convert.ToBase64String("games:secret"u8)) } };
        // GetStringAsync throws unless the request succeeds, so this one must work in spite of the
        // damage. Its success must not turn the health back to up.
        await games.GetStringAsync($"{server.Urls.Single()}{ZorvikRemoteConfig.ServicePath}/auth/jwt/client-credentials-token");
        Assert.Equal(
            """{"health":"down","problem":"The database is damaged. Put a copy in its place."}""",
            await WaitFor(server, HttpStatusCode.ServiceUnavailable));
    }

    [Theory]
    [InlineData("--port")]
    [InlineData("--http_ports")]
    public async Task A_server_listens_where_it_is_told(string option)
    {
        var port = Ports.FindFree();
        await using var server = BackendHost.Create([option, $"{port}", "--only", "backend", "--data", data]);
        await server.StartAsync();
        // Both options must lead to exactly one address. Only its port is compared, not its host.
        Assert.Equal(port, new Uri(Assert.Single(server.Urls)).Port);
    }

    /// <summary>Containers with the .NET SDK set ASPNETCORE_HTTP_PORTS to nothing.</summary>
    [Fact]
    public void An_empty_setting_counts_as_none()
    {
        var given = new ConfigurationBuilder().AddInMemoryCollection([new("http_ports", "")]).Build();
        // The empty text leads to the default port 8080 and not to an error. Once "urls" is given,
        // there is no WebPort at all.
        Assert.Equal((ushort)8080, new Options(given, new ServiceSettings(data)).WebPort);
        given["urls"] = "http://127.0.0.1:0";
        Assert.Null(new Options(given, new ServiceSettings(data)).WebPort);
    }

    /// <summary>
    /// Each line is split at its blanks and put after a valid --data, so the second case ends with
    /// an option without a value. Create itself must throw, before anything is started. The port
    /// 70000 is a number, but above the highest port, 65535.
    /// </summary>
    [Theory]
    [InlineData("--dta /srv", "no option \"--dta\"")]
    [InlineData("games", "no option \"games\"")]
    [InlineData("--data", "--data needs a value")]
    [InlineData("--outbox=", "--outbox needs a value")]
    [InlineData("--content /none", "--content needs a folder")]
    [InlineData("--cameras 2", "--cameras can only be")]
    [InlineData("--port http", "--port needs a port")]
    [InlineData("--http_ports abc", "--http_ports needs a port")]
    [InlineData("--http_ports 8080;abc", "--http_ports needs a port")]
    [InlineData("--urls http://127.0.0.1:abc", "--urls needs a port")]
    [InlineData("--urls http://[::1]:0;http://[::1]:abc", "and \"http://[::1]:abc\" has none")]
    [InlineData("--Kestrel:Endpoints:Web:Url http://localhost:70000", "--Kestrel:Endpoints:Web:Url needs a port")]
    [InlineData("--games games.example", "--games needs a port")]
    [InlineData("--only games --cameras on", "Give --cameras to the server with --only backend")]
    [InlineData("--only backend --games :7777", "Give --games and --voices to the servers with --only games")]
    public void A_wrong_option_is_named(string line, string told) =>
        Assert.Contains(told, Assert.Throws<ArgumentException>(() => BackendHost.Create(["--data", data, .. line.Split(' ')])).Message);

    [Fact]
    public async Task Game_servers_need_no_more_than_a_password()
    {
        using var server = await ServerProcess.Start(data);
        // No guest or user signs up first. The call carries nothing but the name and the password.
        var games = server.App();
        (games.Configuration.Username, games.Configuration.Password) = ("gameserver", ServerProcess.GamesPassword);
        Assert.NotNull((await games.Call(AuthApi.GetClientCredentialToken)).AccessToken);
    }

    [Fact]
    public async Task A_database_that_cannot_be_used_is_named_with_a_remedy()
    {
        var damaged = Directory.CreateDirectory(Path.Combine(data, "damaged")).FullName;
        // Plain text lacks the header of an SQLite file, so the database can't be opened.
        File.WriteAllText(Path.Combine(damaged, "backend.db"), "This is a letter.");
        Assert.Contains($"{Path.Combine(damaged, "backend.db")} is damaged. Put a copy in its place", await StartIn(damaged));

        // Null means that the server started and ended well. It leaves a sound database behind,
        // whose version is raised next.
        Assert.Null(await StartIn(data));
        using (var database = Open())
            Execute(database, "PRAGMA user_version = 1000");
        Assert.Contains($"{Path.Combine(data, "backend.db")} is from a newer version", await StartIn(data));
    }

    [Fact]
    public async Task A_server_whose_port_is_taken_leaves_the_database_to_the_one_that_has_it()
    {
        using var older = new TcpListener(IPAddress.Loopback, 0);
        older.Start();
        await using var server = BackendHost.Create(["--urls", $"http://{older.LocalEndpoint}", "--data", data, "--games", $":{Ports.FindFree()}"]);
        await Assert.ThrowsAsync<IOException>(() => server.StartAsync());
        // The port must be taken before the database is opened. If that order changed, files would
        // appear here although the start failed.
        Assert.Empty(Directory.GetFiles(data));
    }

    /// <summary>Starts a server in a folder, and ends it. Yields what it says if it can't start.</summary>
    private static async Task<string?> StartIn(string folder)
    {
        // Only an InvalidOperationException counts as an answer, and any other failure ends the
        // test. The server is disposed before the method returns, so the next one can have the
        // folder.
        try
        {
            await using var server = BackendHost.Create(["--urls", "http://127.0.0.1:0", "--only", "backend", "--data", folder]);
            await server.StartAsync();
            return null;
        }
        catch (InvalidOperationException error)
        {
            // Who follows that advice begins with an empty server.
            Assert.DoesNotContain("--data", error.Message);
            return error.Message;
        }
    }

    /// <summary>
    /// Yields the status even for a refusal, instead of throwing, so tests can compare it.
    /// </summary>
    private static async Task<HttpStatusCode> Post(WebApplication server, string request)
    {
        using var web = new HttpClient();
        using var reply = await web.PostAsync($"{server.Urls.Single()}{ZorvikRemoteConfig.ServicePath}/auth/{request}", null);
        return reply.StatusCode;
    }

    /// <summary>
    /// Looks at the health just once, to show that it has not changed, where WaitFor would go on
    /// until it has.
    /// </summary>
    private static async Task<HttpStatusCode> Ask(WebApplication server)
    {
        using var web = new HttpClient();
        using var health = await web.GetAsync($"{server.Urls.Single()}/service/anything");
        return health.StatusCode;
    }

    private static object? Execute(SqliteConnection database, string sql)
    {
        using var command = database.CreateCommand();
        command.CommandText = sql;
        return command.ExecuteScalar();
    }

    private SqliteConnection Open()
    {
        // Without pooling, Dispose really closes the connection and gives up its locks. A pooled
        // one would keep the file open.
        var database = new SqliteConnection($"Data Source={data}/backend.db;Pooling=False");
        database.Open();
        return database;
    }

    /// <summary>Waits until the server reports its health with this status.</summary>
    private static async Task<string> WaitFor(WebApplication server, HttpStatusCode status)
    {
        using var web = new HttpClient { BaseAddress = new Uri(server.Urls.Single()) };
        // Ends only with the wanted status or when the test is cancelled, so a caller needs a time
        // limit to fail sooner.
        while (true)
        {
            using var health = await web.GetAsync("/service/anything", TestContext.Current.CancellationToken);
            if (health.StatusCode == status)
                return await health.Content.ReadAsStringAsync();
            await Task.Delay(1);
        }
    }

    /// <summary>All timers run a thousand times as fast.</summary>
    private sealed class Hurry : TimeProvider
    {
        public const string Trouble = "Nobody knows what day it is.";

        public bool Fails { get; set; }

        /// <summary>
        /// Only timers are hurried. The clock shows the real time, until Fails makes each question
        /// for it throw.
        /// </summary>
        public override DateTimeOffset GetUtcNow() => Fails ? throw new NotSupportedException(Trouble) : base.GetUtcNow();

        /// <summary>
        /// A timer set to one minute fires after 60 ms.
        /// </summary>
        public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period) =>
            base.CreateTimer(callback, state, dueTime / 1000, period / 1000);
    }
}
