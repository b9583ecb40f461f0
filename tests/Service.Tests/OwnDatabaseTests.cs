/*
 * Checks that the database in an app's folder keeps its accounts through damage, loss, an
 * exchanged file or the work of an older version. Each call of Start stands for a start of the
 * app: it makes a new service on the same folder, lets it mend the database and yields a client.
 * Between starts, tests change backend.db or its copy in the folder "earlier", through Damage or
 * by writing to the files. SignIn then shows whether an account still works, and Open reads the
 * tables past the service. Some tests go on using a client from before a restart.
 */
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Service.Data;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>The database of an app's own backend. Nobody looks after it, and all that its user has is in there.</summary>
public sealed class OwnDatabaseTests
{
    private const string Ada = "ada@example.org";

    /// <summary>
    /// xUnit makes a new instance of the class for each test case, so no case sees the files of
    /// another.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("service").FullName;

    private string DatabasePath => Path.Combine(folder, "backend.db");

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Only_a_server_ends_a_session_that_was_not_used_for_years(bool isWithinApp)
    {
        await using var service = await TestService.Start(Door.InProcess, settings => settings with { IsWithinApp = isWithinApp });
        var ada = await service.Person();
        service.Time.Advance(3 * 365 * 24 * 3600);
        // This sign-in and the clean-up that comes with it leave the older session alone.
        await service.App().Call(AuthApi.AuthGuestSignup);
        // Not awaited yet, because the two cases want different ends of the same call: the user
        // within an app, and a refusal on a server.
        var answer = ada.App.Call(UserApi.GetCurrentUser);
        if (isWithinApp)
            Assert.Equal(ada.Id, (await answer).UserId);
        else
            Assert.Equal(HttpStatusCode.Unauthorized, (HttpStatusCode)(await Assert.ThrowsAsync<ApiException>(() => answer)).ErrorCode);
    }

