/*
 * Runs the service as apps use it and checks profiles, pictures, form reading, notices, logging
 * and refusals. Nearly all tests start a service of their own with Start, behind an in-process or
 * an HTTP door, and call it through apps taken from App, Guest or Person; Refusal gives the error
 * code of a call that has to fail. Tests share nothing but two encoded images, so what one of them
 * does to its service's folder and clock doesn't reach another. They steer a running service from
 * outside by writing notices.json to its folder or by advancing its clock. Where a reply or a log
 * entry must be caught at a certain moment, a second ZorvikService is built on the same folder and
 * called directly.
 */
using System.Net;
using System.Text;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Service.Handlers;
using static Tavorin.Zorvik.Service.Tests.TestService;

namespace Tavorin.Zorvik.Service.Tests;

public class ProfileTests
{
    /// <summary>
    /// The JPEG carries a tail that looks like the boundary line of a multipart form. A form reader
    /// that stops at any line with two dashes would cut the picture short, and the byte-for-byte
    /// comparisons below would fail.
    /// </summary>
    private static readonly byte[] Jpeg = [.. Photo(640, 512).EncodeJpeg(80), .. "\r\n\r\n--not the end\r\n"u8], Png = Photo(640, 512).EncodePng();

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task Users_find_each_other_and_see_only_the_public_profile(Door door)
    {
        await using var service = await Start(door);
        var (ada, bob) = (await service.Guest(), await service.Guest());
        var (adaId, bobId) = ((await ada.Call(UserApi.GetCurrentUser)).UserId, (await bob.Call(UserApi.GetCurrentUser)).UserId);

        await ada.Call(UserApi.SetUserDisplayName.With(adaId, new() { DisplayName = "Ada.L" }));
        // Spaces in a name are refused, a dot is not. The refusal must leave the stored name
        // alone, which the check for "Ada.L" further down proves.
        Assert.Equal("INVALID_VALUE", await Refusal(ada.Call(UserApi.SetUserDisplayName.With(adaId, new() { DisplayName = "A d a" }))));
        // Calls is sent twice and has to be stored once. Marketing is left out here and comes back
        // as an empty list, not as null.
        await ada.Call(UserApi.PutUserPreferences.With(
            adaId, new() { EnabledNotifications = [NotificationsEnumDTO.Calls, NotificationsEnumDTO.Calls] }));
        // Sending no preferences at all is accepted and keeps the stored ones, so the next check
        // still finds Calls.
        await ada.Call(UserApi.PutUserPreferences.With(adaId, null));
        Assert.Equal(
            new() { EnabledNotifications = [NotificationsEnumDTO.Calls], EnabledMarketing = [] },
            await ada.Call(UserApi.GetUserPreferences.With(adaId)));

        var seen = await service.App().Call(UserApi.GetUserPublicProfile.With(adaId));
        Assert.Equal(("Ada.L", true, UserStatusEnumDTO.Online), (seen.DisplayName, seen.Guest, seen.UserStatus));
        Assert.All(seen.UserInventoryItems!, item => Assert.True(item.Active));
        // A search takes the hash in lower case too, and on the next line the user id written as
        // text. Both have to give the very profile that was read by id, while a search without a
        // match gives null and is no refusal.
        Assert.Equal(seen, await bob.Call(UserApi.FindUser.With(new(seen.UserHash!.ToLowerInvariant()))));
        Assert.Equal(seen, await bob.Call(UserApi.FindUser.With(new($"{adaId}"))));
        Assert.Null(await bob.Call(UserApi.FindUser.With(new("nobody"))));
        // The clock counts in seconds and is moved by hand, so nobody waits. Ada makes no call in
        // that minute, which is enough for her to count as offline.
        service.Time.Advance(60);
        Assert.Equal(UserStatusEnumDTO.Offline, (await bob.Call(UserApi.GetUserPublicProfile.With(adaId))).UserStatus);

        Assert.Equal("NOT_ALLOWED", await Refusal(bob.Call(UserApi.GetUserPreferences.With(adaId))));
        Assert.Equal("NOT_ALLOWED", await Refusal(bob.Call(UserApi.SetUserDisplayName.With(adaId, new() { DisplayName = "Mine" }))));
        Assert.Equal("NOT_ALLOWED", await Refusal(bob.Call(AuthApi.DisableAccount.With(adaId))));
        // Bob was the last user to be made, so the id after his belongs to nobody. An unknown user
        // is told apart from one whose data is off limits.
        Assert.Equal("NOT_FOUND", await Refusal(bob.Call(UserApi.GetUserPublicProfile.With(bobId + 1))));
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task A_picture_is_seen_as_it_was_sent_and_the_next_one_has_another_address(Door door)
    {
        await using var service = await Start(door);
        var (app, me) = await service.Person();

        var first = await Send(Jpeg);
        Assert.Equal(Jpeg.Length, first.SizeInBytes);
        // The download must equal the upload to the last byte, with the tail after the image:
        // pictures are stored as sent, not encoded anew.
        Assert.Equal(Jpeg, await service.Web.Bytes(first.Url!));
        var second = await Send(Png);
        Assert.Equal(Png, await service.Web.Bytes(second.Url!));
        Assert.NotEqual(first.Url, second.Url);
        Assert.Equal(second, (await app.Call(UserApi.GetUserPublicProfile.With(me))).ProfileImage);

        // Only friends see the address of the picture, and it can't be guessed.
        var (friend, stranger) = (await service.Person(), await service.Person());
        await app.Call(UserApi.SendFriendRequest.With(me, friend.Id));
        // A request that is still unanswered doesn't count as friendship. The address shows up
        // only after the friend has said yes.
        Assert.Null((await friend.App.Call(UserApi.GetUserPublicProfile.With(me))).ProfileImage);
        await friend.App.Call(UserApi.RespondFriendRequest.With(friend.Id, me, new() { Rsvp = true }));
        Assert.Equal(second, (await friend.App.Call(UserApi.GetUserPublicProfile.With(me))).ProfileImage);
        Assert.Null((await stranger.App.Call(UserApi.GetUserPublicProfile.With(me))).ProfileImage);
        Assert.Null((await service.App().Call(UserApi.GetUserPublicProfile.With(me))).ProfileImage);
        // Each guess has the right media id, but the rest of the address is missing or made up.
        // Knowing the id must not be enough to load the picture.
        foreach (var guess in new[] { $"{second.MediaId}", $"{second.MediaId}-", $"{second.MediaId}-{new string('0', 32)}" })
            await Assert.ThrowsAsync<DownloadException>(() => service.Web.Bytes($"{service.BasePath}/picture/{guess}"));

        Assert.Equal("PICTURE_REFUSED", await Refusal(Send([.. "<script>"u8])));
        // The same JPEG was accepted above, tail included, so the cause of this refusal is the six
        // million bytes added to it.
        Assert.Equal("PICTURE_REFUSED", await Refusal(Send([.. Jpeg, .. new byte[6_000_000]])));
        // A small file that would take 12 MB of memory in the app of each friend.
        Assert.Equal("PICTURE_REFUSED", await Refusal(Send(Photo(2000, 1500).EncodeJpeg(80))));
        // As a PNG the photo has the same 2000 × 1500 = 3,000,000 pixels, which is 12 MB at four
        // bytes each. The limit on pixels has to hold for both formats.
        Assert.Equal("PICTURE_REFUSED", await Refusal(Send(Photo(2000, 1500).EncodePng())));
        // This begins like a JPEG but ends after 20 bytes, so a check of the first few bytes alone
        // would let it through.
        Assert.Equal("PICTURE_REFUSED", await Refusal(Send(Jpeg[..20])));
        Assert.Equal("PICTURE_REFUSED", await Refusal(app.Call(UserApi.PutUserPicture.With(me, null))));
        // None of the refused uploads may have replaced or removed the picture that was there
        // before.
        Assert.Equal(second, await app.Call(UserApi.GetUserPicture.With(me)));

        await app.Call(UserApi.DeleteUserPicture.With(me));
        Assert.Null((await app.Call(UserApi.GetCurrentUser)).ProfileImage);
        // Deleting also ends the address itself, so a friend who kept it can't load the picture
        // any more.
        await Assert.ThrowsAsync<DownloadException>(() => service.Web.Bytes(second.Url!));

        // Each call wraps the bytes in a new stream, because one that was read to its end has
        // nothing left to send.
        Task<AssetDTO> Send(byte[] picture) => app.Call(UserApi.PutUserPicture.With(me, new(new MemoryStream(picture), "{}")));
    }

    [Fact]
    public async Task A_photo_that_is_replaced_while_a_friend_loads_it_still_arrives()
    {
        await using var test = await Start(Door.InProcess);
        var (app, me) = await test.Person();
        var address = new Uri((await Send(Jpeg)).Url!);
        // Answer is called directly to get hold of the reply before its pieces are read. That
        // opens a gap between the two in which the picture can be replaced; a normal download
        // would leave no such moment.
        var reply = await new ZorvikService(new ServiceSettings(test.Folder) { Time = test.Time })
            .Answer(new Request(HttpMethod.Get, "", address.AbsolutePath, null, null, []), TestContext.Current.CancellationToken);
        // From here on the profile has another picture, but the reply given above must still
        // deliver the old one in full.
        await Send(Png);
        var loaded = new List<byte>();
        await foreach (var piece in reply.Pieces)
            loaded.AddRange(piece.Span);
        Assert.Equal(Jpeg, loaded);

        Task<AssetDTO> Send(byte[] picture) => app.Call(UserApi.PutUserPicture.With(me, new(new MemoryStream(picture), "{}")));
    }

    /// <summary>
    /// The first form is one header line with a million parameters, about 2 MB; the second has
    /// 50,000 empty parts of 52 bytes each, 2.6 MB. Both punish a reader that makes an object for
    /// each little piece: a million one-letter strings take some 24 MB in a 64-bit process, while
    /// the limit for the first form is about 6 MB.
    /// </summary>
    [Theory]
    [InlineData("--x\r\nContent-Disposition: form-data; name=file", ";a", 1_000_000)]
    [InlineData("", "--x\r\nContent-Disposition: form-data; name=file\r\n\r\n\r\n", 50_000)]
    public void A_form_takes_little_more_memory_than_its_bytes(string start, string part, int count)
    {
        byte[] form = [.. Encoding.ASCII.GetBytes(start + string.Concat(Enumerable.Repeat(part, count))), .. "\r\n\r\n\r\n--x--\r\n"u8];
        // The counter covers this thread alone and includes memory that was freed again, so
        // neither other tests nor the garbage collector disturb it. The form is built before the
        // count starts, and the test has to stay synchronous to remain on its thread.
        var before = GC.GetAllocatedBytesForCurrentThread();
        Form.Read(new Request(HttpMethod.Put, "", "", null, "multipart/form-data; boundary=x", form));
        // The lower bound makes sure that the form was really read: a reader that gave up at once
        // would allocate less than the length of the form.
        Assert.InRange(GC.GetAllocatedBytesForCurrentThread() - before, form.Length, 3 * form.Length);
    }

    [Fact]
    public async Task A_new_user_owns_the_items_for_a_table_and_the_store_has_all_that_the_app_can_draw()
    {
        await using var service = await Start(Door.InProcess);
        var app = await service.Guest();
        var items = (await app.Call(UserApi.GetCurrentUser)).UserInventoryItems!;
        // Sorting goes by the numeric value of the type, so the expected list has to stand in that
        // order. A second active item of one type would fail as well as a missing one.
        Assert.Equal(
            [InventoryItemTypeDTO.Carddeck, InventoryItemTypeDTO.Cardback, InventoryItemTypeDTO.Table, InventoryItemTypeDTO.Avatar],
            items.Where(item => item.Active).Select(item => item.InventoryItem!.Type).Order());

        // Owned and offered items are merged by id, since one item can be in both lists. A type
        // without items gives an empty sequence in a lookup, so the comparisons below fail with a
        // clear difference instead of an exception.
        var all = items.Select(item => item.InventoryItem!)
            .Concat((await app.Call(StoreApi.GetStoreItems)).SelectMany(offer => offer.InventoryItems!).Select(item => item.InventoryItem!))
            .DistinctBy(item => item.Id)
            .ToLookup(item => item.Type, item => item.RemoteContentUrl!);
        // Both sides are sorted and compared whole: an item that the app can't draw fails here
        // just like packaged content that nobody can get.
        Assert.Equal(PackagedContent.Fronts.Keys.Order(), all[InventoryItemTypeDTO.Carddeck].Order());
        Assert.Equal(PackagedContent.Backs.Keys.Order(), all[InventoryItemTypeDTO.Cardback].Order());
        Assert.Equal(PackagedContent.Tables.Keys.Order(), all[InventoryItemTypeDTO.Table].Order());
        Assert.Equal(PackagedContent.Avatars.Keys.Order(), all[InventoryItemTypeDTO.Avatar].Order());
        Assert.Equal(4, all[InventoryItemTypeDTO.Hardcoin].Count());
    }

    [Fact]
    public async Task Notices_to_all_apps_can_be_changed_while_the_service_runs()
    {
        await using var service = await Start(Door.InProcess);
        Assert.Equal((ServerStatusEnumDTO.Ok, "true"), await Ask());

        var file = Path.Combine(service.Folder, "notices.json");
        await File.WriteAllTextAsync(file, """{"application":{"serverStatus":"maintenance"}}""");
        Assert.Equal((ServerStatusEnumDTO.Maintenance, "true"), await Ask());
        // The three texts are cut off, hold an unknown status, or are a list where an object
        // belongs. In each case the last good notices stay in force, so maintenance doesn't end
        // because of a typing error.
        foreach (var mistyped in new[] { """{"application":{"server""", """{"application":{"serverStatus":"open"}}""", "[]" })
        {
            await File.WriteAllTextAsync(file, mistyped);
            Assert.Equal((ServerStatusEnumDTO.Maintenance, "true"), await Ask());
        }
        // A good file replaces the earlier notices as a whole. It doesn't name a status, so that
        // goes back to Ok and isn't kept from the file before.
        await File.WriteAllTextAsync(file, """{"application":{"flags":{"solitaire_hints":"false"}}}""");
        Assert.Equal((ServerStatusEnumDTO.Ok, "false"), await Ask());
        // A file that is gone counts as no notices and brings back the defaults, unlike a broken
        // one.
        File.Delete(file);
        Assert.Equal((ServerStatusEnumDTO.Ok, "true"), await Ask());

        async Task<(ServerStatusEnumDTO Status, string? Hints)> Ask()
        {
            var info = await service.App().Call(ApplicationApi.GetApplicationInfo.With(new() { Platform = "android", Version = "1.0" }));
            return (info.ServerStatus, info.Flags?["solitaire_hints"]);
        }
    }

    [Theory]
    [InlineData("""{"hosts":{}}""", "\"hosts\"")]
    [InlineData("""{"host":{"sendNews":true,"contact":"Ann"}}""", "sendNews")]
    [InlineData("""{"startupMessages":[{"id":1,"type":"accept","titel":"Hello"}]}""", "[0].titel")]
    [InlineData("""{"host":{"sendsNews":"yes"}}""", "\"host.sendsNews\", so apps are told nothing new of \"host\": This value has the wrong form.")]
    [InlineData("""{"plannedUpdates":[{"id":1,"updateStartDateUtc":"27.12.2026"}]}""", "\"plannedUpdates[0].updateStartDateUtc\"")]
    [InlineData("""{"startupMessages":[null]}""", "told nothing new of \"startupMessages\": A list can't contain null.")]
    [InlineData("{\n“host”: {}}", "line 2: A comma, a bracket or a straight quote (\") is missing or too many, here or just before: “host”: {}}")]
    [InlineData("{\"host\": {", "just before: the end of the line")]
    [InlineData("{\r/* one\r two */\r\"host\" {}}", "line 4: A comma, a bracket or a straight quote (\") is missing or too many, here or just before: {}}")]
    [InlineData("""{"host":{},"host":{}}""", "This is there twice: 'host'")]
    [InlineData("""{"host":{"links":{"blog":"https://example.org"}}}""", "\"blog\"")]
    [InlineData("""{"host":{"links":{"website":"example.org"}}}""", "has to begin with \"https://\"")]
    public async Task A_mistake_in_the_notices_is_logged_once_and_before_an_app_asks(string notices, string told)
    {
        await using var service = await Start(Door.InProcess);
        File.WriteAllText(Path.Combine(service.Folder, "notices.json"), notices);
        var warnings = new List<string>();
        // The log is shared by the whole process, so entries of tests that run at the same time
        // are dropped. A warning about notices begins with the path of the file, and the folder in
        // it tells whose it is.
        using (Log.Listen(entry => warnings.AddRange(entry.Message.StartsWith(service.Folder) ? [entry.Message] : [])))
        {
            // A service that has not yet looked at the file checks it twice with no app asking.
            // Assert.Single then proves both that the first check warns and that the second stays
            // silent.
            var anew = new ZorvikService(new ServiceSettings(service.Folder));
            anew.CheckNotices();
            anew.CheckNotices();
        }
        Assert.Contains(told, Assert.Single(warnings));
    }

    /// <summary>Windows PowerShell writes the first two, and old editors the last.</summary>
    [Theory]
    [InlineData("utf-8", "Über uns")]
    [InlineData("utf-16", "Über uns")]
    [InlineData("iso-8859-1", "")]
    public async Task Notices_are_read_in_any_encoding_that_the_file_names(string encoding, string contact)
    {
        await using var service = await Start(Door.InProcess);
        // The comma before the bracket and the comment at the end are not strict JSON, but are
        // accepted in notices.
        var notices = """{"host":{"contact":"Über uns",}} // Ours""";
        // For utf-8 and utf-16 this writes a byte order mark first, which names the encoding.
        // Latin-1 has none, and its single byte for "Ü" followed by "b" is not valid UTF-8, so the
        // file is not used and the contact stays empty.
        await File.WriteAllTextAsync(Path.Combine(service.Folder, "notices.json"), notices, Encoding.GetEncoding(encoding));
        Assert.Equal(contact, (await service.App().Call(ApplicationApi.GetApplicationInfo.With(new()))).Host!.Contact);
    }

    [Fact]
    public async Task Notices_that_cannot_be_read_are_logged_once()
    {
        await using var service = await Start(Door.InProcess);
        var warnings = new List<string>();
        // The open handle shares the file with nobody, so each attempt to read it fails until the
        // block ends. The checks must therefore run inside it.
        using (File.Open(Path.Combine(service.Folder, "notices.json"), FileMode.Create, FileAccess.Write, FileShare.None))
        using (Log.Listen(entry => warnings.AddRange(entry.Message.StartsWith(service.Folder) ? [entry.Message] : [])))
        {
            var anew = new ZorvikService(new ServiceSettings(service.Folder));
            anew.CheckNotices();
            anew.CheckNotices();
        }
        Assert.Contains("can't be read", Assert.Single(warnings));
    }

    [Fact]
    public async Task Apps_are_told_who_runs_the_service_and_whether_it_sends_letters()
    {
        // A Mail function that does nothing is enough for apps to be told that letters are sent.
        await using var service = await Start(Door.InProcess, settings => settings with { Mail = _ => { } });
        Assert.Equal(("", false, true), await Ask());
        await File.WriteAllTextAsync(
            Path.Combine(service.Folder, "notices.json"), """{"host":{"contact":"help@example.org","sendsNews":true,"sendsLetters":false}}""");
        // The contact and the news come from the file, but SendsLetters stays true although the
        // file says false: it follows the settings and can't be changed by the notices.
        Assert.Equal(("help@example.org", true, true), await Ask());

        async Task<(string? Contact, bool SendsNews, bool SendsLetters)> Ask()
        {
            var host = (await service.App().Call(ApplicationApi.GetApplicationInfo.With(new()))).Host!;
            return (host.Contact, host.SendsNews, host.SendsLetters);
        }
    }

    [Theory]
    [InlineData("{}", "true")]
    [InlineData("""{"application":{"flags":{"spades_offline":"false"}}}""", "false")]
    public async Task Apps_switch_on_the_features_of_the_settings_unless_the_notices_say_otherwise(string notices, string isOffline)
    {
        await using var service = await Start(Door.InProcess, settings => settings with { Flags = ["spades_offline"] });
        await File.WriteAllTextAsync(Path.Combine(service.Folder, "notices.json"), notices);
        var info = await service.App().Call(ApplicationApi.GetApplicationInfo.With(new() { Platform = "android", Version = "1.0" }));
        // With empty notices the flag from the settings arrives as the text "true"; a value in the
        // notices wins over it.
        Assert.Equal(isOffline, info.Flags!["spades_offline"]);
    }

    /// <summary>
    /// A late message is expected shortly after a start, so the same report is mere information
    /// after 60 seconds and a warning after 600. Other reports are warnings even in the first
    /// minute, as the last row shows.
    /// </summary>
    [Theory]
    [InlineData("Received message [1], but it was sent more than 5 seconds ago!", 60, LogLevel.Info)]
    [InlineData("Received message [1], but it was sent more than 5 seconds ago!", 600, LogLevel.Warning)]
    [InlineData("Received unknown event: 1", 60, LogLevel.Warning)]
    public async Task That_a_message_was_late_is_no_warning_after_a_restart(string report, int secondsAfter, LogLevel level)
    {
        await using var service = await Start(Door.InProcess);
        service.Time.Advance(secondsAfter);
        // The new device id occurs in no other log entry, so it picks out the one caused by this
        // report.
        var (device, levels) = ($"{Guid.NewGuid()}", new List<LogLevel>());
        using var log = Log.Listen(entry => levels.AddRange(entry.Message.Contains(device) ? [entry.Level] : []));
        await service.App().Call(AppApi.AppErrorLog.With(new(report) { Device = device }));
        Assert.Equal([level], levels);
    }

    /// <summary>
    /// The last two rows belong together: 100,000 characters are too many for a search, but
    /// 5,000,000 sent to the picture address are answered with the missing login, not with their
    /// length. A known path with the wrong method counts as not found.
    /// </summary>
    [Theory]
    [InlineData("POST", "/auth/login", "{", HttpStatusCode.BadRequest)]
    [InlineData("POST", "/auth/login", "", HttpStatusCode.BadRequest)]
    [InlineData("PUT", "/user/ping", "", HttpStatusCode.Unauthorized)]
    [InlineData("DELETE", "/auth/login", "", HttpStatusCode.NotFound)]
    [InlineData("GET", "/picture/1", "", HttpStatusCode.NotFound)]
    [InlineData("PUT", "/user/find", "{}", HttpStatusCode.RequestEntityTooLarge, 100_000)]
    [InlineData("PUT", "/user/10001/picture", "", HttpStatusCode.Unauthorized, 5_000_000)]
    public async Task Nonsense_is_refused_with_an_error(string method, string path, string body, HttpStatusCode status, int length = 0)
    {
        await using var service = await Start(Door.Http);
        // The body is filled up with spaces to the given length; with the default of 0 it goes out
        // as it stands.
        using var request = new HttpRequestMessage(new(method), service.BasePath + path) { Content = new StringContent(body.PadRight(length)) };
        // A body that is refused for its length need not be sent.
        request.Headers.ExpectContinue = length > 0;
        using var reply = await service.Web.Send(request);

        Assert.Equal(status, reply.StatusCode);
        // Whatever the status, the reply has to carry a JSON error, including refusals that come
        // before the body is read.
        Assert.StartsWith("{\"error\":", await reply.Content.ReadAsStringAsync());
    }
}
