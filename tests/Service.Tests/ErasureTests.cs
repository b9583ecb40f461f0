/*
 * Checks that the data of closed or long unused accounts disappears from the tables and also from
 * the bytes of the database files. A test starts its own service, leaves data through API calls or
 * SQL, then closes an account or moves the clock of the service on, in seconds. Mentions then
 * searches the columns of all tables but SQLite's own for the number of the user, also inside
 * longer text, and Files searches what lies on the disk, where deleted content can outlive its
 * row. Where erasing depends on time, a request follows each move of the clock before the result
 * is checked.
 */
using System.Text;
using Dapper;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Tests;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>Nothing is left of a user who is erased.</summary>
public class ErasureTests
{
    /// <summary>
    /// Distinctive enough to be searched for in the raw bytes of the files. It is also registered a
    /// second time, to show that erasing has freed it.
    /// </summary>
    private const string Address = "ada.lovelace@example.org";

    /// <summary>
    /// Both doors run the same steps with a member. A guest has neither an address nor friends
    /// here, so the third case covers only the traces that one person can leave alone.
    /// </summary>
    [Theory]
    [InlineData(Door.InProcess, false)]
    [InlineData(Door.Http, false)]
    [InlineData(Door.Http, true)]
    public async Task A_closed_account_is_erased_at_once(Door door, bool isGuest)
    {
        await using var service = await Start(door);
        var ada = isGuest ? await Of(await service.Guest()) : await service.Member(Address);
        // An empty array makes LeaveTraces skip all that needs other people, and the loop over
        // friends below does nothing.
        var friends = isGuest ? [] : new[] { await service.Person(), await service.Person(), await service.Person() };
        var photo = await LeaveTraces(ada, friends);
        // The photo must be there before the account is closed, or the failed download below would
        // prove nothing.
        Assert.NotEmpty(await service.Web.Bytes(photo));

        await ada.App.Call(AuthApi.DisableAccount.With(ada.Id));

        // The token that was good for closing the account must be refused right after it. Photo
        // and profile are then asked for from outside, without that token.
        Assert.Equal("Unauthorized", await Refusal(ada.App.Call(UserApi.UserPing)));
        await Assert.ThrowsAsync<DownloadException>(() => service.Web.Bytes(photo));
        Assert.Equal("NOT_FOUND", await Refusal(service.App().Call(UserApi.GetUserPublicProfile.With(ada.Id))));
        foreach (var friend in friends)
        {
            // The three friends stand for a friendship, a request sent by ada and a request sent
            // to her. Checking all lists of all three also finds a row that was removed for one
            // side only.
            Assert.Empty(await friend.App.Call(UserApi.GetFriends.With(friend.Id)));
            Assert.Empty((await friend.App.Call(UserApi.GetFriendRequestsInbox.With(friend.Id))).Invites!);
            Assert.Empty((await friend.App.Call(UserApi.GetFriendRequestsOutbox.With(friend.Id))).Invites!);
        }
        // This connection is given back before the files are read, because an open read could keep
        // erased content in them, as the next test shows.
        using (var data = service.OpenDatabase())
            Assert.Empty(Mentions(data, ada.Id));
        // The files contain nothing of it, either.
        var left = Files(service);
        // Searching bytes finds what a query can't: text left in freed pages or in a journal after
        // its row was deleted. "Countess" is the display name that LeaveTraces has set.
        Assert.All([Address, "Countess", "A photo"], text => Assert.DoesNotContain(text, left));
        // The address is free for a new account, which begins with nothing of the old one.
        var next = await service.Member(Address);
        // The number must not be given out again, or anything that still refers to the old account
        // would point to the new one.
        Assert.NotEqual(ada.Id, next.Id);
        Assert.Null((await next.App.Call(UserApi.GetCurrentUser)).DisplayName);
    }

