using System.Collections.Concurrent;
using System.Reflection;
using System.Text;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Tests;

public class OperationTests
{
    private const string Json = "application/json";
    private const string Basic = "Basic QWRhOg==";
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
            $$"""PUT /game/42/end-game - {{Json}} {{Json}} {"playerPositions":{"7":0,"8":1},"endMethod":"player_disconnected","disconnectedUserId":8}"""),
        Row.Of(GameserverApi.EventStartedGame.With(42), $"PUT /game/42/start-game - {Json} {Json}"),

        Row.Of(ApplicationApi.CreateApplicationInfo.With(null), $"POST /application/create_info {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.DeleteApplicationInfo.With(7), $"DELETE /application/delete_info/7 {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.GetAllApplicationInfo, $"GET /application/get_all_info {Basic} {Json} {Json}"),
        Row.Of(ApplicationApi.GetApplicationInfo.With(new() { Platform = "android", Version = "1.2" }),
            $$"""POST /application/get_info - {{Json}} {{Json}} {"platform":"android","version":"1.2"}"""),
    ];

    [Fact]
    public async Task Every_operation_is_sent_as_its_row_says()
    {
        var backend = new Recorder();
        var client = backend.Client(settings => settings.Username = "Ada");
        var log = new ConcurrentQueue<string>();
        using var listening = Log.Listen(entry => log.Enqueue(entry.Message));

        foreach (var row in Rows)
            await row.Send(client);

        Assert.Equal(Rows.Select(row => row.Sent), backend.Requests);
        Assert.Contains("[ServiceInvoker] Calling 'http://backend/auth/resend-activation-email/{email}'", log);
        Assert.DoesNotContain(log, line => line.Contains("a%40b.c"));
        Assert.Equal(AllOperations().Order(), Rows.Select(row => $"{row.Operation}").Order());
    }

    [Fact]
    public void The_service_reads_from_a_request_what_the_client_wrote_and_can_write_what_the_client_reads()
    {
        foreach (var (operation, arguments, sent, _) in Rows)
        {
            var path = sent.Split(' ')[1];
            var read = operation.ArgumentsIn(path)!;
            if (operation.Body is { } body && sent.Contains('{'))
                read = [.. read, RecordJson.Read(Encoding.UTF8.GetBytes(sent[sent.IndexOf('{')..]), body)!];

            Assert.Equal(arguments.OfType<object>(), read);
            Assert.Equal([operation], Rows.Select(row => row.Operation).Where(
                other => other.Route.Method == operation.Route.Method && other.ArgumentsIn(path) is not null));
            Assert.True(operation.Result == typeof(Nothing) || RecordJson.Default.GetTypeInfo(operation.Result) is not null, $"{operation}");
        }
    }

    [Fact]
    public async Task A_missing_argument_fails_the_task_and_sends_nothing()
    {
        var backend = new Recorder();
        var client = backend.Client();

        await Fails("Missing required parameter 'userBasicLoginDTO' when calling AuthApi->AuthLogin",
            client.Call(AuthApi.AuthLogin.With(null!)));
        await Fails("Missing required parameter 'email' when calling AuthApi->ResendActivationEmail",
            client.Call(AuthApi.ResendActivationEmail.With(null!)));
        await Fails("Missing required parameter 'setDisplayNameDTO' when calling UserApi->SetUserDisplayName",
            client.Call(UserApi.SetUserDisplayName.With(1, null!)));
        Assert.Empty(backend.Requests);

        static async Task Fails(string message, Task call)
        {
            var failure = await Assert.ThrowsAsync<ApiException>(() => call);
            Assert.Equal((400, message), (failure.ErrorCode, failure.Message));
        }
    }

    [Fact]
    public async Task A_default_header_goes_along_but_can_not_ask_for_another_kind_of_answer()
    {
        var backend = new Recorder();
        var client = backend.Client(settings => settings.DefaultHeader["Authorization"] = "Guest pass");
        await client.Call(UserApi.UserPing);
        Assert.Equal([$"PUT /user/ping Guest pass {Json} {Json}"], backend.Requests);

        client.Configuration.DefaultHeader["Accept"] = "text/html";
        await Assert.ThrowsAsync<ArgumentException>(() => client.Call(UserApi.UserPing));
        Assert.Single(backend.Requests);
    }

    private static IEnumerable<string> AllOperations() =>
        from api in typeof(AuthApi).Assembly.GetTypes()
        where api.Namespace == typeof(AuthApi).Namespace
        from field in api.GetFields(BindingFlags.Public | BindingFlags.Static)
        select $"{api.Name}->{field.Name}";

    private sealed record Row(Operation Operation, IReadOnlyList<object?> Arguments, string Sent, Func<ApiClient, Task> Send)
    {
        public static Row Of<T>(IRequest<T> request, string sent) =>
            new(request.Operation, request.Arguments, sent, client => client.CallWithHttpInfo(request));
    }
}
