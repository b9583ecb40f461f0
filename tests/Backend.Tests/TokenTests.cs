/*
 * Tests how the client renews a refused access token and repeats the call. xUnit makes a new
 * instance for each test, so each starts with its own loop, Recorder and client, holding the
 * tokens "old" and "good". The shared backend holds each reply until the next frame, and frames
 * pass only when a test runs the loop. A test can therefore stop while a refresh is under way,
 * change something, and then let Run finish the call. The results are read from the recorded
 * requests, the settings and the list of events.
 */
using System.Net;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Backend.Tests;

/// <summary>The backend of these tests accepts only the token "new", and gives it to each caller that asks for one.</summary>
public sealed class TokenTests : IDisposable
{
    private const string Json = "application/json";
    /// <summary>
    /// The "-" means that the refresh carries no authorization, so the expired token isn't sent
    /// along.
    /// </summary>
    private const string Refresh = $$"""POST /auth/jwt/refresh - {{Json}} {{Json}} {"invalidateToken":false,"refreshToken":"good"}""";

    private readonly GameLoop loop = new(new ManualTime());
    private readonly Recorder backend;
    private readonly ApiClient client;
    private readonly List<string> told = [];
    /// <summary>
    /// Only requests for tokens look at this; a ping is answered even when it is false.
    /// </summary>
    private bool connected = true;

    public TokenTests()
    {
        backend = new Recorder { Reply = Reply, Delay = () => Clock.NextFrame() };
        client = backend.Client(settings => (settings.AccessToken, settings.RefreshToken) = ("old", "good"));
        // The count shows when the event comes: "after 2" is after the ping and the refresh, but
        // before the second ping.
        client.OnJwtTokensRefreshed += (access, refresh) => told.Add($"{access} {refresh} after {backend.Requests.Count}");
    }

    private Configuration Settings => client.Configuration;

    public void Dispose() => loop.Dispose();

    [Fact]
    public void An_expired_token_costs_one_refresh_and_one_more_try()
    {
        Run(client.Call(UserApi.UserPing));

        Assert.Equal([Ping("Bearer old"), Refresh, Ping("Bearer new")], backend.Requests);
        Assert.Equal(["new next after 2"], told);
        Assert.Equal(("new", "next"), (Settings.AccessToken, Settings.RefreshToken));
    }

    [Fact]
    public void Ten_calls_at_once_and_one_begun_during_the_refresh_share_it()
    {
        // ToList starts the ten calls now; without it, Select would start them only when the list
        // is read, after the loop below.
        var calls = Enumerable.Range(0, 10).Select(_ => (Task)client.Call(UserApi.UserPing)).ToList();
        // The Recorder notes a request before it delays the reply, so the refresh is still open
        // when this loop ends.
        while (!backend.Requests.Contains(Refresh))
            loop.RunFrame();
        Run(Task.WhenAll([.. calls, client.Call(UserApi.UserPing)]));

        // The eleventh call waits for the refresh and never sends "old": 10 first tries, 1
        // refresh, 11 pings with "new".
        Assert.Equal((10, 1, 11), (Count(Ping("Bearer old")), Count(Refresh), Count(Ping("Bearer new"))));
        Assert.Single(told);
    }

    [Fact]
    public void After_a_failed_refresh_the_next_call_refreshes_the_token()
    {
        connected = false;
        Assert.Throws<HttpRequestException>(() => Run(client.Call(UserApi.UserPing)));
        // The refused access token is gone but the refresh token is kept, so the next call begins
        // with a refresh and not with a ping.
        Assert.Equal(("", "good"), (Settings.AccessToken ?? "", Settings.RefreshToken));

        connected = true;
        backend.Requests.Clear();
        Run(client.Call(UserApi.UserPing));
        Assert.Equal([Refresh, Ping("Bearer new")], backend.Requests);
    }