    /// <summary>
    /// A reader with an open transaction must keep seeing the old state, so the erased text can't
    /// leave the files until it ends. Both ways of catching up are tried: a restart, and a request
    /// some seconds later.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task What_was_erased_leaves_the_files_as_soon_as_nobody_reads_them(bool isRestarted)
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Member(Address), await service.Person());
        using var data = service.OpenDatabase();
        // A deferred transaction starts reading only with its first query, so it is the call of
        // Mentions that holds on to the state before the erasure. Without that query the address
        // could vanish at once.
        using (data.BeginTransaction(deferred: true))
        {
            Assert.NotEmpty(Mentions(data, ada.Id));
            await ada.App.Call(AuthApi.DisableAccount.With(ada.Id));
            await bob.App.Call(UserApi.UserPing);
            Assert.Contains(Address, Files(service));
        }
        if (isRestarted)
            await service.Restart();
        else
            service.Time.Advance(5);
        // Gives the running or restarted service a request to act on, now that the reader is gone.
        await bob.App.Call(UserApi.UserPing);
        Assert.DoesNotContain(Address, Files(service));
    }

    [Fact]
    public async Task Friends_and_people_with_an_open_request_hear_at_once_of_a_closed_account()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, friend, asked, asking) = (await service.Person(), await service.Person(), await service.Person(), await service.Person());
        await Befriend(friend, ada);
        // The two open requests go in opposite directions, so both the receiver and the sender of
        // a request are covered besides the friend.
        await ada.App.Call(UserApi.SendFriendRequest.With(ada.Id, asked.Id));
        await asking.App.Call(UserApi.SendFriendRequest.With(asking.Id, ada.Id));
        Person[] others = [friend, asked, asking];
        // The devices are registered only after the friendship and the requests, so closing the
        // account is the only action between this and listening. The number of the user serves as
        // the name of the device.
        foreach (var other in others)
            await other.App.Call(PushApi.SaveClientDeviceToken.With(new($"{other.Id}")));

        await ada.App.Call(AuthApi.DisableAccount.With(ada.Id));

        foreach (var other in others)
        {
            // Listening begins after the event was sent. With 0 as the last event seen, the
            // service has to deliver what it has kept since.
            await using var events = await service.Listen($"{other.Id}", last: 0);
            Assert.Equal("efriendinviteaccepted", (await events.Next()).Event);
        }
    }

    [Fact]
    public async Task A_request_whose_sender_is_erased_meanwhile_finds_nothing()
    {
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        // Foreign keys are switched off for this connection only, so that deleting the user
        // neither takes along nor is stopped by rows that refer to it, such as the session.
        using var data = service.OpenDatabase();
        // The token is still good, as it was for a request that has waited since.
        data.Execute("PRAGMA foreign_keys = OFF; DELETE FROM user");

        Assert.Equal("NOT_FOUND", await Refusal(ada.App.Call(LegalApi.LegalSignPrivacy.With(ada.Id))));
        Assert.Equal("NOT_FOUND", await Refusal(ada.App.Call(UserApi.GetUserPreferences.With(ada.Id))));
    }

    /// <summary>
    /// The cases are an account that stays, one closed by its user, and one closed by the host. The
    /// first shows that the rest of the test also holds without any erasure.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    [InlineData(true, true)]
    public async Task A_game_that_still_runs_counts_for_the_others_without_the_name_of_the_erased_user(bool isClosed, bool byHost = false)
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Member(Address), await service.Person());
        foreach (var person in new[] { ada, bob })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        // Gin rummy needs two players, so with the second one the lobby has a room, which either
        // of them can ask for.
        var room = (await bob.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        using var data = service.OpenDatabase();
        // Gives ada a rating that the result of the game has to take into account and that has to
        // be gone afterwards.
        data.Execute("INSERT INTO rating (game_id, user_id, rating) VALUES (@GinRummy, @Id, 1000)", new { Games.GinRummy, ada.Id });

        await service.GameServer().Call(GameserverApi.EventStartedGame.With(room));
        if (isClosed)
        {
            await service.CloseAccount(ada, byHost);
            service.Time.Advance(10);
            // The seat must keep the number of ada while the game runs, because the report of the
            // end names its players by number. Only the name and the address are gone by now.
            var seat = (await bob.App.Call(RoomApi.GetRoom.With(room))).Players!.Joined!.Single(seat => seat.UserId == ada.Id);
            Assert.Equal(("Player", UserStatusEnumDTO.Offline), (seat.User!.DisplayName, seat.User.UserStatus));
            Assert.Null(data.ExecuteScalar<string?>("SELECT email FROM user WHERE id = @Id", new { ada.Id }));
        }
        var result = await service.GameServer().Call(GameserverApi.EventEndedGame.With(room, new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = new() { [$"{bob.Id}"] = 1, [$"{ada.Id}"] = 2 },
        }));
        // The same rating is expected in all three cases, so closing the account must not change
        // what bob gains from the game.
        Assert.Equal(419, result.UserNewHighScoreMap![$"{bob.Id}"].NewRating);

        service.Time.Advance(10);
        await bob.App.Call(UserApi.UserPing);
        // Once the game is over, the number of a closed account has to go too, while that of an
        // open account must stay.
        Assert.Equal(isClosed, Mentions(data, ada.Id).Count == 0);
        // The stored result names players inside a text, which Mentions also searches. Only the
        // part about ada may be removed from it, not the whole result.
        Assert.Contains("room.result", Mentions(data, bob.Id));
    }

    [Fact]
    public async Task An_erased_host_leaves_no_trace_in_rooms_and_the_guests_who_wait_there_stay_together()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob, cid) = (await service.Member(Address), await service.Person(), await service.Person());
        var room = await ada.App.Call(RoomApi.CreateRoom.With(
            new() { GameId = Games.Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));
        // The room is private, so each guest needs the access token of an invitation, and only a
        // friend is invited. Bob joins first, which matters for the last check.
        foreach (var guest in new[] { bob, cid })
        {
            await Befriend(ada, guest);
            await ada.App.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = guest.Id }));
            var invitation = (await guest.App.Call(UserApi.GetUserRoomInvitesInbox.With(guest.Id))).Invite!.Single();
            await guest.App.Call(RoomApi.JoinRoom.With(room.RoomId, new() { AccessToken = invitation.AccessToken }));
        }
        await ada.App.Call(RoomApi.MakeRoomPublic.With(room.RoomId));
        using var data = service.OpenDatabase();
        // Shows that the number of the host marks the party before the erasure, so that its
        // absence afterwards means something.
        Assert.Contains("player.party", Mentions(data, ada.Id));

        await ada.App.Call(AuthApi.DisableAccount.With(ada.Id));
        Assert.Empty(Mentions(data, ada.Id));
        // Both remaining players must carry the same new number, that of bob. If it were merely
        // cleared, or each got their own, the two would no longer belong together.
        Assert.Equal([bob.Id, bob.Id], data.Query<long>("SELECT party FROM player WHERE present"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public async Task Old_games_are_deleted_a_few_at_a_time_and_guests_who_have_played_stay(bool isPlayed)
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await Of(await service.Guest()), await Of(await service.Guest()));
        foreach (var person in new[] { ada, bob })
            await person.App.Call(LobbyApi.JoinLobby.With(Games.GinRummy, new()));
        var room = (await bob.App.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        // Kept in a variable because the same report is sent twice: when the game ends, if it was
        // played, and again after the room was deleted.
        var end = GameserverApi.EventEndedGame.With(room, new RoomEndDTO
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = new() { [$"{ada.Id}"] = 1, [$"{bob.Id}"] = 2 },
        });
        // A finished game and two offline games give the guests a reason to stay. In the other
        // case both leave the room and have played nothing.
        if (isPlayed)
        {
            await service.GameServer().Call(end);
            await ada.App.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }));
            await ada.App.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }));
        }
        else
        {
            foreach (var person in new[] { ada, bob })
                await person.App.Call(RoomApi.LeaveRoom.With(room, new()));
        }
        using var data = service.OpenDatabase();
        // The recursion counts from 1 to 300 and adds one finished room for each number. With the
        // room of the two guests that makes 301.
        data.Execute(
            """
            WITH RECURSIVE number(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM number WHERE n < 300)
            INSERT INTO room (game_id, public, seats, match_id, state) SELECT 14, 1, 2, n, 'Over' FROM number
            """);
        await Visit(after: 10);
        // One visit has deleted 200 of the 301 rooms, so a single request is not held up by the
        // whole backlog.
        Assert.Equal(101, Count("room"));
        await Visit(after: 10);
        // The second visit takes the other 100. The room of the two guests is too young, and keeps
        // its players and their offline games.
        Assert.Equal((1, 2, isPlayed ? 2 : 0), (Count("room"), Count("player"), Count("solo_result")));
        await Visit(after: 20 * 24 * 3600);
        Assert.Equal(1, Count("room"));

        // A late report counts no game twice. Of the offline games, the last one may still end.
        for (var i = 0; i < 5; i++)
            await Visit(after: 32 * 24 * 3600);
        // Of the two offline games one remains if the guests have played, while the room and its
        // players are gone in both cases.
        Assert.Equal((0, 0, isPlayed ? 1 : 0), (Count("room"), Count("player"), Count("solo_result")));
        Assert.Equal("NOT_FOUND", await Refusal(service.GameServer().Call(end)));
        // Guests who have played outlive their games. Those who haven't are erased after such a
        // long absence.
        Assert.Equal(isPlayed, Mentions(data, bob.Id).Count > 0);

        // Moves the clock, then sends a request that belongs to no user, so that the visit itself
        // doesn't make one of the guests look active.
        async Task Visit(int after)
        {
            service.Time.Advance(after);
            await service.App().Call(GameApi.GetGamesList);
        }

        // The name of a table can't be a parameter in SQL, so it is put into the text.
        long Count(string table) => data.ExecuteScalar<long>($"SELECT COUNT(*) FROM {table}");
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task Data_of_accounts_that_older_versions_have_closed_is_erased_at_the_start(Door door)
    {
        await using var service = await Start(door);
        var ada = await service.Member(Address);
        using var data = service.OpenDatabase();
        // Only marks the accounts as closed, past the API, so that all their data is still there
        // when the service starts again.
        data.Execute("UPDATE user SET enabled = 0");
        await service.Restart();

        // Over HTTP the start alone must be enough. In process, a first request is made before the
        // result is checked.
        if (door == Door.InProcess)
            await service.Guest();
        Assert.Empty(Mentions(data, ada.Id));
    }

    /// <summary>SQLite only notices that if it compares each index with its table, which takes too long for a server.</summary>
    [Fact]
    public async Task Nobody_is_erased_because_the_index_of_closed_accounts_was_damaged()
    {
        // Must equal the page size of the database, since the offsets in the file are computed
        // from it.
        const int Page = 4096;
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        int[] pages;
        using (var data = service.OpenDatabase())
        {
            // SQLite counts pages from 1, so root page 5 begins at byte 4 * 4096 = 16384. The
            // comparison in ORDER BY yields 0 or 1, which puts the automatic index first and the
            // index of closed accounts second.
            pages = [.. data.Query<int>(
                "SELECT rootpage - 1 FROM sqlite_schema WHERE name IN ('user_closed', 'sqlite_autoindex_user_1') ORDER BY name = 'user_closed'")];
        }
        // Pooled connections keep the file open after they are disposed. They have to be closed
        // before its content is replaced.
        SqliteConnection.ClearAllPools();
        var database = Path.Combine(service.Folder, "backend.db");
        var content = File.ReadAllBytes(database);
        // The index of closed accounts now holds the entries of another index of the same table,
        // and so seems to list accounts that are open. The service must not erase anybody on its
        // word alone.
        content.AsSpan(pages[0] * Page, Page).CopyTo(content.AsSpan(pages[1] * Page));
        File.WriteAllBytes(database, content);
        await service.Restart();
        Assert.Equal(ada.Id, (await ada.App.Call(UserApi.GetCurrentUser)).UserId);
    }

    /// <summary>
    /// Each case names what the guest does after 20 days and what must be left at the end. The last
    /// two cases show that nothing is erased for an unconfirmed address if no letters can be sent,
    /// nor within an app.
    /// </summary>
    [Theory]
    [InlineData("nothing", "nothing")]
    [InlineData("a visit", "all")]
    [InlineData("a game alone", "all but the photo")]
    [InlineData("a finished game alone", "all but the photo")]
    [InlineData("a seat", "all but the photo")]
    [InlineData("a purchase", "all but the photo")]
    [InlineData("coins", "all but the photo")]
    [InlineData("a name", "all but the photo")]
    [InlineData("an account", "all")]
    [InlineData("an unconfirmed account", "nothing")]
    [InlineData("a visit to an unconfirmed account", "all")]
    [InlineData("an unconfirmed account", "all", false, false)]
    [InlineData("nothing", "all", true)]
    public async Task A_guest_who_was_away_for_a_month_is_erased_or_at_least_the_photo(
        string has, string stays, bool isWithinApp = false, bool sendsLetters = true)
    {
        await using var service = await Start(
            Door.InProcess, settings => settings with { IsWithinApp = isWithinApp, Mail = sendsLetters ? settings.Mail : null });
        var (app, id) = await Of(await service.Guest());
        await SendPhoto(app, id);
        service.Time.Advance(20 * 24 * 3600);
        await (has switch
        {
            "a visit" => app.Call(UserApi.UserPing),
            "a game alone" => app.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire })),
            "a finished game alone" => Finish(),
            "a seat" => app.Call(LobbyApi.JoinLobby.With(Games.Spades, new())),
            "a purchase" => Buy(offer => offer.HardCoins is > 0 and < 100),
            "coins" => Buy(offer => offer.HardCoins == 0),
            "a name" => app.Call(UserApi.SetUserDisplayName.With(id, new() { DisplayName = "Countess" })),
            "an account" => Register(isConfirmed: true),
            "an unconfirmed account" => Register(isConfirmed: false),
            "a visit to an unconfirmed account" => Register(isConfirmed: false, signsOut: true),
            _ => Task.CompletedTask,
        });
        // After a visit only 20 days pass, 40 in total, so the guest was never away for a month.
        // In the other cases it is 40 days since the last action.
        service.Time.Advance((has.StartsWith("a visit", StringComparison.Ordinal) ? 20 : 40) * 24 * 3600);
        await service.Guest();
        using var data = service.OpenDatabase();
        var (left, files) = (Mentions(data, id), Files(service));
        // No mention at all means that the guest is erased. Otherwise the column of the pictures
        // tells whether the photo was kept.
        Assert.Equal(stays, left.Count == 0 ? "nothing" : left.Contains("picture.user_id") ? "all" : "all but the photo");
        // Only the cases that end in "account" register the address. It must be in the files
        // exactly if such an account is left, so an erased one must not leave it behind.
        Assert.Equal(left.Count > 0 && has.EndsWith("account", StringComparison.Ordinal), files.Contains(Address));
        // Every PNG image contains the text IHDR in its header, so the bytes of the files show
        // whether the photo is still there.
        Assert.Equal(stays == "all", files.Contains("IHDR"));

        Task Buy(Predicate<StoreItemDTO> which) => ErasureTests.Buy(app, which);

        async Task Finish() => await app.Call(GameApi.UpdateSoloGameResult.With(
            await app.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }))));

        // Turns the guest into a member with the same number. Confirming takes the code from the
        // only letter sent so far, so Single fails if there are more.
        async Task Register(bool isConfirmed, bool signsOut = false)
        {
            var tokens = await app.Call(AuthApi.UpgradeGuestUser.With(new() { Email = Address, Password = "pw" }));
            if (isConfirmed)
                await app.Call(AuthApi.ActivateUserEmail.With(new() { UserId = id, ActivationCode = service.Letters.Single().Code }));
            if (signsOut)
            {
                // Uses the account once with its new tokens and then signs out, so that the visit
                // counts although no session of these tokens remains.
                await service.App(tokens).Call(UserApi.UserPing);
                await service.App(tokens).Call(AuthApi.AuthLogout);
            }
        }
    }

    [Fact]
    public async Task All_accounts_are_checked_in_turn_for_guests_sessions_and_addresses_to_erase()
    {
        await using var service = await Start(Door.InProcess);
        var ada = await service.Person();
        for (var i = 0; i < 120; i++)
            await service.App().Call(AuthApi.AuthGuestSignup);
        using var data = service.OpenDatabase();
        data.Execute(
            """
            UPDATE familiar_address SET address = x'00' WHERE user_id = @Id;
            INSERT INTO picture (user_id, type, content) SELECT id, '', x'00' FROM user WHERE id <> @Id LIMIT 7
            """,
            new { ada.Id });
        // Ada and the 120 guests have one address and one session each, which makes 121 of
        // everything.
        Assert.Equal((121, 121, 121), Count());

        service.Time.Advance(60 * 24 * 3600);
        // Photos take long to erase, so the first accounts need two visits.
        for (var i = 0; i < 4; i++)
            await Visit();
        // The guests are gone after 60 days, but ada is a member, and her address and session are
        // not old enough yet.
        Assert.Equal((1, 1, 1), Count());
        service.Time.Advance(31 * 24 * 3600);
        await Visit();
        // At 91 days her address and session go as well, while the account itself stays.
        Assert.Equal((1, 0, 0), Count());

        async Task Visit()
        {
            service.Time.Advance(5);
            await service.App().Call(GameApi.GetGamesList);
        }

        (long, long, long) Count() => data.QuerySingle<(long, long, long)>(
            "SELECT (SELECT COUNT(*) FROM user), (SELECT COUNT(*) FROM familiar_address), (SELECT COUNT(*) FROM session)");
    }

    /// <summary>Makes the user leave data in all tables. Yields the address of the photo.</summary>
    private static async Task<string> LeaveTraces(Person ada, Person[] friends)
    {
        var app = ada.App;
        await app.Call(UserApi.SetUserDisplayName.With(ada.Id, new() { DisplayName = "Countess" }));
        await app.Call(AppApi.EventAppStarted.With(ada.Id, new() { DeviceToken = "ada's device" }));
        await app.Call(LegalApi.LegalSignPrivacy.With(ada.Id));
        await app.Call(GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }));
        await Buy(app, offer => offer.HardCoins == 0);
        // Matches only an array of exactly three, and gives each friend a different relation to
        // ada.
        if (friends is [var friend, var asked, var asking])
        {
            await app.Call(AuthApi.RequestPasswordResetEmail.With(Address));
            // Ends a friendship before asking again, so that ada leaves traces of both a former
            // friend and an open request.
            await Befriend(ada, asked);
            await app.Call(UserApi.RemoveFriend.With(ada.Id, asked.Id));
            await app.Call(UserApi.SendFriendRequest.With(ada.Id, asked.Id));
            await asking.App.Call(UserApi.SendFriendRequest.With(asking.Id, ada.Id));
            await Befriend(friend, ada);
            var room = await friend.App.Call(RoomApi.CreateRoom.With(
                new() { GameId = Games.Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }));
            // Ada doesn't answer the invitation, so it is still open when the account is closed.
            await friend.App.Call(RoomApi.InviteFriendToRoom.With(room.RoomId, new() { FriendUserId = ada.Id }));
        }
        await app.Call(LobbyApi.JoinLobby.With(Games.Spades, new()));
        return (await SendPhoto(app, ada.Id)).Url!;
    }

    private static Task<AssetDTO> SendPhoto(ApiClient app, long id) =>
        app.Call(UserApi.PutUserPicture.With(id, new(new MemoryStream(Photo(9, 9).EncodePng()), "{}")));

    /// <summary>
    /// Takes the first offer that fits and fails if there is none.
    /// </summary>
    private static async Task Buy(ApiClient app, Predicate<StoreItemDTO> which) => await app.Call(StoreApi.BuyStoreItem.With(
        new() { StoreItemId = (await app.Call(StoreApi.GetStoreItems)).Find(which)!.Id }));

    /// <summary>
    /// The pattern also covers the files that SQLite keeps beside the database. Latin-1 turns each
    /// byte into one character, so plain text can be found between binary data.
    /// </summary>
    private static string Files(TestService service) => string.Concat(
        Directory.GetFiles(service.Folder, "backend.db*").Select(file => TemporaryFiles.ReadOpen(file, Encoding.Latin1)));

    /// <summary>All columns of all tables that contain the number of a user.</summary>
    private static List<string> Mentions(SqliteConnection data, long userId) =>
    [
        .. data.Query<(string Table, string Column)>(
            """
            SELECT tables.name, columns.name FROM sqlite_schema AS tables JOIN pragma_table_info(tables.name) AS columns
            WHERE tables.type = 'table' AND tables.name NOT LIKE 'sqlite_%'
            """)
            .Where(place => data.ExecuteScalar<bool>(
                $"SELECT EXISTS (SELECT 1 FROM {place.Table} WHERE {place.Column} = @userId OR instr({place.Column}, @userId))", new { userId }))
            .Select(place => $"{place.Table}.{place.Column}"),
    ];
}
