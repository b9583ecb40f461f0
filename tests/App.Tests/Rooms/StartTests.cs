/*
 * Checks the life of an app's managers: AppManager.Initialize starts them, a sign-in or Refresh
 * makes them read the user's lists, and the goodbyes of the loop end them. Make builds an app on
 * the test backend, and ReadBy tells from the recorded requests which lists an action has read.
 */
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Access;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>The managers of one app, from its start to its end.</summary>
public sealed class StartTests : LoopTest
{
    private readonly Network backend = new();

    /// <summary>
    /// The flags are static and would otherwise carry over from other tests, so each test begins
    /// with none enabled.
    /// </summary>
    public StartTests() => FeatureFlags.SetEnabledFlags([]);

    [Fact]
    public void Managers_start_once_read_after_each_sign_in_and_leave_the_room_at_the_end()
    {
        var ann = Make();
        Start(ann);
        Start(ann);

        Assert.Equal(["/friendrequests/inbox", "/friends/list", "/room-invites/inbox"], ReadBy(() => SignInAgain(ann)));
        // After CleanUp the list of friends is not read again by Refresh, while the two inboxes
        // are.
        Assert.Equal(["/friendrequests/inbox", "/room-invites/inbox"], ReadBy(() =>
        {
            ann.Friends.CleanUp();
            Loop.RunUntilEnd(AppManager.Refresh(ann));
        }));
        backend.Lost = "/friends/list";
        Assert.Throws<HttpRequestException>(() => SignInAgain(ann));
        backend.Lost = null;

        Loop.RunUntilEnd(ann.Rooms.StartPrivateRoom(new(11, "SPADES", 4)));
        Loop.RunGoodbyes(() => { });
        Assert.Equal("PUT /room/-1/leave", backend.Requests.Last());
        // After the goodbyes the managers no longer listen: neither a sign-in nor 30 more seconds
        // may cause a reading.
        Assert.Empty(ReadBy(() => SignInAgain(ann)));
        Assert.Empty(ReadBy(() => Loop.Step(30)));
    }

    [Fact]
    public void A_start_that_failed_can_still_end_and_be_tried_again()
    {
        var app = Make();
        // The token is cancelled from the beginning, so Initialize breaks off. Ending the app must
        // then log no exception, and a new start must succeed.
        Assert.Throws<OperationCanceledException>(() => Loop.RunUntilEnd(AppManager.Initialize(app, new(canceled: true))));
        Logged.Clear();
        Loop.RunGoodbyes(() => { });
        Assert.DoesNotContain(Logged, line => line.Contains("Exception"));
        Start(app);
        Assert.True(AppManager.IsInitialized);
    }

    /// <summary>The app of a new guest, without events.</summary>
    private ZorvikApp Make()
    {
        // The parts that these tests do not need throw, so a test fails if the app uses them after
        // all.
        var access = new BackendAccess(
            Loop.RunUntilEnd(backend.SignUp("ann")).Client, () => throw new NotSupportedException(), (_, _, _) => throw new NotSupportedException(),
            new Web(backend));
        return new ZorvikApp(access, new Preferences(), Directory.CreateTempSubdirectory("start-").FullName);
    }

    private void Start(ZorvikApp app) => Loop.RunUntilEnd(AppManager.Initialize(app, CancellationToken.None));

    private void SignInAgain(ZorvikApp app)
    {
        var settings = app.Backend.Client.Configuration;
        Loop.RunUntilEnd(app.Users.Login(new(null, null, settings.AccessToken, settings.RefreshToken), CancellationToken.None));
    }

    /// <summary>The lists of the user that the app reads during an action.</summary>
    private IEnumerable<string> ReadBy(Action what)
    {
        backend.Requests.Clear();
        what();
        // Cuts off the method and the first two parts of the path: "GET /a/b/friends/list" becomes
        // "/friends/list". Repeated readings count once. The query runs only when the result is
        // read, so this must happen before the requests are cleared again.
        return backend.Requests.Select(sent => string.Join('/', sent.Split('/').Skip(3)))
            .Where(list => list.EndsWith("/inbox") || list.EndsWith("/list")).Select(list => $"/{list}").Distinct().Order();
    }
}