    [Fact]
    public void A_user_who_signs_out_during_a_refresh_stays_signed_out()
    {
        var call = client.Call(UserApi.UserPing);
        while (!backend.Requests.Contains(Refresh))
            loop.RunFrame();
        // The refresh will still bring "new" and "next"; neither may be stored, and no event may
        // be raised.
        Settings.SignOut();

        Assert.Equal(401, Assert.Throws<ApiException>(() => Run(call)).ErrorCode);
        Assert.Equal((null, null), (Settings.AccessToken, Settings.RefreshToken));
        Assert.Empty(told);
    }

    [Fact]
    public void A_second_refusal_is_final_and_one_without_a_token_changes_nothing()
    {
        // This refresh succeeds but yields the token "unknown", which is refused again: ping,
        // refresh, ping make 3 requests.
        Settings.RefreshToken = "useless";
        Assert.Equal(401, Assert.Throws<ApiException>(() => Run(client.Call(UserApi.UserPing))).ErrorCode);
        Assert.Equal(3, backend.Requests.Count);

        // Without an access token, one call also refreshes the token only once.
        backend.Requests.Clear();
        Settings.AccessToken = null;
        Assert.Equal(401, Assert.Throws<ApiException>(() => Run(client.Call(UserApi.UserPing))).ErrorCode);
        // With no access token the refresh comes first, and the refused ping after it doesn't
        // start another.
        Assert.Equal(2, backend.Requests.Count);

        backend.Requests.Clear();
        Settings.SignOut();
        Assert.Equal(401, Assert.Throws<ApiException>(() => Run(client.Call(UserApi.UserPing))).ErrorCode);
        // With nothing to get a token from, the ping goes out once without authorization and its
        // 401 goes to the caller.
        Assert.Equal([Ping("-")], backend.Requests);
    }

    [Fact]
    public void A_game_server_gets_its_next_token_for_its_name_and_password()
    {
        (Settings.RefreshToken, Settings.Username, Settings.Password) = (null, "server", "secret");
        // With no refresh token, the client falls back to the name and password, sent as Basic
        // authorization.
        Run(client.Call(UserApi.UserPing));

        Assert.Equal(
            [Ping("Bearer old"), $"GET /auth/jwt/client-credentials-token Basic c2VydmVyOnNlY3JldA== {Json} {Json}", Ping("Bearer new")],
            backend.Requests);
    }

    [Fact]
    public void A_blocking_call_gets_a_token_by_itself_while_others_wait_for_theirs()
    {
        var call = client.Call(UserApi.UserPing);
        while (!backend.Requests.Contains(Refresh))
            loop.RunFrame();

        // This client shares the settings but has a Recorder without delay: a blocking call holds
        // the thread that runs the frames, so it could not wait for one.
        var last = new ApiClient(Settings, new(new Recorder { Reply = Reply })).CallBlocking(UserApi.UserPing);
        Assert.Equal(200, last.StatusCode);
        Run(call);
    }

    private static string Ping(string authorization) => $"PUT /user/ping {authorization} {Json} {Json}";

    /// <summary>
    /// "useless" is tested first, because that request is also one for a token and would otherwise
    /// get "new".
    /// </summary>
    private (HttpStatusCode Status, string Content) Reply(string request) =>
        request.Contains("useless") ? (HttpStatusCode.OK, """{"access_token":"unknown","refresh_token":"useless"}""")
        : request.Contains("/auth/jwt/") ? connected
            ? (HttpStatusCode.OK, """{"access_token":"new","refresh_token":"next"}""")
            : throw new HttpRequestException("The cable is out.")
        : request.Contains("Bearer new") ? (HttpStatusCode.OK, "")
        : (HttpStatusCode.Unauthorized, """{"error":"Unauthorized","message":"Sign in."}""");

    private int Count(string request) => backend.Requests.Count(other => other == request);

    /// <summary>
    /// Runs frames until the call ends and lets its exception out, which the Assert.Throws checks
    /// rely on. Blocking on the task would stop the frames that the replies wait for.
    /// </summary>
    private void Run(Task call) => loop.RunUntilEnd(call);
}
