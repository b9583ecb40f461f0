/*
 * Holds the API operations to a written table of the requests they send. An entry of Rows pairs a
 * request with one line of text: method, path, Authorization, two media type columns and the body,
 * if there is one. One test sends the rows through a client into a Recorder and compares what
 * arrived; another goes the opposite way and reads the arguments back out of the same text.
 * Reflection over the API types makes sure that the table is complete. The remaining tests cover
 * the seat number in a query, missing arguments and default headers.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Text;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Tests;

/// <summary>
/// A new operation, as a public static field in the namespace of AuthApi, needs one row of its own,
/// or the comparison with AllOperations fails. That also holds when two operations send the same
/// request, as CheckForLobbyRoom does in RoomApi and EventApi.
/// </summary>
public class OperationTests
{
    /// <summary>
    /// The expected value in both media type columns. Some operations, such as AuthLogout and
    /// ResetPassword, have a dash in the first of them, so a row also shows when a header is not
    /// expected.
    /// </summary>
    private const string Json = "application/json";
    /// <summary>
    /// What the Authorization column must hold when the client has the user name from the sending
    /// test and no password set. A dash in that column means that the operation goes out without
    /// credentials although the client has them, as AuthLogin does.
    /// </summary>
    private const string Basic = "Basic QWRhOg==";
    /// <summary>
    /// Passed to a constructor in the requests and expected back unchanged in their JSON, so it has
    /// to stay in exactly the form that is written: lower case with hyphens.
    /// </summary>
    private const string ResetCode = "01234567-89ab-cdef-0123-456789abcdef";

    /// <summary>Each operation as it is sent with a user name, an empty password and no token.</summary>
    private static readonly Row[] Rows =
    [
        Row.Of(AuthApi.ActivateUserEmail.With(new() { UserId = 42, ActivationCode = new(ResetCode) }),
            $$"""POST /auth/activate-user - - {{Json}} {"userId":42,"activationCode":"{{ResetCode}}"}"""),
        Row.Of(AuthApi.AuthGuestSignup, $"POST /auth/guest_signup - {Json} {Json}"),
        Row.Of(AuthApi.AuthLogin.With(new() { Username = "Ada", Password = "pw" }),
            $$"""POST /auth/login - {{Json}} {{Json}} {"username":"Ada","password":"pw"}"""),
        Row.Of(AuthApi.AuthLoginOAuth2.With(new() { Username = "Ada", Password = "pw" }),
            $$"""POST /auth/login_oauth2 - {{Json}} {{Json}} {"username":"Ada","password":"pw"}"""),
        Row.Of(AuthApi.AuthLogout, $"POST /auth/logout {Basic} - {Json}"),
        Row.Of(AuthApi.AuthSignup.With(new("a@b.c", "pw") { DateOfBirth = new(1990, 3, 5) }),
            $$"""POST /auth/signup - {{Json}} {{Json}} {"email":"a@b.c","password":"pw","firstName":null,"lastName":null,"dateOfBirth":"1990-03-05","address":null,"marketingEmails":false,"referralUserId":0}"""),
        Row.Of(AuthApi.ChangeEmail.With("a@b.c"), $"POST /auth/change-email/a%40b.c {Basic} {Json} {Json}"),
        Row.Of(AuthApi.DisableAccount.With(42), $"DELETE /auth/42/account-disable {Basic} {Json} {Json}"),
        Row.Of(AuthApi.DoPasswordUpdate.With(new() { CurrentPassword = "a", NewPassword = "b", NewPasswordRepeated = "b" }),
            $$"""POST /auth/update-password {{Basic}} - {{Json}} {"currentPassword":"a","newPassword":"b","newPasswordRepeated":"b"}"""),
        Row.Of(AuthApi.GetClientCredentialToken, $"GET /auth/jwt/client-credentials-token {Basic} {Json} {Json}"),
        Row.Of(AuthApi.RefreshTokens.With(new() { RefreshToken = "old" }),
            $$"""POST /auth/jwt/refresh - {{Json}} {{Json}} {"invalidateToken":false,"refreshToken":"old"}"""),
        Row.Of(AuthApi.RequestPasswordResetEmail.With("a+b/c?@d.e"),
            $"GET /auth/request-password-reset/a%2Bb%2Fc%3F%40d.e - {Json} {Json}"),
        Row.Of(AuthApi.ResendActivationEmail.With("a@b.c"), $"POST /auth/resend-activation-email/a%40b.c - {Json} {Json}"),
        Row.Of(AuthApi.ResetPassword.With(new() { UserId = 42, NewPassword = "b", ResetCode = new(ResetCode) }),
            $$"""POST /auth/do-password-reset - - {{Json}} {"userId":42,"newPassword":"b","resetCode":"{{ResetCode}}"}"""),
        Row.Of(AuthApi.UpgradeGuestUser.With(new() { Email = "a@b.c", Password = "pw", MarketingEmails = true }),
            $$"""POST /auth/upgrade_guest {{Basic}} {{Json}} {{Json}} {"email":"a@b.c","password":"pw","marketingEmails":true,"referralUserId":0}"""),

        Row.Of(UserApi.DeleteUserPicture.With(42), $"DELETE /user/42/picture {Basic} {Json} {Json}"),
        Row.Of(UserApi.FindUser.With(new("12345")), $$"""PUT /user/find {{Basic}} {{Json}} {{Json}} {"freeText":"12345"}"""),
        Row.Of(UserApi.GetCurrentUser, $"GET /user/me {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUser.With(42), $"GET /user/42 - {Json} {Json}"),
        Row.Of(UserApi.GetUserGameStats.With(42, 3), $"GET /user/42/stats/game/3 {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserPicture.With(42), $"GET /user/42/picture {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserPreferences.With(42), $"GET /user/42/preferences {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserProfile.With(42), $"GET /user/42/profile/private {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserPublicProfile.With(42), $"GET /user/42/profile/public - {Json} {Json}"),
        Row.Of(UserApi.GetUserStats.With(-1), $"GET /user/-1/stats {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUsers, $"GET /sysadmin/users {Basic} {Json} {Json}"),
        Row.Of(UserApi.PutUserPicture.With(42, null), $"PUT /user/42/picture {Basic} {Json} {Json}"),
        Row.Of(UserApi.PutUserPreferences.With(42, new() { EnabledNotifications = [NotificationsEnumDTO.Email, NotificationsEnumDTO.Sms] }),
            $$"""PUT /user/42/preferences {{Basic}} {{Json}} {{Json}} {"enabledNotifications":["email","sms"],"enabledMarketing":null}"""),
        Row.Of(UserApi.PutUserProfile.With(42, null), $"PUT /user/42/profile/private {Basic} {Json} {Json}"),
        Row.Of(UserApi.SetUserDisplayName.With(42, new() { DisplayName = "Ada" }),
            $$"""PUT /user/42/display_name {{Basic}} {{Json}} {{Json}} {"displayName":"Ada"}"""),
        Row.Of(UserApi.UserPing, $"PUT /user/ping {Basic} {Json} {Json}"),

        Row.Of(GameserverApi.EventEndedGame.With(42, new()
            { PlayerPositions = new() { ["7"] = 0, ["8"] = 1 }, EndMethod = RoomEndMethodEnumDTO.Playerdisconnected, DisconnectedUserId = 8 }),
            $$"""PUT /game/42/end-game - {{Json}} {{Json}} {"endedAt":null,"playerPositions":{"7":0,"8":1},"endMethod":"player_disconnected","disconnectedUserId":8}"""),
        Row.Of(GameserverApi.EventStartedGame.With(42), $"PUT /game/42/start-game - {Json} {Json}"),
        Row.Of(GameserverApi.EventPlayersMissing.With(42, new() { UserIds = [12, 13] }),
            $$"""PUT /game/42/missing-players - {{Json}} {{Json}} {"userIds":[12,13]}"""),
        Row.Of(GameserverApi.PutGamePoints.With(42, new()),
            $$"""PUT /game/42/points - {{Json}} {{Json}} {"roomId":0,"points":null}"""),
        Row.Of(GameserverApi.PutGameServer.With(new() { Address = ":7777", VoicePort = 7778 }),
            $$"""PUT /game/server - {{Json}} {{Json}} {"id":"{{Guid.Empty}}","address":":7777","voicePort":7778,"isClosing":false}"""),

        Row.Of(ApplicationApi.CreateApplicationInfo.With(null), $"POST /application/create_info {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.DeleteApplicationInfo.With(7), $"DELETE /application/delete_info/7 {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.GetAllApplicationInfo, $"GET /application/get_all_info {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.GetApplicationInfo.With(new() { Platform = "android", Version = "1.2" }),
            $$"""POST /application/get_info - {{Json}} {{Json}} {"platform":"android","version":"1.2"}"""),

        Row.Of(UserApi.AddFriendImmediate.With(42, 9), $"PUT /user/42/friends/addFriendImmediate/9 {Basic} {Json} {Json}"),
        Row.Of(UserApi.CancelFriendRequest.With(42, 9), $"PUT /user/42/friends/cancelRequest/9 {Basic} {Json} {Json}"),
        Row.Of(UserApi.DeclineUserRoomInvite(roomId: 7, userId: 42), $"POST /user/42/room-invites/7/decline {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetFriendRequestsInbox.With(42), $"GET /user/42/friendrequests/inbox {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetFriendRequestsOutbox.With(42), $"GET /user/42/friendrequests/outbox {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetFriends.With(42), $"GET /user/42/friends/list {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserRoomInvitesInbox.With(42), $"GET /user/42/room-invites/inbox {Basic} {Json} {Json}"),
        Row.Of(UserApi.GetUserRoomInvitesOutbox.With(42), $"GET /user/42/room-invites/outbox {Basic} {Json} {Json}"),
        Row.Of(UserApi.RemoveFriend.With(42, 9), $"PUT /user/42/friends/remove/9 {Basic} {Json} {Json}"),
        Row.Of(UserApi.RespondFriendRequest.With(42, 9, new() { Rsvp = true }),
            $$"""PUT /user/42/friends/respondRequest/9 {{Basic}} {{Json}} {{Json}} {"rsvp":true}"""),
        Row.Of(UserApi.SendFriendRequest.With(42, 9), $"PUT /user/42/friends/sendRequest/9 {Basic} {Json} {Json}"),

        Row.Of(RoomApi.CheckForLobbyRoom, $"GET /room/check-user-in-room {Basic} {Json} {Json}"),
        Row.Of(RoomApi.CreateRoom.With(new() { GameId = 2, Type = RoomTypeEnumDTO.Private, NumberOfPlayers = 4 }),
            $$"""POST /room {{Basic}} {{Json}} {{Json}} {"gameId":2,"type":"private","deviceToken":null,"numberOfPlayers":4}"""),
        Row.Of(RoomApi.GetRoom.With(12), $"GET /room/12 {Basic} {Json} {Json}"),
        Row.Of(RoomApi.JoinRoom.With(12, new() { AccessToken = "in" }),
            $$"""PUT /room/12/join {{Basic}} {{Json}} {{Json}} {"accessToken":"in","deviceToken":null}"""),
        Row.Of(RoomApi.LeaveRoom.With(-1, new()), $$"""PUT /room/-1/leave {{Basic}} {{Json}} {{Json}} {"deviceToken":null}"""),
        Row.Of(RoomApi.MakeRoomPublic.With(12), $"POST /room/12/make-public {Basic} {Json} {Json}"),
        Row.Of(RoomApi.RoomAddBot.With(12), $"POST /room/12/add-bot {Basic} {Json} {Json}"),
        Row.Of(RoomApi.RoomFillWithBots.With(12), $"POST /room/12/fill-with-bots {Basic} {Json} {Json}"),
        Row.Of(RoomApi.RoomRemoveBot.With(12, new() { FakeUserId = 3 }),
            $$"""POST /room/12/remove-bot {{Basic}} {{Json}} {{Json}} {"fakeUserId":3}"""),
        Row.Of(RoomApi.UpdateRoom.With(12, new() { RoomId = 12, Type = RoomTypeEnumDTO.Public }),
            $$"""PUT /room/12 {{Basic}} {{Json}} {{Json}} {"roomId":12,"userId":0,"game":null,"type":"public","numberOfPlayers":0,"players":null,"serverInstanceURL":null,"serverMatchId":"{{Guid.Empty}}"}"""),
        Row.Of(RoomApi.UserIsReadyToStartGame.With(12, new() { Flag = true }),
            $$"""PUT /room/12/start-ready {{Basic}} {{Json}} {{Json}} {"flag":true}"""),
        Row.Of(RoomApi.InviteFriendToRoom.With(12, new() { FriendUserId = 9 }),
            $$"""PUT /room/12/invite {{Basic}} {{Json}} {{Json}} {"friendUserId":9}"""),
        Row.Of(RoomApi.CancelRoomInvite.With(12, new() { FriendUserId = 9 }),
            $$"""PUT /room/12/cancel-invite {{Basic}} {{Json}} {{Json}} {"friendUserId":9}"""),
        Row.Of(RoomApi.KickFromRoom.With(12, new() { UserId = 5 }), $$"""PUT /room/12/kick {{Basic}} {{Json}} {{Json}} {"userId":5}"""),
        Row.Of(LobbyApi.JoinLobby.With(3, new() { DeviceToken = "here" }),
            $$"""PUT /lobby/3/join {{Basic}} {{Json}} {{Json}} {"deviceToken":"here"}"""),
        Row.Of(LobbyApi.LeaveLobby.With(3, new()), $$"""PUT /lobby/3/leave {{Basic}} {{Json}} {{Json}} {"deviceToken":null}"""),

        Row.Of(EventApi.CheckForLobbyRoom, $"GET /room/check-user-in-room {Basic} {Json} {Json}"),
        Row.Of(EventApi.GetFriendRequestsInbox.With(42), $"GET /user/42/friendrequests/inbox {Basic} {Json} {Json}"),
        Row.Of(EventApi.GetFriendRequestsOutbox.With(42), $"GET /user/42/friendrequests/outbox {Basic} {Json} {Json}"),
        Row.Of(EventApi.GetUserRoomInvitesInbox.With(42), $"GET /user/42/room-invites/inbox {Basic} {Json} {Json}"),
        Row.Of(EventApi.GetUserRoomInvitesOutbox.With(42), $"GET /user/42/room-invites/outbox {Basic} {Json} {Json}"),
        Row.Of(EventApi.LeaveLobby.With(-1, new()), $$"""PUT /lobby/-1/leave {{Basic}} {{Json}} {{Json}} {"deviceToken":null}"""),
        Row.Of(EventApi.UserIsReadyToStartGame.With(12, new()), $$"""PUT /room/12/start-ready {{Basic}} {{Json}} {{Json}} {"flag":false}"""),

        Row.Of(GameApi.CreateSoloGameResult.With(new() { GameId = 3 }),
            $$"""POST /game/create_solo_game_result {{Basic}} {{Json}} {{Json}} {"gameId":3}"""),
        Row.Of(GameApi.GetGamesList, $"GET /game/list_games {Basic} {Json} {Json}"),
        Row.Of(GameApi.UpdateSoloGameResult.With(new() { Id = 5, UserId = 42, GameId = 3 }),
            $$"""PUT /game/update_solo_game_result {{Basic}} {{Json}} {{Json}} {"id":5,"userId":42,"gameId":3,"startTime":"0001-01-01T00:00:00","endTime":"0001-01-01T00:00:00","data":null}"""),
        Row.Of(LiveApi.JoinStreamingChannel, $"GET /live/join-channel {Basic} {Json} {Json}"),
        Row.Of(MessageApi.ListActiveStartupMessages, $"GET /startupmessage/active - {Json} {Json}"),

        Row.Of(StoreApi.BuyStoreItem.With(new() { StoreItemId = 8 }),
            $$"""PUT /store/buy_store_item {{Basic}} {{Json}} {{Json}} {"storeItemId":8}"""),
        Row.Of(StoreApi.GetStoreItems, $"GET /store/list_store_items {Basic} {Json} {Json}"),
        Row.Of(InventoryApi.ActivateInventoryItem.With(null), $"PUT /inventory/activate_inventory_item {Basic} {Json} {Json}"),
        Row.Of(InventoryApi.ClearInventory, $"PUT /inventory/clear_inventory {Basic} {Json} {Json}"),
        Row.Of(InventoryApi.GetAllInventoryItems, $"GET /inventory/list_all_inventory_items - {Json} {Json}"),
        Row.Of(InventoryApi.GetUserInventoryItems, $"GET /inventory/list_user_inventory_items {Basic} {Json} {Json}"),

        Row.Of(PushApi.GetClientDeviceToken, $"GET /message/token {Basic} {Json} {Json}"),
        Row.Of(PushApi.SaveClientDeviceToken.With(new("here")),
            $$"""PUT /message/token {{Basic}} {{Json}} {{Json}} {"token":"here","deviceDescription":null}"""),
        Row.Of(PushApi.PutTestPushMessageToDeviceToken.With("here", new() { Event = EventMessageEnumDTO.EHostLeftRoom }),
            $$"""PUT /push/test/token/here - - {{Json}} {"event":"eHostLeftRoom","msg":null}"""),
        Row.Of(PushApi.PutTestPushMessageToTopic.With("news", null), $"PUT /push/test/topic/news - - {Json}"),
        Row.Of(TestApi.PutTestPushMessageToDeviceToken.With("here", null), $"PUT /push/test/token/here - - {Json}"),
        Row.Of(TestApi.PutTestPushMessageToTopic.With("news", null), $"PUT /push/test/topic/news - - {Json}"),
        Row.Of(SysadminApi.GetUsers, $"GET /sysadmin/users {Basic} {Json} {Json}"),

        Row.Of(ProgressionApi.ClaimUserEventReward.With(6, 42, new() { FlagAsSeen = true }),
            $$"""PUT /progression/rewards/event-goal/6/users/42/claim {{Basic}} {{Json}} {{Json}} {"flagAsSeen":true}"""),
        Row.Of(ProgressionApi.FlagUserEventRewardAsSeen.With(6, 42),
            $"PUT /progression/rewards/event-goal/6/users/42/flagAsSeen {Basic} {Json} {Json}"),
        Row.Of(ProgressionApi.GetEventGoalAndProgress.With(6, 42), $"GET /progression/event-goal/6/users/42 {Basic} {Json} {Json}"),
        Row.Of(ProgressionApi.GetEventGoalsAndProgress.With(42), $"GET /progression/event-goal-progress/users/42 {Basic} {Json} {Json}"),
        Row.Of(ProgressionApi.SendProgressionEvent.With(null), $"POST /progression/event {Basic} {Json} {Json}"),
        Row.Of(LeaderboardApi.GetLeaderboardTopX.With(2), $"GET /leaderboard/2/top - {Json} {Json}"),
        Row.Of(LeaderboardApi.GetLeaderboardUserGameRating.With(2, 42), $"GET /leaderboard/2/user/42/rating - {Json} {Json}"),
        Row.Of(LeaderboardApi.GetLeaderboardUserRating.With(42), $"GET /leaderboard/user/42/ratings - {Json} {Json}"),
        Row.Of(LeaderboardApi.GetUserLeaderboards.With(42), $"GET /leaderboard/42/all {Basic} {Json} {Json}"),

        Row.Of(AppApi.AppActivePlannedUpdates, $"GET /app/planned-updates - {Json} {Json}"),
        Row.Of(AppApi.AppClientReleaseVersion.With(ClientOsEnumDTO.ANDROID, "1.2/3"),
            $"GET /app/api-compatibility/ANDROID/1.2%2F3 - {Json} {Json}"),
        Row.Of(AppApi.AppErrorLog.With(new("")),
            $$"""PUT /app/log - {{Json}} {{Json}} {"msg":"","logLevel":"error","device":null,"os":null,"build":null,"userId":null,"deviceToken":null}"""),
        Row.Of(AppApi.EventAppExited.With(42, new() { Build = "1.2" }),
            $$"""PUT /app/42/exit {{Basic}} {{Json}} {{Json}} {"device":null,"os":null,"build":"1.2","userId":null,"deviceToken":null}"""),
        Row.Of(AppApi.EventAppFreeze.With(42, new()), $$"""PUT /app/42/freeze {{Basic}} {{Json}} {{Json}} {"deviceToken":null}"""),
        Row.Of(AppApi.EventAppResumed.With(42, new()),
            $$"""PUT /app/42/resume {{Basic}} {{Json}} {{Json}} {"device":null,"os":null,"build":null,"userId":null,"deviceToken":null}"""),
        Row.Of(AppApi.EventAppStarted.With(42, new()),
            $$"""POST /app/42/started {{Basic}} {{Json}} {{Json}} {"device":null,"os":null,"build":null,"userId":null,"deviceToken":null}"""),
        Row.Of(AppApiExtended.EventAppExited.With(42, null), $$"""PUT /app/42/exit {{Basic}} {{Json}} {{Json}} {}"""),
        Row.Of(AppApiExtended.EventAppFreeze.With(42), $$"""PUT /app/42/freeze {{Basic}} {{Json}} {{Json}} {}"""),
        Row.Of(AppApiExtended.EventAppOpened.With(42, null), $$"""PUT /app/42/opened - {{Json}} {{Json}} {}"""),
        Row.Of(LegalApi.LegalCheck.With(42), $"GET /legal/42/check {Basic} {Json} {Json}"),
        Row.Of(LegalApi.LegalSignEula.With(42), $"PUT /legal/42/signEula {Basic} {Json} {Json}"),
        Row.Of(LegalApi.LegalSignPrivacy.With(42), $"PUT /legal/42/signPrivacy {Basic} {Json} {Json}"),
        Row.Of(DeepLinkingApi.ConstructDeepLink.With(new() { DeepLinkAppendableDataList = [new() { DataKey = "app_link", DataValue = "app:store" }] }),
            $$"""POST /deeplink/construct {{Basic}} {{Json}} {{Json}} {"deepLinkAppendableDataList":[{"dataKey":"app_link","dataValue":"app:store"}]}"""),
    ];

    /// <summary>
    /// Covers the table from three sides: the requests that arrive, the lines that are logged on
    /// the way, and the set of operations that have a row.
    /// </summary>
    [Fact]
    public async Task Every_operation_is_sent_as_its_row_says()
    {
        var backend = new Recorder();
        // Only the user name is set. It is enough for the operations that want credentials to send
        // the Basic value, which is how the rows tell them from the others.
        var client = backend.Client(settings => settings.Username = "Ada");
        // Entries are taken from whichever thread writes them, since the calls are asynchronous,
        // so the collection must stand concurrent use.
        var log = new ConcurrentQueue<string>();
        using var listening = Log.Listen(entry => log.Enqueue(entry.Message));

        // One call is awaited before the next begins. The comparison below depends on order, and
        // calls running side by side could reach the recorder in another one.
        foreach (var row in Rows)
            await row.Send(client);

        // Compares the whole sequence, so a request that is missing, sent twice or altered in a
        // single character fails. The rows' texts are in the order in which they were sent.
        Assert.Equal(Rows.Select(row => row.Sent), backend.Requests);
        // The log has to show the route with its placeholder, not the path with the argument
        // filled in.
        Assert.Contains("[ServiceInvoker] Calling 'http://backend/auth/resend-activation-email/{email}'", log);
        // This is how the address looks in the paths of ChangeEmail and ResendActivationEmail.
        // Logging the finished path instead of the route would put a user's address into the log,
        // and this line would catch it.
        Assert.DoesNotContain(log, line => line.Contains("a%40b.c"));
        // Both sides are sorted because reflection does not follow the order of the table.
        // Duplicates survive the sorting, so an operation with two rows fails just as one with
        // none does.
        Assert.Equal(AllOperations().Order(), Rows.Select(row => $"{row.Operation}").Order());
    }

    /// <summary>
    /// Uses the same text as the sending test but needs no client. Path and body are turned back
    /// into the arguments they came from, which keeps the writing and the reading of a route in
    /// step.
    /// </summary>
    [Fact]
    public void The_service_reads_from_a_request_what_the_client_wrote_and_can_write_what_the_client_reads()
    {
        // The check on routes in this loop compares a path with all rows of the same method. GET
        // /room/check-user-in-room, for example, must match CheckForLobbyRoom in both classes but
        // not GetRoom, whose route takes a number in that place. If GetRoom accepted the word, two
        // different route paths would claim one request and the test would fail. The same goes for
        // /user/me beside /user/42.
        foreach (var (operation, arguments, sent, _) in Rows)
        {
            // Splitting at spaces gives the method at 0 and the path at 1. That works because a
            // path in the table holds no raw space.
            var path = sent.Split(' ')[1];
            // Gives the values in the path, such as 42 and 3 for /user/42/stats/game/3. The result
            // is null when the path does not fit the route, which the filter further down uses to
            // find the other rows that match.
            var read = operation.ArgumentsIn(path)!;
            // The body is by convention the last argument, and its text starts at the first brace
            // of the row, as a sent path contains none. A null body, as in PutUserPicture with 42
            // and null, has nothing to be read back and is passed over.
            if (operation.Body is { } body && arguments[^1] is not null)
                read = [.. read, RecordJson.Read(Encoding.UTF8.GetBytes(sent[sent.IndexOf('{')..]), body)!];

            // OfType drops null arguments, so 42 and null become just 42, in line with the body
            // that was passed over above. For the rest, the body read from the text must equal the
            // one that was given, not merely have the same type.
            Assert.Equal(arguments.OfType<object>(), read);
            // Some requests belong to two operations.
            Assert.All(
                Rows.Where(row => row.Operation.Route.Method == operation.Route.Method && row.Operation.ArgumentsIn(path) is not null),
                row => Assert.Equal(operation.Route.Path, row.Operation.Route.Path));
            // The service has to be able to write the result, so its type must be known to the
            // JSON context, which returns null for a type it has no information about. Nothing
            // marks an operation without a result and needs no entry there. The operation is given
            // as the message, since the loop would not otherwise tell which row failed.
            Assert.True(operation.Result == typeof(Nothing) || RecordJson.Default.GetTypeInfo(operation.Result) is not null, $"{operation}");
        }
    }

    /// <summary>
    /// The number counts only if seat occurs once with a usable value. No query, an empty value, a
    /// word, a negative number and a repeated seat all give null instead of an exception, and other
    /// names such as table are ignored.
    /// </summary>
    [Theory]
    [InlineData("", null)]
    [InlineData("?seat=", null)]
    [InlineData("?seat=last", null)]
    [InlineData("?seat=-3", null)]
    [InlineData("?seat=3&seat=4", null)]
    [InlineData("?table=2&seat=3", 3L)]
    public void A_number_that_was_added_to_a_request_may_be_anything(string query, long? seat) => Assert.Equal(seat, RoomApi.Seat.In(query));

    /// <summary>
    /// Building a request with a null argument is allowed; the complaint comes from Call, as a
    /// failed task. Which arguments are required depends on the operation: PutUserPicture is sent
    /// with a null body in the table, while those below refuse one.
    /// </summary>
    [Fact]
    public async Task A_missing_argument_fails_the_task_and_sends_nothing()
    {
        var backend = new Recorder();
        var client = backend.Client();

        // The message names the parameter, the API class and the operation, so renaming one of
        // them changes what callers get to see.
        await Fails("Missing required parameter 'userBasicLoginDTO' when calling AuthApi->AuthLogin",
            client.Call(AuthApi.AuthLogin.With(null!)));
        // Here the missing value belongs in the path rather than in the body, and it is refused in
        // the same way.
        await Fails("Missing required parameter 'email' when calling AuthApi->ResendActivationEmail",
            client.Call(AuthApi.ResendActivationEmail.With(null!)));
        // The path value is present and only the body is missing, so the check must look at more
        // than the first argument.
        await Fails("Missing required parameter 'setDisplayNameDTO' when calling UserApi->SetUserDisplayName",
            client.Call(UserApi.SetUserDisplayName.With(1, null!)));
        // LeaveLobby is also found in LobbyApi. The message must name the class whose operation
        // was used.
        await Fails("Missing required parameter 'leaveLobbyParamsDTO' when calling EventApi->LeaveLobby",
            client.Call(EventApi.LeaveLobby.With(1, null!)));
        await Fails("Missing required parameter 'appInfoDTO' when calling AppApi->EventAppExited",
            client.Call(AppApi.EventAppExited.With(1, null!)));
        // The calls above have been awaited by now, so an empty list proves that the arguments
        // were checked before anything was sent.
        Assert.Empty(backend.Requests);

        // Takes a task, not a function, so Call has already returned when this runs. An operation
        // that threw directly from Call would fail the test before reaching this method, which is
        // what holds the client to reporting through the task.
        static async Task Fails(string message, Task call)
        {
            var failure = await Assert.ThrowsAsync<ApiException>(() => call);
            // The code is 400, as for a request that a server turns down, although the recorder
            // never got one. Callers can treat both cases alike.
            Assert.Equal((400, message), (failure.ErrorCode, failure.Message));
        }
    }

    /// <summary>
    /// Covers the two ways in which a default header can meet one that the operation deals with
    /// itself: Authorization is taken over, a different Accept is refused.
    /// </summary>
    [Fact]
    public async Task A_default_header_goes_along_but_can_not_ask_for_another_kind_of_answer()
    {
        var backend = new Recorder();
        // No user name is set here, so the default header is the only source for Authorization.
        var client = backend.Client(settings => settings.DefaultHeader["Authorization"] = "Guest pass");
        await client.Call(UserApi.UserPing);
        // The value arrives exactly as it was set, in the column where the table has the Basic
        // value for UserPing. The media types are the same as in the table.
        Assert.Equal([$"PUT /user/ping Guest pass {Json} {Json}"], backend.Requests);

        // Changed on a client that has already made a call, so the settings must be looked at
        // again for the next one and not only when the client is made.
        client.Configuration.DefaultHeader["Accept"] = "text/html";
        await Assert.ThrowsAsync<ArgumentException>(() => client.Call(UserApi.UserPing));
        // Still the one request from before: the refused call failed before it reached the
        // recorder.
        Assert.Single(backend.Requests);
    }

    /// <summary>
    /// Reads the public static fields of the types that share a namespace with AuthApi, passing
    /// null to GetValue because there is no instance. The fields are turned into text to be
    /// compared with the operations in the table, so a public static field of another kind placed
    /// in that namespace would be listed too and would need a row.
    /// </summary>
    private static IEnumerable<string> AllOperations() =>
        from api in typeof(AuthApi).Assembly.GetTypes()
        where api.Namespace == typeof(AuthApi).Namespace
        from field in api.GetFields(BindingFlags.Public | BindingFlags.Static)
        select $"{field.GetValue(null)}";

    /// <summary>
    /// Keeps Operation and Arguments beside the expected text, so that the reading test can work
    /// without sending anything. Send hides the result type of the request, which lets operations
    /// with different results stand in one array.
    /// </summary>
    private sealed record Row(Operation Operation, IReadOnlyList<object?> Arguments, string Sent, Func<ApiClient, Task> Send)
    {
        /// <summary>
        /// T is inferred from the request and lives on only in the captured call, which runs when a
        /// test passes in a client. The rows are built in a static initializer, so an exception
        /// while making one of them fails the tests of this class together, as a
        /// TypeInitializationException, and not just the one that uses the row.
        /// </summary>
        public static Row Of<T>(IRequest<T> request, string sent) =>
            new(request.Operation, request.Arguments, sent, client => client.CallWithHttpInfo(request));
    }
}