    [Fact]
    public async Task After_damage_to_any_one_page_all_accounts_and_nearly_all_else_are_there_again()
    {
        // The page size must match that of the database file, since the loop below cuts the file
        // into pieces of this length.
        const int Page = 4096, Guests = 50;
        // Refers to the user table of the query around it, so it fits only into statements that
        // select from user.
        const string HasItems = "EXISTS (SELECT 1 FROM user_item WHERE user_id = user.id)";
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "old")));
        for (var i = 0; i < Guests; i++)
            await app.Call(AuthApi.AuthGuestSignup);
        await SignIn(app, password: "old");
        // The change of password makes an outdated account visible: one with the old password is
        // not counted below.
        await app.Call(AuthApi.DoPasswordUpdate.With(new() { CurrentPassword = "old", NewPassword = "pw", NewPasswordRepeated = "pw" }));
        var ada = (await app.Call(UserApi.GetCurrentUser)).UserId;
        // A picture that can be read, followed by 20480 random bytes. The row therefore spans
        // several pages, and a loss in any of them would change the content.
        byte[] photo = [.. TestService.Photo(9, 9).EncodePng(), .. RandomNumberGenerator.GetBytes(5 * Page)];
        await app.Call(UserApi.PutUserPicture.With(ada, new(new MemoryStream(photo), "{}")));
        // So many rows that the table takes up more than one page. Otherwise a lost page could
        // only cost all of them or none.
        for (var i = 0; i < 300; i++)
            await app.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }));
        string password;
        using (var data = Open())
            password = data.QuerySingle<string>("SELECT password FROM user WHERE email = @Ada", new { Ada });
        var sound = File.ReadAllBytes(DatabasePath);
        // The first two are sums over all rounds, while the games are kept for each round, because
        // their number may differ.
        var (users, guests, games) = (0, 0, new List<long>());
        var pages = sound.Length / Page;
        for (var page = 0; page < pages; page++)
        {
            // Each round starts from the sound bytes, so that just one page is damaged at a time.
            // The rest of the folder is not reset and stays as the round before has left it.
            var damaged = sound.ToArray();
            DamagedFile.LostPart.CopyTo(damaged, page * Page);
            File.WriteAllBytes(DatabasePath, damaged);
            Start();
            using (var data = Open())
            {
                Assert.Equal("ok", data.ExecuteScalar<string>("PRAGMA integrity_check"));
                Assert.Empty(data.Query("PRAGMA foreign_key_check"));
                users += data.ExecuteScalar<int>($"SELECT COUNT(*) FROM user WHERE email = @Ada AND password = @password AND {HasItems}", new { Ada, password });
                // The join gives a row for each session, so a guest counts only if account,
                // session and items have all survived.
                guests += data.ExecuteScalar<int>($"SELECT COUNT(*) FROM user JOIN session ON user_id = user.id WHERE email IS NULL AND {HasItems}");
                // Holds for an empty result, too. The picture may be lost, but one that is there
                // must be complete.
                Assert.All(data.Query<byte[]>("SELECT content FROM picture"), content => Assert.Equal(photo, content));
                games.Add(data.ExecuteScalar<long>("SELECT COUNT(*) FROM solo_result"));
            }
        }
        // One Ada and 50 guests for each page: a file of 60 pages must give 60 and 3000. A single
        // account lost in a single round makes a sum too small.
        Assert.Equal((pages, pages * Guests), (users, guests));
        // Damage in the middle of a long table costs only some of its rows.
        Assert.Contains(games, count => count is > 100 and < 300);

        File.WriteAllBytes(DatabasePath, sound);
        await SignIn(Start());
    }

    [Fact]
    public async Task Accounts_are_there_again_after_their_file_was_emptied()
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        File.WriteAllText(DatabasePath, "");
        // There was only one start before the loss, so the sign-up itself must have led to a copy
        // of the account.
        await SignIn(Start());
    }

    /// <summary>Programs that keep the folders of several devices alike do so.</summary>
    [Fact]
    public async Task Accounts_stay_though_another_program_takes_the_file_away_and_puts_a_new_one_in_its_place()
    {
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        var copy = $"{DatabasePath}.copy";
        File.Copy(DatabasePath, copy);
        File.Delete(DatabasePath);
        // The backend must refuse instead of beginning a new database. A new file would also make
        // the move below fail, as that does not overwrite.
        await Assert.ThrowsAsync<ApiException>(() => app.Call(AuthApi.AuthGuestSignup));
        File.Move(copy, DatabasePath);
        // The service from before the exchange still runs. Its change has to reach the file that
        // is there now, which only a new start can show.
        await app.Call(AuthApi.AuthSignup.With(new("bob@example.org", "pw")));
        app = Start();
        await SignIn(app);
        await SignIn(app, "bob@example.org");
    }

    [Fact]
    public async Task A_new_file_that_comes_during_a_change_is_not_damaged_by_it()
    {
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        // Holds Ada alone, while the copy made below also has the 50 guests. The number of users
        // later tells which of the two files is there.
        var before = File.ReadAllBytes(DatabasePath);
        for (var i = 0; i < 50; i++)
            await app.Call(AuthApi.AuthGuestSignup);
        var copy = $"{DatabasePath}.copy";
        File.Copy(DatabasePath, copy);
        File.WriteAllBytes(DatabasePath, before);

        var writing = new Lock();
        var database = new Database(folder, isWithinApp: true, writing);
        Task next;
        // The test holds the lock that it has given to the database, so that the file is exchanged
        // while a change is still open.
        lock (writing)
        {
            using var data = database.Open();
            using var change = data.BeginTransaction();
            data.Execute("CREATE TABLE photo (content); INSERT INTO photo VALUES (randomblob(6000000))");
            File.Move(copy, DatabasePath, overwrite: true);
            // Another thread opens the database in the middle of this. The wait gives it 200
            // milliseconds to do harm and goes on even if it isn't done.
            next = Task.Run(() => database.Open().Dispose());
            next.Wait(200);
            change.Commit();
        }
        // Awaited only after the lock is free. C# allows no await within a lock, and an opening
        // that waits for the lock could not end there.
        await next;
        using var anew = Open();
        // Ada and the 50 guests make 51. The new file must be there whole, without pages from the
        // change to the one before it.
        Assert.Equal(("ok", 51), (anew.ExecuteScalar<string>("PRAGMA integrity_check"), anew.ExecuteScalar<int>("SELECT COUNT(*) FROM user")));
    }

    /// <summary>On a full disk, it would stay there half.</summary>
    [Fact]
    public void Nothing_of_a_copy_is_written_before_all_of_it_is_known()
    {
        using var copy = Database.OpenAlone(DatabasePath);
        using var change = copy.BeginTransaction();
        // Six million bytes are more than SQLite's page cache holds by default, and what doesn't
        // fit would go to the file before the commit.
        copy.Execute("CREATE TABLE photo (content); INSERT INTO photo VALUES (randomblob(6000000))");
        // Length throws if there is no file, so this also checks that opening has made one. The
        // change is never committed and is rolled back at the end.
        Assert.Equal(0, new FileInfo(DatabasePath).Length);
    }

    /// <summary>Older versions don't know of the copy.</summary>
    [Fact]
    public async Task The_last_account_stays_closed_if_an_older_version_has_closed_it()
    {
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        Start();
        var earlier = Path.Combine(folder, "earlier", "backend.db");
        // Kept from before the account is closed and put back afterwards, which leaves the copy as
        // if a version that doesn't know of it had closed the account.
        var copy = File.ReadAllBytes(earlier);
        await SignIn(app);
        await app.Call(AuthApi.DisableAccount.With((await app.Call(UserApi.GetCurrentUser)).UserId));
        File.WriteAllBytes(earlier, copy);
        // This start sees a sound database without accounts beside a copy that still has one. It
        // must take the closing as meant, or the next start would bring Ada back.
        Start();
        File.WriteAllText(DatabasePath, "");
        app = Start();
        await Assert.ThrowsAsync<ApiException>(() => SignIn(app));
    }

    [Fact]
    public async Task An_account_that_an_older_version_has_closed_does_not_take_the_place_of_a_new_one_with_its_address()
    {
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "old")));
        var earlier = Path.Combine(folder, "earlier", "backend.db");
        var copy = File.ReadAllBytes(earlier);
        await SignIn(app, password: "old");
        await app.Call(AuthApi.DisableAccount.With((await app.Call(UserApi.GetCurrentUser)).UserId));
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        File.WriteAllBytes(earlier, copy);
        // The damage makes the next start mend the database, with a copy that has the closed
        // account under the same address. Only the new account has the password "pw".
        Damage("session");
        await SignIn(Start());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Accounts_that_have_lost_their_items_stay_if_the_copy_is_damaged_too_or_missing(bool isMissing)
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        Start();
        // The user table itself stays whole. The accounts must not be dropped just because their
        // items can be found nowhere.
        Damage("user_item");
        if (isMissing)
            Directory.Delete(Path.Combine(folder, "earlier"), recursive: true);
        else
            File.WriteAllText(Path.Combine(folder, "earlier", "backend.db"), "This is a letter.");
        await SignIn(Start());
    }

    [Fact]
    public async Task Accounts_that_have_lost_only_their_items_get_those_of_the_copy_and_stay_as_they_are()
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        await Start().Call(AuthApi.AuthSignup.With(new("bob@example.org", "pw")));
        // Written past the service after the last sign-up. The 777 shows later whether the user's
        // row was kept or replaced by that of the copy.
        using (var data = Open())
            data.Execute("UPDATE user SET hard_coins = 777");
        Damage("user_item");
        var app = Start();
        await SignIn(app, "bob@example.org");
        // Ada signs in last, because the client keeps only the latest token and the next call asks
        // for the current user.
        await SignIn(app);
        var ada = await app.Call(UserApi.GetCurrentUser);
        Assert.Equal(777, ada.UserCurrencies!.HardCoins);
        Assert.Contains(ada.UserInventoryItems!, item => item.Active);
    }

    /// <summary>Such as from the failing disk of the last computer. Accounts have the same numbers on each device.</summary>
    [Fact]
    public async Task A_damaged_database_from_another_device_keeps_its_accounts()
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        var old = File.ReadAllBytes(DatabasePath);
        // Takes the copy away, too. The next start then makes the database of another device,
        // whose guest gets the number that Ada has on hers.
        Directory.Delete(folder, recursive: true);
        var guest = await Start().Call(AuthApi.AuthGuestSignup);
        File.WriteAllBytes(DatabasePath, old);
        Damage("solo_result");
        var app = Start();
        await SignIn(app);
        // The copy in this folder belongs to the other device. If its sessions were joined to the
        // rescued accounts by number, the guest's token would open Ada's.
        await Assert.ThrowsAsync<ApiException>(() => app.Call(AuthApi.RefreshTokens.With(new() { RefreshToken = guest.RefreshToken })));
    }

    [Fact]
    public async Task A_database_that_is_damaged_while_another_app_uses_it_does_not_replace_its_copy()
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        Start();
        using (var other = Open())
        {
            // The checkpoint moves the change from the log into the file and empties the log.
            // Otherwise a newer page in the log could hide the damage.
            other.Execute("PRAGMA journal_mode = WAL; UPDATE user SET hard_coins = 777; PRAGMA wal_checkpoint(TRUNCATE)");
            Damage("user");
            // The other connection is still open during this start. The damaged state must not get
            // into the copy, which the last start needs for the sign-in.
            Start();
        }
        await SignIn(Start());
    }

    /// <summary>Such as on a full disk.</summary>
    [Fact]
    public async Task An_app_that_can_make_no_copy_of_its_database_starts_without()
    {
        // A file has the name that the folder of the copy needs, so the folder can't be made.
        File.WriteAllText(Path.Combine(folder, "earlier"), "This is no folder.");
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        await SignIn(Start());
    }

    [Fact]
    public async Task A_closed_account_is_in_no_file_any_more_also_after_damage_and_the_others_stay()
    {
        var app = Start();
        await app.Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        await app.Call(AuthApi.AuthSignup.With(new("bob@example.org", "pw")));
        // Cuts a piece as long as a page off the end, so the file is shorter than its own header
        // says.
        using (var file = File.OpenWrite(DatabasePath))
            file.SetLength(file.Length - DamagedFile.LostPart.Length);
        app = Start();
        await SignIn(app);
        // Shows that the search does find the address as long as the account is there. Without
        // that, the empty list below would prove little.
        Assert.Equal(3, FindFiles().Count);
        await app.Call(AuthApi.DisableAccount.With((await app.Call(UserApi.GetCurrentUser)).UserId));
        Assert.Empty(FindFiles());
        File.WriteAllText(DatabasePath, "");
        await SignIn(Start(), "bob@example.org");

        // Reads the raw bytes as Latin-1, where each byte is one character. So it also finds an
        // address that is left in the unused space of a database.
        List<string> FindFiles() =>
            [.. Directory.GetFiles(folder, "*", SearchOption.AllDirectories).Where(file => File.ReadAllText(file, Encoding.Latin1).Contains(Ada))];
    }

    [Fact]
    public async Task An_account_that_cannot_be_closed_because_of_damage_costs_nobody_the_copy()
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        var app = Start();
        await SignIn(app);
        // Asked before the damage, so that the closing is the first call to meet the damaged
        // table.
        var ada = (await app.Call(UserApi.GetCurrentUser)).UserId;
        Damage("user_item");
        await Assert.ThrowsAsync<ApiException>(() => app.Call(AuthApi.DisableAccount.With(ada)));
        // Now the account can only come from the copy, so the failed closing must not have removed
        // it there.
        File.WriteAllText(DatabasePath, "");
        await SignIn(Start());
    }

    /// <summary>A disk may lose a single write. If the index still has a user's old address, the right password seems to be wrong.</summary>
    [Fact]
    public async Task An_index_without_the_last_change_is_made_anew()
    {
        const int Page = 4096;
        await Start().Call(AuthApi.AuthSignup.With(new("old@example.org", "pw")));
        var before = File.ReadAllBytes(DatabasePath);
        int index;
        using (var data = Open())
        {
            data.Execute("UPDATE user SET email = @Ada", new { Ada });
            // SQLite counts pages from 1 and the offsets below from 0: root page 5 gives index 4,
            // which begins at byte 16384.
            index = data.ExecuteScalar<int>("SELECT rootpage FROM sqlite_schema WHERE name = 'sqlite_autoindex_user_2'") - 1;
        }
        var after = File.ReadAllBytes(DatabasePath);
        // Puts the index page from before the change into the file from after it. Each page is
        // sound by itself, but the table has the new address and the index the old one.
        before.AsSpan(index * Page, Page).CopyTo(after.AsSpan(index * Page));
        File.WriteAllBytes(DatabasePath, after);
        await SignIn(Start());
    }

    /// <summary>The app tells its user that all that could be rescued is there again, once there is a file in this place.</summary>
    [Fact]
    public void A_damaged_database_that_cannot_be_replaced_stays_as_it_is()
    {
        Start();
        // This number is in the header at the beginning of the file, so it outlasts the clearing
        // of the second half.
        using (var data = Open())
            data.Execute("PRAGMA user_version = 1000");
        var damaged = File.ReadAllBytes(DatabasePath);
        damaged.AsSpan(damaged.Length / 2).Clear();
        File.WriteAllBytes(DatabasePath, damaged);
        Start();
        Assert.Equal(damaged, File.ReadAllBytes(DatabasePath));
        // GetFiles throws if the folder is missing, so it must be there and empty.
        Assert.Empty(Directory.GetFiles(Path.GetDirectoryName(ZorvikService.DamagedIn(folder))!));
    }

    [Fact]
    public async Task A_file_that_is_no_database_makes_way_for_a_new_one_and_is_kept()
    {
        File.WriteAllText(DatabasePath, "This is a letter.");
        var app = Start();
        Assert.Equal("This is a letter.", File.ReadAllText(ZorvikService.DamagedIn(folder)));
        app.Configuration.AccessToken = (await app.Call(AuthApi.AuthGuestSignup)).AccessToken;
        // A second start must leave the new database in place: the guest's token, from before it,
        // has to work afterwards.
        Start();
        Assert.True((await app.Call(UserApi.GetCurrentUser)).Guest);
    }

    /// <summary>Older versions have begun a log of the last changes beside the database, which isn't safe in a folder on another machine.</summary>
    [Theory]
    [InlineData(false, "delete")]
    [InlineData(true, "wal")]
    public async Task The_database_of_an_older_version_gives_up_its_log_as_soon_as_no_other_app_uses_it(bool isInUse, string mode)
    {
        await Start().Call(AuthApi.AuthSignup.With(new(Ada, "pw")));
        using var older = Open();
        older.Execute("PRAGMA journal_mode = WAL; UPDATE user SET hard_coins = 777");
        // Closing the last connection empties the log, but the file stays marked for one. The
        // start has to change that mode, which it can't while another connection is open.
        if (!isInUse)
            older.Close();
        await SignIn(Start());
        using var data = Open();
        Assert.Equal((mode, 777), (data.ExecuteScalar<string>("PRAGMA journal_mode"), data.ExecuteScalar<int>("SELECT hard_coins FROM user")));
    }

    /// <summary>Starts the backend as an app does. Yields a client without a user.</summary>
    private ApiClient Start()
    {
        var service = new ZorvikService(new ServiceSettings(folder) { IsWithinApp = true, PasswordRounds = 1 });
        service.MendDatabase();
        return new(new Configuration { BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath }, new Web(new InProcess(service)));
    }

    /// <summary>
    /// Stores the token in the client for its next calls. If the sign-in is refused, the exception
    /// comes before that and an earlier token stays.
    /// </summary>
    private static async Task SignIn(ApiClient app, string email = Ada, string password = "pw") => app.Configuration.AccessToken =
        (await app.Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = password }))).AccessToken;

    /// <summary>Damages the first page of a table.</summary>
    private void Damage(string table)
    {
        using var data = Open();
        var page = data.ExecuteScalar<int>("SELECT rootpage FROM sqlite_schema WHERE name = @table", new { table });
        // The connection above is still open, and so may be others, hence the sharing for reading
        // and writing.
        using var file = new FileStream(DatabasePath, FileMode.Open, FileAccess.Write, FileShare.ReadWrite);
        file.Position = (page - 1) * DamagedFile.LostPart.Length;
        file.Write(DamagedFile.LostPart);
    }

    private SqliteConnection Open()
    {
        // Without pooling, disposing really closes the file. A pooled connection would keep it
        // open while the tests replace or delete it.
        var data = new SqliteConnection($"Data Source={DatabasePath};Pooling=False");
        data.Open();
        return data;
    }
}
