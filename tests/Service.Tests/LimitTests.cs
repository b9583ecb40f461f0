/*
 * Checks how many requests the service takes from one network, one account or for one mailbox, and
 * that those who send too many don't hold up others. Most tests go through the Ask method of the
 * service, which takes a name for the sender's network and returns "OK" or the code of the
 * refusal. Limits are tested by using them up while the clock stands still, then moving it by the
 * time that gives one request back. Tests about waiting use real threads and real time, and hold a
 * request at a known place until the others have been answered. Each test that needs a service
 * starts its own, so no counts carry over.
 */
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service.Handlers;
using Tavorin.Zorvik.Service.Limits;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>Too many requests from one network don't lock the others out, and a school may send many.</summary>
public class LimitTests
{
    private const string Ada = "ada@example.org", Ok = "OK";

    [Fact]
    public async Task Three_classes_behind_one_network_address_start_together_and_make_mistakes()
    {
        await using var service = await Start(Door.Http);
        // The bytes after the small JPEG only make the upload larger. Ninety of these come to some
        // 9 MB, as when a whole crowd chooses its pictures at once.
        byte[] photo = [.. Photo(9, 9).EncodeJpeg(80), .. new byte[100_000]];
        await Task.WhenAll(Enumerable.Range(0, 90).Select(async i =>
        {
            var guest = await service.Guest();
            var me = await guest.Call(UserApi.GetCurrentUser);
            await guest.Call(UserApi.PutUserPicture.With(me.UserId, new(new MemoryStream(photo), "{}")));
            await guest.Call(AppApi.AppErrorLog.With(new("Something failed.", "error")));
            await service.User($"{i}@example.org", "pw");
            // Each of the ninety makes one mistake and then signs in, which is at least 180
            // passwords from one address. This has to fit into the 300 that a network may send at
            // once.
            Assert.Equal("WRONG_CREDENTIALS", await Refusal(SignIn("PW")));
            await SignIn("pw");

            Task SignIn(string password) => service.App().Call(AuthApi.AuthLogin.With(new() { Username = $"{i}@example.org", Password = password }));
        }));
        // One letter for each of the ninety addresses, so the limit on letters has not held any
        // back.
        Assert.Equal(90, service.Letters.Count);
    }

    /// <summary>
    /// Each row gives what is sent, how many a network may send at once, and the seconds after
    /// which one more is allowed. 300 times 12 seconds and 200 times 18 are an hour, and 40 times
    /// 36 minutes are a day: after that time, the full number is free again.
    /// </summary>
    public static TheoryData<string, int, double> PerNetwork => new()
    {
        { "guests", 300, 12 },
        { "accounts", 300, 12 },
        { "passwords", 300, 12 },
        { "reports", 300, 12 },
        { "letters", 200, 18 },
        { "pictures", 40, 36 * 60 },
    };

    [Theory]
    [MemberData(nameof(PerNetwork))]
    public async Task Only_the_network_that_sends_too_much_has_to_wait(string what, int most, double secondsForOne)
    {
        await using var service = await Start(Door.InProcess);
        var guest = await service.Member(Ada);
        // The clock stands still in this loop, so nothing is given back while the limit is used
        // up. After the pause, exactly one request gets through, which shows that the allowance
        // returns bit by bit and not all at once.
        for (var i = 0; i < most; i++)
            Assert.True(await CanAsk("here"));
        Assert.False(await CanAsk("here"));
        Assert.True(await CanAsk("there"));
        service.Time.Advance(secondsForOne);
        Assert.True(await CanAsk("here"));
        Assert.False(await CanAsk("here"));

        async Task<bool> CanAsk(string network)
        {
            // A new address for each request keeps the limit for a single mailbox out of the way,
            // so only the one for the network can refuse.
            var address = $"{Guid.NewGuid():N}@example.org";
            // Only the two refusals that come from limits count as "no". Others, such as one for
            // the missing picture, mean that the request got past the limit. The picture is null,
            // and only the given length says how large it would be.
            return await (what switch
            {
                "guests" => service.Ask(network, AuthApi.AuthGuestSignup),
                "accounts" => service.Ask(network, AuthApi.AuthSignup.With(new(address, "pw"))),
                "passwords" => service.Ask(network, AuthApi.AuthLogin.With(new() { Username = Ada, Password = "pw" })),
                "reports" => service.Ask(network, AppApi.AppErrorLog.With(new("Something failed.", "error"))),
                "letters" => service.Ask(network, AuthApi.RequestPasswordResetEmail.With(address)),
                _ => service.Ask(network, UserApi.PutUserPicture.With(guest.Id, null), guest.App.Configuration.AccessToken, length: 5_240_000),
            }) is not ("TOO_MUCH" or "NOT_SENT");
        }
    }

