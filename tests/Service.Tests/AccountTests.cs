/*
 * Checks accounts through the client API: guests, registration, signing in and out, passwords,
 * letters with codes, and the limits on guessing. Each test starts its own service, in process or
 * over HTTP, and takes from it as many clients as it needs devices. The tokens lie in a client's
 * configuration, so a client made from the same tokens shares their session, while one without
 * tokens starts as a stranger. The service's time moves with Time.Advance, so years pass at once.
 * Refusal turns a call that has to fail into its error code, and the letters that the service
 * sends are collected in Letters.
 */
using Dapper;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

public class AccountTests
{
    private const string Ada = "ada@example.org";

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_guest_plays_at_once_and_comes_back_after_any_time(Door door)
    {
        await using var service = await Start(door);
        var app = await service.Guest();
        var told = 0;
        // Counts how often the client tells of new tokens; one expired token should lead to one
        // such event.
        app.OnJwtTokensRefreshed += (_, _) => told++;
        var guest = await app.Call(UserApi.GetCurrentUser);
        Assert.True(guest is { Guest: true, UserId: > 0, UserFlags.Activated: true, UserCurrencies.HardCoins: > 0 });
        // The new name is also written into the expected user, because the whole user is compared
        // further down.
        await app.Call(UserApi.SetUserDisplayName.With(guest.UserId, new() { DisplayName = guest.DisplayName = "Countess" }));

        service.Time.Advance(10 * 365 * 24 * 3600.0);
        // Without this, the list would also hold the requests from signing up and renaming.
        service.Wire.Clear();
        Assert.Equal(guest, await app.Call(UserApi.GetCurrentUser));
        // The caller makes one call. The client itself meets the 401, gets new tokens, and repeats
        // the request.
        Assert.Equal(["GET /user/me 401", "POST /auth/jwt/refresh 200", "GET /user/me 200"], service.Wire);
        Assert.Equal(1, told);

        // A guest can sign in only with the refresh token, so signing out must not end it.
        await app.Call(AuthApi.AuthLogout);
        Assert.Equal(guest, await app.Call(UserApi.GetCurrentUser));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_user_has_one_account_for_an_address_and_signs_in_and_out(Door door)
    {
        await using var service = await Start(door);
        var user = await service.App().Call(AuthApi.AuthSignup.With(
            new(Ada, "pw") { FirstName = "Ada", DateOfBirth = new(1990, 3, 5), MarketingEmails = true }));
        // Upper and lower case make no difference in an address, so this one is already taken.
        Assert.Equal("EMAIL_IN_USE", await Refusal(service.App().Call(AuthApi.AuthSignup.With(new("ADA@example.org", "pw")))));
        Assert.Equal("INVALID_VALUE", await Refusal(service.App().Call(AuthApi.AuthSignup.With(new("ada", "pw")))));
        Assert.Equal("INVALID_VALUE", await Refusal(service.App().Call(AuthApi.AuthSignup.With(new("bob@example.org", "")))));
        // In a password, case does matter: "PW" is not "pw".
        Assert.Equal("WRONG_CREDENTIALS", await Refusal(SignIn("PW")));

        // Without a token, an address and a password are enough.
        var app = service.App();
        (app.Configuration.Username, app.Configuration.Password) = (Ada, "pw");
        var profile = await app.Call(UserApi.GetCurrentUser);
        // The display name is null, since signing up with a first name does not choose one.
        Assert.Equal((user.UserId, Ada, "Ada", null, new(1990, 3, 5), false),
            (profile.UserId, profile.Email, profile.FirstName, profile.DisplayName, profile.DateOfBirth, profile.Guest));
        Assert.Equal([MarketingEnumDTO.Email], (await app.Call(UserApi.GetUserPreferences.With(user.UserId))).EnabledMarketing);

        var tokens = await SignIn("pw");
        app = service.App(tokens);
        await app.Call(UserApi.UserPing);
        await app.Call(AuthApi.AuthLogout);
        Assert.Equal("Unauthorized", await Refusal(app.Call(UserApi.UserPing)));
        // A second client with the same tokens shows that the service has ended the session, and
        // that the first client has not merely forgotten its tokens.
        Assert.Equal("Unauthorized", await Refusal(service.App(tokens).Call(UserApi.UserPing)));

        app = service.App(await SignIn("pw"));
        // After 100 days a member has to sign in again, unlike a guest, who comes back even after
        // ten years.
        service.Time.Advance(100 * 24 * 3600);
        Assert.Equal("Unauthorized", await Refusal(app.Call(UserApi.UserPing)));

        // Uses a new client each time, so that no earlier token can help.
        Task<Oauth2TokensDTO> SignIn(string password) =>
            service.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = Ada, Password = password }));
    }

    [Fact]
    public async Task A_new_password_signs_out_all_other_devices()
    {
        await using var service = await Start(Door.InProcess);
        // Three devices take part: "here" changes the password, "there" keeps the address and the
        // old password, and "elsewhere" holds only tokens.
        var (here, there) = (await service.User(Ada, "old"), service.App());
        (there.Configuration.Username, there.Configuration.Password) = (Ada, "old");
        // This call makes "there" sign in with its password, so it has a session that the change
        // can end.
        await there.Call(UserApi.UserPing);
        var elsewhere = service.App(await service.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = Ada, Password = "old" })));

        Assert.Equal("WRONG_CREDENTIALS", await Refusal(Change("wrong", "new", "new")));
        // The repeated password differs from the new one, so nothing is changed and "old" is still
        // valid for the next call.
        Assert.Equal("INVALID_VALUE", await Refusal(Change("old", "new", "now")));
        await Change("old", "new", "new");

        // The two devices fail in different ways. "elsewhere" has nothing but ended tokens, while
        // "there" tries its stored password again and learns that it is wrong.
        Assert.Equal("Unauthorized", await Refusal(elsewhere.Call(UserApi.UserPing)));
        Assert.Equal("WRONG_CREDENTIALS", await Refusal(there.Call(UserApi.UserPing)));
        // Spaces around the address are ignored.
        await here.Call(AuthApi.AuthLogin.With(new() { Username = $" {Ada} ", Password = "new" }));

        Task Change(string current, string next, string repeated) => here.Call(AuthApi.DoPasswordUpdate.With(
            new() { CurrentPassword = current, NewPassword = next, NewPasswordRepeated = repeated }));
    }

    [Fact]
    public async Task A_password_that_is_replaced_while_it_is_checked_opens_nothing()
    {
        await using var service = await Start(Door.InProcess);
        var thief = await service.User(Ada, "old");
        using var data = service.OpenDatabase();
        Task[] requests;
        // While this transaction is open, the requests can still read the old password, but can't
        // write until it ends. That puts the change exactly between their check and their write.
        using (var change = data.BeginTransaction())
        {
            data.Execute("UPDATE user SET password = NULL");
            // The requests run on other threads, because they have to wait while this one holds
            // the transaction.
            requests =
            [
                Task.Run(() => service.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = Ada, Password = "old" }))),
                Task.Run(() => thief.Call(AuthApi.DoPasswordUpdate.With(
                    new() { CurrentPassword = "old", NewPassword = "new", NewPasswordRepeated = "new" }))),
            ];
            // By now, both have checked the old password, and wait for the change.
            await Task.Delay(200, TestContext.Current.CancellationToken);
            change.Commit();
        }
        // A correct check is not enough: the password has to be the same still when the session or
        // the new password is stored.
        foreach (var request in requests)
            Assert.Equal("WRONG_CREDENTIALS", await Refusal(request));
    }

    [Fact]
    public async Task A_lost_reply_does_not_lock_the_user_out()
    {
        await using var service = await Start(Door.InProcess);
        var app = await service.Guest();
        // After two hours the access token has expired, so the next call has to refresh it first.
        service.Time.Advance(2 * 3600);

        // The service handles the refresh, but its reply gets lost. So the client still has the
        // old refresh token, while the service has already given out new ones.
        service.Lost = "/auth/jwt/refresh";
        await Assert.ThrowsAsync<HttpRequestException>(() => app.Call(UserApi.UserPing));
        service.Lost = null;
        // The old refresh token has to work a second time, or the user would be locked out.
        await app.Call(UserApi.UserPing);
    }

    [Fact]
    public async Task Signing_in_again_and_again_does_not_fill_the_disk()
    {
        await using var service = await Start(Door.InProcess);
        var first = await service.Member("ada@example.org");
        // Makes the first session older than all that follow, so it is among those that have to
        // go.
        service.Time.Advance(1);
        var tokens = new Oauth2TokensDTO();
        for (var i = 0; i < 120; i++)
            tokens = (await service.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = "ada@example.org", Password = "pw" })))!;
        // All these refreshes belong to the last session, and use the same refresh token.
        for (var i = 0; i < 30; i++)
            await service.App().Call(AuthApi.RefreshTokens.With(new() { RefreshToken = tokens.RefreshToken }));
        using var data = service.OpenDatabase();
        // Of 121 sessions, the newest 100 are left. The 109 access tokens are one for each of 99
        // sessions, and ten for the session that was refreshed 30 times.
        Assert.Equal((100, 109), data.QuerySingle<(long, long)>("SELECT (SELECT COUNT(*) FROM session), (SELECT COUNT(*) FROM access_token)"));
        Assert.Equal("Unauthorized", await Refusal(first.App.Call(UserApi.UserPing)));
    }

    [Fact]
    public async Task A_guest_who_registers_keeps_everything_and_a_second_time_is_refused()
    {
        await using var service = await Start(Door.InProcess);
        var app = await service.Guest();
        var guest = await app.Call(UserApi.GetCurrentUser);

        // The call is kept in a variable, since it is made twice: by the guest, and then by the
        // member that the guest has become.
        var upgrade = AuthApi.UpgradeGuestUser.With(new() { Email = Ada, Password = "pw" });
        // The new tokens go to a second client, so that "app" still holds those of the guest and
        // can be tested with them below.
        var member = service.App(await app.Call(upgrade));
        var user = await member.Call(UserApi.GetCurrentUser);
        // "Guest-…" was not the user's choice, so the account has no name yet.
        Assert.Equal((guest.UserId, guest.UserHash, null, false), (user.UserId, user.UserHash, user.DisplayName, user.Guest));
        Assert.Equal(guest.UserInventoryItems, user.UserInventoryItems);
        Assert.Equal("NOT_ALLOWED", await Refusal(member.Call(upgrade)));

        // With the next sign of life, the guest's old tokens have ended, even if another person has got them.
        await member.Call(UserApi.UserPing);
        Assert.Equal("Unauthorized", await Refusal(app.Call(UserApi.UserPing)));
        // The account now follows the rules for members, so its session ends within 100 days. That
        // of a guest would go on.
        service.Time.Advance(100 * 24 * 3600);
        Assert.Equal("Unauthorized", await Refusal(member.Call(UserApi.UserPing)));
    }

    [Fact]
    public async Task The_code_for_an_address_is_only_in_the_letter_and_works_once()
    {
        await using var service = await Start(Door.InProcess);
        // Signing up sends the first letter, which the next lines read.
        var app = await service.User(Ada, "forgotten");
        Assert.False((await app.Call(UserApi.GetCurrentUser)).UserFlags!.Activated);
        var letter = service.Letters.Single();
        var activation = AuthApi.ActivateUserEmail.With(new() { UserId = letter.UserId, ActivationCode = letter.Code });
        // The client has no token: the user's id and the code are enough, as the letter may be
        // opened on another device.
        await service.App().Call(activation);
        Assert.True((await app.Call(UserApi.GetCurrentUser)).UserFlags!.Activated);
        Assert.Equal("USED_CODE", await Refusal(service.App().Call(activation)));

        // Both addresses get the same reply, with an empty code. So the reply tells neither
        // whether there is an account nor what the code is.
        foreach (var address in new[] { Ada, "nobody@example.org" })
        {
            var reply = await service.App().Call(AuthApi.RequestPasswordResetEmail.With(address));
            Assert.Equal((address, Guid.Empty), (reply.Email, reply.ResetCode));
        }
        // Two requests have led to one letter, because the unknown address gets none. The slice
        // leaves out the letter from signing up.
        letter = service.Letters[1..].Single();
        Assert.Equal((LetterKind.ResetPassword, Ada), (letter.Kind, letter.Address));
        // Now two letters for a new password are open, and using one has to end the other as well.
        await service.App().Call(AuthApi.RequestPasswordResetEmail.With(Ada));

        Assert.Equal("WRONG_CODE", await Refusal(Reset(letter.UserId, Guid.NewGuid())));
        // The code is right, but it belongs to another user id. Neither wrong try uses it up, as
        // the next line shows.
        Assert.Equal("WRONG_CODE", await Refusal(Reset(letter.UserId + 1, letter.Code)));
        await Reset(letter.UserId, letter.Code);
        // That goes for all letters from before the new password, since somebody else may have one.
        foreach (var old in service.Letters[1..])
            Assert.Equal("USED_CODE", await Refusal(Reset(old.UserId, old.Code)));
        // A reset ends the sessions too, so whoever knew the old password is signed out.
        Assert.Equal("Unauthorized", await Refusal(app.Call(UserApi.UserPing)));
        await service.App().Call(AuthApi.AuthLogin.With(new() { Username = Ada, Password = "new" }));

        await service.App().Call(AuthApi.ResendActivationEmail.With(Ada));
        letter = service.Letters[^1];
        service.Time.Advance(25 * 3600);
        Assert.Equal("WRONG_CODE", await Refusal(service.App().Call(
            AuthApi.ActivateUserEmail.With(new() { UserId = letter.UserId, ActivationCode = letter.Code }))));

        Task Reset(long userId, Guid code) => service.App().Call(
            AuthApi.ResetPassword.With(new() { UserId = userId, NewPassword = "new", ResetCode = code }));
    }

    [Fact]
    public async Task A_mistyped_address_is_corrected_until_one_is_confirmed_and_letters_to_it_end()
    {
        const string Mistyped = "aad@example.org";
        await using var service = await Start(Door.InProcess);
        await service.Person();
        var taken = service.Letters.Single().Address;
        var guest = await service.Guest();
        // A guest has no address to correct, and has to register first.
        Assert.Equal("NOT_ALLOWED", await Refusal(Correct(guest, Ada)));
        // This sends the first of three letters to the mistyped address. The request for a new
        // password sends the second, and the activation letter below the third.
        var app = service.App(await guest.Call(AuthApi.UpgradeGuestUser.With(new() { Email = Mistyped, Password = "pw" })));
        await service.App().Call(AuthApi.RequestPasswordResetEmail.With(Mistyped));

        Assert.Equal("EMAIL_IN_USE", await Refusal(Correct(app, taken)));
        Assert.Equal("INVALID_VALUE", await Refusal(Correct(app, "ada")));
        // One more letter to the old address is just being sent.
        service.Sending = () =>
        {
            service.Sending = null;
            Correct(app, Ada).Wait();
        };
        await service.App().Call(AuthApi.ResendActivationEmail.With(Mistyped));

        var old = service.Letters.Where(letter => letter.Address == Mistyped).ToList();
        Assert.Equal(3, old.Count);
        foreach (var letter in old)
        {
            // Each kind of letter has its own call, but both have to be refused: a stranger at the
            // mistyped address could otherwise confirm it or take over the account.
            Assert.Equal("WRONG_CODE", await Refusal(letter.Kind == LetterKind.ConfirmAddress
                ? service.Confirm(Mistyped)
                : service.App().Call(AuthApi.ResetPassword.With(new() { UserId = letter.UserId, NewPassword = "x", ResetCode = letter.Code }))));
        }
        var user = await app.Call(UserApi.GetCurrentUser);
        // The new address is in place, but not confirmed yet, so it could still be corrected.
        Assert.True(user is { Email: Ada, UserFlags: { Activated: false, NeedsLetter: false } });
        await service.Confirm(Ada);
        // A confirmed address can't be changed in this way any more.
        Assert.Equal("NOT_ALLOWED", await Refusal(Correct(app, Mistyped)));
        // The mistyped address is free again, and its real owner can register with it.
        await service.User(Mistyped, "pw");

        static Task Correct(ApiClient app, string email) => app.Call(AuthApi.ChangeEmail.With(email));
    }

    [Fact]
    public async Task While_no_letters_are_sent_every_address_counts_as_confirmed_but_none_for_good()
    {
        // Keeps the way in which the test service sends letters, so that a later restart can bring
        // it back.
        Action<Letter>? mail = null;
        await using var service = await Start(Door.InProcess, settings =>
        {
            mail = settings.Mail;
            return settings;
        });
        var ada = await service.Member(Ada);
        // This person signs up while letters are sent, and doesn't confirm the address. The second
        // one signs up when none are sent.
        var before = await Follow("before@example.org");

        await service.Restart(settings => settings with { Mail = null });
        Assert.Equal("NO_MAIL", await Refusal(service.App().Call(AuthApi.RequestPasswordResetEmail.With(Ada))));
        Person[] people = [before, await Follow("meanwhile@example.org")];
        foreach (var person in people)
        {
            Assert.True((await person.App.Call(UserApi.GetCurrentUser)).UserFlags!.Activated);
            await person.App.Call(UserApi.SetUserDisplayName.With(person.Id, new() { DisplayName = "Robin" }));
        }
        // Both are friends of Ada now, although neither has confirmed an address. The ids are
        // compared in ascending order, which is that of signing up.
        Assert.Equal(people.Select(person => person.Id), await FriendsOfAda());
        await people[0].App.Call(UserApi.SendFriendRequest.With(people[0].Id, people[1].Id));

        await service.Restart(settings => settings with { Mail = mail });
        // Nothing was confirmed for good: with letters back, both accounts count as not activated.
        foreach (var person in people)
            Assert.True((await person.App.Call(UserApi.GetCurrentUser)).UserFlags is { Activated: false });
        // A friend who was removed meanwhile doesn't come back with the letter.
        await ada.App.Call(UserApi.RemoveFriend.With(ada.Id, before.Id));
        await service.Confirm("before@example.org");
        Assert.True((await before.App.Call(UserApi.GetCurrentUser)).UserFlags!.Activated);
        // The second person is still a friend, though not confirmed. What was gained without
        // letters stays, unless somebody removes it.
        Assert.Equal([people[1].Id], await FriendsOfAda());

        // Signs somebody up through Ada's link. The header gets what follows "user_hash=" in the
        // link that the service has made, not the hash that went into it.
        async Task<Person> Follow(string email)
        {
            var app = service.App();
            var link = await ada.App.Call(DeepLinkingApi.ConstructDeepLink.With(new()
            {
                DeepLinkAppendableDataList =
                    [new() { DataKey = "app_link", DataValue = $"user_hash={(await ada.App.Call(UserApi.GetCurrentUser)).UserHash}" }],
            }));
            app.Configuration.DefaultHeader[Configuration.FriendLinkHeader] = link.DeepLinkUrl!.Split("user_hash=")[1];
            await app.Call(AuthApi.AuthSignup.With(new(email, "pw") { ReferralUserId = ada.Id }));
            return await Of(service.App(await app.Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "pw" }))));
        }

        async Task<IEnumerable<long>> FriendsOfAda() =>
            (await ada.App.Call(UserApi.GetFriends.With(ada.Id))).Select(friend => friend.UserId).Order();
    }

    [Theory]
    [InlineData(Door.InProcess, Ada)]
    [InlineData(Door.InProcess, "nobody@example.org")]
    [InlineData(Door.Http, Ada)]
    public async Task A_user_who_guesses_passwords_has_to_wait_longer_and_longer(Door door, string address)
    {
        await using var service = await Start(door);
        await service.User(Ada, "pw");
        var tried = 0;
        // Makes 629 guesses in ten minutes of the service's time: 30 at once, then one in each
        // further second.
        for (var second = 0; second < 600; second++)
        {
            // All guesses come at the same time.
            var answers = await Task.WhenAll(Enumerable.Range(0, second == 0 ? 30 : 1).Select(_ => Refusal(SignIn("guess"))));
            // Counts only the guesses whose password was checked; those that came too early get
            // another answer.
            tried += answers.Count(answer => answer == "WRONG_CREDENTIALS");
            service.Time.Advance(1);
        }
        // At least ten tries leave room for honest mistakes, and at most 30 of 629 make guessing
        // slow. An address without an account has the same limits, so they don't reveal that it is
        // unknown.
        Assert.InRange(tried, 10, 30);

        if (address != Ada)
            return;
        // After a minute, the user can sign in. Then the count of wrong passwords begins anew.
        service.Time.Advance(60);
        await SignIn("pw");
        // One wrong password after a success doesn't lead to a long wait, as it would if the
        // earlier guesses still counted.
        Assert.Equal("WRONG_CREDENTIALS", await Refusal(SignIn("oops")));
        // Over HTTP, the guesses have also used up the limit of their network address.
        service.Time.Advance(door == Door.Http ? 60 : 0);
        await SignIn("pw");

        Task SignIn(string password) => service.App().Call(AuthApi.AuthLogin.With(new() { Username = address, Password = password }));
    }

    [Fact]
    public async Task Trying_one_password_on_many_accounts_is_limited_too()
    {
        // The limit depends on the sender's network address, so this test needs HTTP.
        await using var service = await Start(Door.Http);
        var answers = new List<string>();
        // Each account gets one guess, so no limit for a single account can be the reason for the
        // refusal. The test says only that it comes by the 101st try, not when it begins.
        for (var i = 0; i < 101; i++)
            answers.Add(await Refusal(service.App().Call(AuthApi.AuthLogin.With(new() { Username = $"{i}@example.org", Password = "123456" }))));
        Assert.Equal(("WRONG_CREDENTIALS", "TOO_MANY_TRIES"), (answers[0], answers[^1]));
    }

    [Fact]
    public async Task Very_long_texts_are_refused()
    {
        await using var service = await Start(Door.Http);
        var book = new string('a', 50_000);
        // In each of the four, one text is too long: the first name, the postal address, the email
        // address or the password.
        foreach (var person in new UserSignupDTO[]
        {
            new(Ada, "pw") { FirstName = book }, new(Ada, "pw") { Address = book[..501] }, new($"{book[..500]}{Ada}", "pw"), new(Ada, book),
        })
            Assert.Equal("INVALID_VALUE", await Refusal(service.App().Call(AuthApi.AuthSignup.With(person))));
        var guest = await service.Person();
        // A long list is refused like a long text, even if each of its entries is valid.
        Assert.Equal("INVALID_VALUE", await Refusal(guest.App.Call(UserApi.PutUserPreferences.With(
            guest.Id, new() { EnabledMarketing = [.. Enumerable.Repeat(MarketingEnumDTO.Email, 5_000)] }))));
    }

    [Theory]
    [InlineData("games:secret", "games", "secret", true)]
    [InlineData("games:secret", "games", "guess", false)]
    [InlineData(null, "", "", false)]
    [InlineData("", "", "", false)]
    public async Task Only_the_game_server_that_was_set_up_gets_a_token(string? known, string name, string password, bool admitted)
    {
        await using var service = await Start(Door.InProcess, settings => settings with { GameServer = known });
        var server = service.App();
        (server.Configuration.Username, server.Configuration.Password) = (name, password);
        if (!admitted)
        {
            Assert.Equal("WRONG_CREDENTIALS", await Refusal(server.Call(AuthApi.GetClientCredentialToken)));
            return;
        }
        // This client has only the token, not the name and password, so it can't quietly sign in
        // again when the token is refused.
        server = service.App(await server.Call(AuthApi.GetClientCredentialToken));
        // The token of a game server belongs to no user.
        Assert.Equal("Unauthorized", await Refusal(server.Call(UserApi.GetCurrentUser)));

        // It ends with the password.
        await service.Restart(settings => settings with { GameServer = "games:changed" });
        // No time has passed, so the token has not expired. It is refused because the account it
        // was given for has another password.
        Assert.Equal("Unauthorized", await Refusal(server.Call(GameserverApi.EventStartedGame.With(1))));
    }
}
