using System.Collections.Concurrent;
using System.Runtime.Versioning;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Crowd;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>Changes that were answered with success survive accidents. Real processes have them here.</summary>
public sealed class AccidentTests
{
    private readonly string data = Directory.CreateTempSubdirectory("server").FullName;

    /// <summary>The tokens of the guests whose names were saved, with these names.</summary>
    private readonly ConcurrentDictionary<string, string> saved = new();
    private int names;

    [Fact]
    public async Task Two_servers_on_one_database_and_the_death_of_one_lose_nothing()
    {
        // Both find an empty folder, and begin to make the tables.
        var servers = await Task.WhenAll(ServerProcess.Start(data), ServerProcess.Start(data));
        using var first = servers[0];
        using var second = servers[1];
        var guests = Enumerable.Range(0, 8).Select(i => SignUpGuests(servers[i % 2], 200)).ToList();

        while (saved.Count < 100)
            await Task.Delay(1);
        first.Kill();
        await Task.WhenAll(guests);

        await CheckSaved(second);
    }

    [Fact]
    public async Task A_full_disk_is_reported_and_saved_data_stays()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux can limit how long the files of a running process get.");
        using var server = await ServerProcess.Start(data);
        server.LimitFiles(new FileInfo(Path.Combine(data, "backend.db-wal")).Length + 200_000);

        var refusal = await Assert.ThrowsAsync<ApiException>(() => SignUpGuests(server, 1000));
        Assert.Equal("NOT_SAVED", ErrorOf(refusal));
        Assert.NotEmpty(saved);
        await CheckSaved(server);
        // A photo fails while it arrives, before the database has it.
        var guest = server.App(saved.Keys.First());
        var id = (await guest.Call(UserApi.GetCurrentUser)).UserId;
        using var photo = new MemoryStream(new byte[4_000_000]);
        Assert.Equal("NOT_SAVED", ErrorOf(await Assert.ThrowsAsync<ApiException>(
            () => guest.Call(UserApi.PutUserPicture.With(id, new InlineObjectDTO(photo, null))))));

        // The operator frees some space.
        server.LimitFiles(1_000_000_000);
        await SignUpGuests(server, saved.Count + 1);
        await CheckSaved(server);
    }

    /// <summary>
    /// Without its lock, another program that has copied the database takes itself for the last user, and deletes the log with all later changes.
    /// </summary>
    [Fact, UnsupportedOSPlatform("macOS")]
    public async Task A_server_that_was_started_anew_keeps_its_lock_on_the_database()
    {
        Assert.SkipWhen(OperatingSystem.IsMacOS(), ".NET can't lock a part of a file there.");
        (await ServerProcess.Start(data)).Dispose();
        using var server = await ServerProcess.Start(data);
        // This is where SQLite locks a file that is being read.
        using var file = File.Open(Path.Combine(data, "backend.db"), FileMode.Open, FileAccess.ReadWrite, FileShare.ReadWrite);
        Assert.Throws<IOException>(() => file.Lock(0x40000002, 510));
    }

    private static string? ErrorOf(ApiException refusal) => Assert.IsType<ServiceExceptionDTO>(refusal.ErrorContent).Error;

    /// <summary>Signs up one guest after the other, until there are enough or the server is gone.</summary>
    private async Task SignUpGuests(ServerProcess server, int enough)
    {
        try
        {
            while (saved.Count < enough)
            {
                var app = server.App((await server.App().Call(AuthApi.AuthGuestSignup)).AccessToken!);
                var name = $"No.{Interlocked.Increment(ref names)}";
                var id = (await app.Call(UserApi.GetCurrentUser)).UserId;
                await app.Call(UserApi.SetUserDisplayName.With(id, new() { DisplayName = name }));
                saved[app.Configuration.AccessToken!] = name;
            }
        }
        catch (HttpRequestException error) when (error.StatusCode is null)
        {
        }
    }

    private async Task CheckSaved(ServerProcess server)
    {
        foreach (var (token, name) in saved)
            Assert.Equal(name, (await server.App(token).Call(UserApi.GetCurrentUser)).DisplayName);
    }
}