    [Fact]
    public async Task The_number_of_new_games_is_limited()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Person());
        // Rooms and solo games draw on the same allowance: 150 of each use up the 300. Bob asks
        // from the same network and still gets a room, so this limit belongs to the account.
        for (var i = 0; i < 150; i++)
        {
            Assert.Equal(Ok, await Open(ada));
            Assert.Equal(Ok, await service.Ask("here", GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire }), ada.App.Configuration.AccessToken));
        }
        Assert.Equal("TOO_MUCH", await Open(ada));
        Assert.Equal(Ok, await Open(bob));
        service.Time.Advance(12);
        Assert.Equal(Ok, await Open(ada));

        Task<string> Open(Person host) => service.Ask(
            "here", RoomApi.CreateRoom.With(new() { GameId = Games.Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }),
            host.App.Configuration.AccessToken);
    }

    /// <summary>Eighteen accounts begin games without end. Others at the same network address can play an evening all the same.</summary>
    [Fact]
    public async Task A_crowd_at_one_network_address_can_not_fill_the_disk_with_games()
    {
        await using var service = await Start(Door.InProcess);
        var answers = new List<string>();
        for (var accounts = 0; accounts < 18; accounts++)
        {
            var greedy = await service.Person();
            // There is no such game, so nothing is stored. It counts all the same.
            for (var i = 0; i < 300; i++)
                answers.Add(await Begin("here", greedy, GameApi.CreateSoloGameResult.With(new() { GameId = -1 })));
        }
        // Of 5400 requests, 5360 get through. The first 20 of each account don't count for the
        // network, and the other 280 do. Seventeen accounts use 4760 of its 5000, so the last one
        // gets 240 and its own 20, and its remaining 40 are refused.
        Assert.Equal(5000 + 18 * 20, answers.Count(answer => answer == "NOT_FOUND"));
        Assert.Equal("TOO_MUCH", answers[^1]);

        var visitor = await service.Person();
        // The network has nothing left, but a new account has 20 games of its own, and these are
        // enough for an evening.
        for (var i = 0; i < 20; i++)
            Assert.Equal(Ok, await Begin("here", visitor, GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire })));
        // Solo games, the lobby and private rooms all count as beginning a game, so all three are
        // refused here. From another network, the same account goes on at once: its own limit is
        // not reached.
        foreach (var (network, answer) in new[] { ("here", "TOO_MUCH"), ("there", Ok) })
        {
            Assert.Equal(answer, await Begin(network, visitor, GameApi.CreateSoloGameResult.With(new() { GameId = Games.Solitaire })));
            Assert.Equal(answer, await Begin(network, visitor, LobbyApi.JoinLobby.With(Games.Spades, new())));
            Assert.Equal(answer, await Begin(network, visitor, RoomApi.CreateRoom.With(
                new() { GameId = Games.Spades, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 })));
        }

        Task<string> Begin<T>(string network, Person player, IRequest<T> game) =>
            service.Ask(network, game, player.App.Configuration.AccessToken);
    }

    [Fact]
    public async Task Who_asks_for_friendship_again_and_again_has_to_wait()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, eve) = (await service.Person(), await service.Person());
        for (var i = 0; i < 300; i++)
        {
            Assert.Equal(Ok, await Ask());
            // Withdrawing the request makes the next one a new one. It doesn't give the allowance
            // back, or asking and withdrawing could go on without end.
            await eve.App.Call(UserApi.CancelFriendRequest.With(eve.Id, ada.Id));
        }
        Assert.Equal("TOO_MUCH", await Ask());

        Task<string> Ask() => service.Ask("here", UserApi.SendFriendRequest.With(eve.Id, ada.Id), eve.App.Configuration.AccessToken);
    }

    [Fact]
    public async Task Strangers_can_not_fill_a_mailbox_or_use_up_the_letters_of_its_owner()
    {
        await using var service = await Start(Door.InProcess);
        for (var i = 0; i < 20; i++)
            Assert.Equal(Ok, await service.Ask("elsewhere", AuthApi.AuthSignup.With(new($"Ada+{i}@example.org", "pw"))));
        // The addresses differ only in what follows the plus, so they are one mailbox. All twenty
        // requests are answered with OK, but only ten letters are written: the sender isn't told
        // about the limit.
        Assert.Equal(10, service.Letters.Count);
        await service.Ask("home", AuthApi.AuthSignup.With(new(Ada, "pw")));
        // The ten letters went to the account of the other network. The owner at home asks for the
        // same mailbox and still gets hers.
        Assert.Equal(11, service.Letters.Count);

        var confirmation = service.Letters[^1];
        // The code from the letter proves that the mailbox belongs to someone at home, which makes
        // this network a familiar one for Ada.
        Assert.Equal(Ok, await service.Ask(
            "home", AuthApi.ActivateUserEmail.With(new() { UserId = confirmation.UserId, ActivationCode = confirmation.Code })));

        for (var i = 0; i < 200; i++)
            await service.Ask($"elsewhere {i}", AuthApi.RequestPasswordResetEmail.With(Ada));
        // Each of the 200 networks asks only once, so no limit for a single network applies. The
        // mailbox itself takes 30 letters from unfamiliar networks, and the rest are not written.
        // Home is not held up by this, and a day later new networks can ask again.
        Assert.Equal(11 + 30, service.Letters.Count);
        Assert.Equal(Ok, await service.Ask("home", AuthApi.RequestPasswordResetEmail.With(Ada)));
        service.Time.Advance(24 * 3600);
        Assert.Equal(Ok, await service.Ask("a hotel", AuthApi.RequestPasswordResetEmail.With(Ada)));
    }

    /// <summary>
    /// The number is that of the mailboxes behind the addresses. Gmail ignores dots, capitals and
    /// what follows a plus, and has two domains; Proton also ignores underscores and hyphens.
    /// Elsewhere a dot may tell two people apart, so the last case has three mailboxes.
    /// </summary>
    [Theory]
    [InlineData(1, "ada.lovelace@gmail.com", "Adalovelace+cards@GMail.com", "a.d.a.lovelace@googlemail.com")]
    [InlineData(1, "ada.lovelace@proton.me", "ada_love-lace@pm.me")]
    [InlineData(3, "ada.lovelace@example.org", "adalovelace@example.org", "adalovelace@gmail.com")]
    public async Task All_addresses_of_one_mailbox_share_its_letters(int mailboxes, params string[] addresses)
    {
        await using var service = await Start(Door.InProcess);
        foreach (var address in addresses)
        {
            await service.Ask("here", AuthApi.AuthSignup.With(new(address, "pw")));
            for (var i = 0; i < 20; i++)
                await service.Ask("here", AuthApi.RequestPasswordResetEmail.With(address));
        }
        // Each address asks twenty times, but a mailbox gets ten letters from one network, so
        // three mailboxes get 30. Signing up writes letters of another kind, which are left out of
        // the count.
        Assert.Equal(mailboxes * 10, service.Letters.Count(letter => letter.Kind == LetterKind.ResetPassword));
    }

    [Fact]
    public async Task A_letter_that_cannot_be_written_is_an_error_and_does_not_count_towards_the_limits()
    {
        await using var service = await Start(Door.InProcess);
        service.HasNoOutbox = true;
        var app = await service.User(Ada, "pw");
        for (var i = 0; i < 20; i++)
        {
            // Known and unknown addresses get the same answer, so it doesn't tell who has an
            // account. Twenty failures are twice what a mailbox may have, so they would use up its
            // limit if they counted.
            foreach (var address in new[] { Ada, "nobody@example.org" })
                Assert.Equal("NOT_SENT", await Refusal(service.App().Call(AuthApi.RequestPasswordResetEmail.With(address))));
        }
        // The account was made although its letter failed. The flag remembers that one is still
        // owed, and sending it again clears the flag.
        Assert.True((await app.Call(UserApi.GetCurrentUser)).UserFlags!.NeedsLetter);

        service.HasNoOutbox = false;
        await service.App().Call(AuthApi.ResendActivationEmail.With(Ada));
        Assert.False((await app.Call(UserApi.GetCurrentUser)).UserFlags!.NeedsLetter);
        foreach (var address in new[] { Ada, "nobody@example.org" })
        {
            // The full ten are still there after all the failures, and the letter that was just
            // sent again takes none of them. The eleventh is refused for both addresses alike.
            for (var i = 0; i < 10; i++)
                await service.App().Call(AuthApi.RequestPasswordResetEmail.With(address));
            Assert.Equal("NOT_SENT", await Refusal(service.App().Call(AuthApi.RequestPasswordResetEmail.With(address))));
        }
        // One letter to confirm the address and ten to reset the password, all for Ada. The
        // requests for the unknown address were counted and answered in the same way, but nothing
        // was written.
        Assert.Equal(11, service.Letters.Count);
    }

    [Fact]
    public async Task Network_addresses_take_turns_with_passwords_however_many_each_sends()
    {
        // So many rounds make each check of a password take a noticeable time. Otherwise the crowd
        // might be done before Ada's request comes.
        await using var service = await Start(Door.InProcess, settings => settings with { PasswordRounds = 20_000 });
        await service.User(Ada, "pw");
        var crowd = Enumerable.Range(0, 150).Select(i => Task.Run(() => SignIn($"elsewhere {i % 3}", $"{i}@example.org"))).ToList();
        // Ten answers show that the crowd is being served and has a queue. Ada then comes last of
        // all, with 50 requests from each of the three other networks before her.
        while (crowd.Count(answer => answer.IsCompleted) < 10)
            await Task.Delay(1, TestContext.Current.CancellationToken);
        Assert.Equal(Ok, await SignIn("home", Ada));
        // At least a third of the crowd is still waiting when Ada has her answer. In a single
        // queue, she would have come after nearly all of them.
        Assert.InRange(crowd.Count(answer => !answer.IsCompleted), 50, 150);
        Assert.All(await Task.WhenAll(crowd), answer => Assert.Equal("WRONG_CREDENTIALS", answer));

        Task<string> SignIn(string network, string email) =>
            service.Ask(network, AuthApi.AuthLogin.With(new() { Username = email, Password = "pw" }));
    }

    [Fact]
    public async Task A_sender_who_stops_waiting_passes_the_turn_on()
    {
        var turns = new Turns(places: 1);
        using var gone = new CancellationTokenSource();
        var first = await turns.Wait("home", default);
        // This one waits behind the first and is given up before its turn. Its task ends as
        // cancelled, and nobody awaits it.
        _ = turns.Wait("home", gone.Token);
        var next = turns.Wait("elsewhere", default);
        // The order matters: the wait is cancelled before the place is released. The place then
        // has to go to the next who is still waiting. If it went to the one who has left, it would
        // be lost, and the last line would time out.
        gone.Cancel();
        first.Dispose();
        (await next.WaitAsync(TimeSpan.FromSeconds(10), TestContext.Current.CancellationToken)).Dispose();
    }

    [Fact]
    public async Task A_request_that_only_reads_does_not_wait_for_one_that_writes()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Person());
        await ada.App.Call(PushApi.SaveClientDeviceToken.With(new("ada")));
        // Nobody else can write until Ada's device has taken the event.
        using var taken = new ManualResetEventSlim();
        var told = new TaskCompletionSource();
        // The listener doesn't return until the test allows it, and this holds up the request that
        // caused the event. The test waits for the signal first, so that the read surely comes
        // while the write is under way.
        using var listening = service.Listen("ada", _ =>
        {
            told.SetResult();
            taken.Wait();
        });
        var writing = Task.Run(() => bob.App.Call(UserApi.SendFriendRequest.With(bob.Id, ada.Id)));
        await told.Task;
        // The regular clean-up is due, and has to wait.
        service.Time.Advance(5);
        await Task.Run(() => bob.App.Call(UserApi.GetCurrentUser)).WaitAsync(TimeSpan.FromSeconds(10), TestContext.Current.CancellationToken);
        // Without this check, the read could have come after the write was done and would show
        // nothing. The listener has to be released before the write is awaited, or both would wait
        // for each other.
        Assert.False(writing.IsCompleted);
        taken.Set();
        await writing;

        // Nor does it wait for another program, even if its user has just registered.
        var cid = service.App(await (await service.Guest()).Call(AuthApi.UpgradeGuestUser.With(new() { Email = Ada, Password = "pw" })));
        using var data = service.OpenDatabase();
        // An open transaction on a connection of its own takes the part of the other program. It
        // is held until the test ends, so the read below can't simply wait for it.
        using var change = data.BeginTransaction();
        service.Time.Advance(5);
        await Task.Run(() => cid.Call(UserApi.GetCurrentUser)).WaitAsync(TimeSpan.FromSeconds(5), TestContext.Current.CancellationToken);
    }

    [Fact]
    public async Task Only_the_latest_connections_of_a_device_are_told_of_events_however_many_it_opens()
    {
        await using var service = await Start(Door.InProcess);
        var (ada, bob) = (await service.Person(), await service.Person());
        await ada.App.Call(PushApi.SaveClientDeviceToken.With(new("ada")));
        var told = new List<int>();
        var open = Enumerable.Range(0, 100).Select(i => service.Listen("ada", _ => told.Add(i))).ToList();
        await bob.App.Call(UserApi.SendFriendRequest.With(bob.Id, ada.Id));
        // All hundred connections are open under the same device, and only the newest five hear of
        // the event. Older ones are dropped in silence, so an app that connects anew is heard even
        // if its old connections were never closed.
        Assert.Equal([95, 96, 97, 98, 99], told);
        open.ForEach(one => one.Dispose());
    }

    [Fact]
    public async Task A_form_of_many_parts_without_headers_is_read_in_a_moment()
    {
        // A million times five bytes, so 5 MB of nothing but boundaries. A reader that went
        // through the rest of the body again for each part would need far longer than the twenty
        // seconds.
        byte[] body = [.. Enumerable.Repeat("\r\n--X"u8.ToArray(), 1_000_000).SelectMany(part => part)];
        var request = new Request(HttpMethod.Put, "", "", null, "multipart/form-data; boundary=X", body);
        var form = await Task.Run(() => Form.Read(request)).WaitAsync(TimeSpan.FromSeconds(20), TestContext.Current.CancellationToken);
        Assert.Null(form.File);
    }

    [Fact]
    public async Task A_slow_outbox_delays_only_those_who_ask_for_letters()
    {
        using var isWritten = new ManualResetEventSlim();
        await using var service = await Start(Door.InProcess, settings => settings with { Mail = _ => isWritten.Wait() });
        // Sending blocks its thread until isWritten is set. Each request gets a thread of its own,
        // so that the thread pool isn't used up and a delay can come only from the service.
        var letters = Enumerable.Range(0, 5).Select(_ => Task.Factory.StartNew(
            () => service.Ask("elsewhere", AuthApi.RequestPasswordResetEmail.With(Ada)), TaskCreationOptions.LongRunning).Unwrap()).ToList();
        await Task.Delay(200, TestContext.Current.CancellationToken);
        var signUp = Task.Run(() => service.Ask("home", AuthApi.AuthGuestSignup));
        // WhenAny doesn't throw when the time is up. The result is kept, the outbox is released
        // and the letters are awaited, and only then comes the assertion: a failure leaves no
        // thread blocked.
        await Task.WhenAny(signUp, Task.Delay(TimeSpan.FromSeconds(10), TestContext.Current.CancellationToken));
        var isDelayed = !signUp.IsCompleted;
        isWritten.Set();
        await Task.WhenAll(letters);
        Assert.False(isDelayed);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Many_requests_from_one_network_do_not_delay_those_from_others(bool areChanges)
    {
        await using var service = await Start(Door.InProcess);
        var (ada, eve) = (await service.Person(), await service.Person());
        using var end = new CancellationTokenSource();
        var answered = 0;
        // Each sender has a thread of its own, as on a server.
        var crowd = Enumerable.Range(0, 100).Select(_ => Task.Factory.StartNew(
            () =>
            {
                while (!end.IsCancellationRequested)
                {
                    // Blocks on purpose, so that the loop stays on its own thread and sends the
                    // next request only after the answer. So at most 100 requests of the crowd are
                    // under way at a time.
                    Send("elsewhere", eve).Wait();
                    Interlocked.Increment(ref answered);
                }
            },
            TaskCreationOptions.LongRunning)).ToList();
        // Waits until the crowd is in full swing. Before that, the requests from home would meet
        // no queue.
        while (answered < 200)
            await Task.Delay(1, TestContext.Current.CancellationToken);
        var before = answered;
        for (var i = 0; i < 20; i++)
            Assert.Equal(Ok, await Send("home", ada));
        // Counts the answers to the crowd during twenty requests from home. The bound of 1000
        // allows 50 for each of them, which leaves room for slow machines.
        var meanwhile = answered - before;
        end.Cancel();
        await Task.WhenAll(crowd);
        // If network addresses did not take turns, these would be thousands.
        Assert.InRange(meanwhile, 0, 1000);

        Task<string> Send(string network, Person person) => areChanges
            ? service.Ask(
                network, UserApi.SetUserDisplayName.With(person.Id, new() { DisplayName = "Countess" }), person.App.Configuration.AccessToken)
            : service.Ask(network, UserApi.GetCurrentUser, person.App.Configuration.AccessToken);
    }

    [Fact]
    public async Task A_game_server_with_a_wrong_password_keeps_nobody_in_its_network_from_signing_in()
    {
        await using var service = await Start(Door.InProcess);
        await service.User(Ada, "pw");
        // Wrong passwords of a game server have a count of their own. It is used up after 100, but
        // a user in the same network signs in as before, since the two counts don't touch.
        for (var i = 0; i < 100; i++)
            Assert.Equal("WRONG_CREDENTIALS", await service.Ask("home", AuthApi.GetClientCredentialToken));
        Assert.Equal("TOO_MANY_TRIES", await service.Ask("home", AuthApi.GetClientCredentialToken));
        Assert.Equal(Ok, await service.Ask("home", AuthApi.AuthLoginOAuth2.With(new() { Username = Ada, Password = "pw" })));
    }

    [Fact]
    public async Task Guesses_from_a_few_networks_never_lock_the_owner_out_and_from_many_only_on_new_networks()
    {
        await using var service = await Start(Door.InProcess);
        await service.Member(Ada);
        // Signing in once makes home a familiar network for Ada's account. This has to last for
        // the 60 days that pass next.
        Assert.Equal(Ok, await SignIn("home", "pw"));
        service.Time.Advance(60 * 24 * 3600);
        // Each of the four networks sends 100 guesses within 100 seconds. They use up their own
        // tries, but not those that all unfamiliar networks share, so the right password still
        // works in a hotel.
        for (var i = 0; i < 400; i++)
        {
            await SignIn($"elsewhere {i % 4}", "guess");
            service.Time.Advance(0.25);
        }
        Assert.Equal(Ok, await SignIn("a hotel", "pw"));

        // A crowd uses up the guesses from unfamiliar networks. The owner's network is one, too, until a letter proves it.
        for (var i = 0; i < 60; i++)
            await SignIn($"elsewhere {i}", "guess");
        Assert.Equal("TOO_MANY_TRIES", await SignIn("a café", "pw"));
        Assert.Equal(Ok, await SignIn("home", "pw"));
        await service.Ask("a café", AuthApi.RequestPasswordResetEmail.With(Ada));
        var letter = service.Letters[^1];
        // The code from the letter proves who is asking, which makes this network familiar as
        // well. The sign-in that was refused before now works, with the new password.
        Assert.Equal(Ok, await service.Ask(
            "a café", AuthApi.ResetPassword.With(new() { UserId = letter.UserId, NewPassword = "new", ResetCode = letter.Code })));
        Assert.Equal(Ok, await SignIn("a café", "new"));

        // A familiar network has a limit too: after ten wrong guesses, even the right password is
        // refused there. A new password set with a letter lifts this at once, without waiting.
        for (var i = 0; i < 10; i++)
            await SignIn("home", "guess");
        Assert.Equal("TOO_MANY_TRIES", await SignIn("home", "new"));
        await service.Ask("home", AuthApi.RequestPasswordResetEmail.With(Ada));
        letter = service.Letters[^1];
        await service.Ask("home", AuthApi.ResetPassword.With(new() { UserId = letter.UserId, NewPassword = "newer", ResetCode = letter.Code }));
        Assert.Equal(Ok, await SignIn("home", "newer"));

        Task<string> SignIn(string network, string password) =>
            service.Ask(network, AuthApi.AuthLoginOAuth2.With(new() { Username = Ada, Password = password }));
    }
}
