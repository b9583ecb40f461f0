using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.LiveChat;
using Tavorin.Zorvik.App.Managers;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>The managers of one app, from its start to its end.</summary>
public sealed class StartTests : LoopTest
{
    private readonly TestBackend backend = new();

    public StartTests() => FeatureFlags.SetEnabledFlags([]);

    [Fact]
    public void Managers_start_once_read_after_each_sign_in_and_leave_the_room_at_the_end()
    {
        var ann = Loop.RunUntilEnd(backend.SignUp("ann"));
        Start(ann);
        var friends = DI.Get<FriendManager>();
        Start(ann);
        Assert.Same(friends, DI.Get<FriendManager>());

        Assert.Equal(["/friendrequests/inbox", "/friends/list", "/room-invites/inbox"], ReadBy(() => SignInAgain(ann)));
        Assert.Equal(["/friendrequests/inbox", "/room-invites/inbox"], ReadBy(() =>
        {
            friends.CleanUp();
            AppManager.Refresh();
        }));
        backend.IsLost = line => line.EndsWith("/friends/list");
        Assert.Throws<HttpRequestException>(() => SignInAgain(ann));
        backend.IsLost = _ => false;

        Loop.RunUntilEnd(DI.Get<RoomManager>().StartPrivateRoom(new(11, "SPADES", 4)));
        Loop.RunGoodbyes(() => { });
        Assert.Equal("PUT /room/-1/leave", backend.Requests[^1].Line);
        Assert.Empty(ReadBy(() => SignInAgain(ann)));
        Assert.Empty(ReadBy(() => Loop.Step(30)));
    }

    [Fact]
    public void A_start_that_failed_can_still_end()
    {
        var ann = Loop.RunUntilEnd(backend.SignUp("ann"));
        DI.Register<ILiveChat>(new EmptyLiveChat());
        Assert.Throws<InvalidOperationException>(() => Start(ann));
        Loop.RunGoodbyes(() => { });
        Assert.DoesNotContain(Logged, line => line.Contains("Exception"));
    }

    private void Start(TestApp app) => Loop.RunUntilEnd(
        AppManager.Initialize(app.Client, app.Users, app.Services, new EmptyLiveChat(), () => null, CancellationToken.None));

    private void SignInAgain(TestApp app)
    {
        var settings = app.Client.Configuration;
        Loop.RunUntilEnd(app.Users.Login(new(null, null, settings.AccessToken, settings.RefreshToken), CancellationToken.None));
    }

    /// <summary>Which of the user's lists are read meanwhile.</summary>
    private IEnumerable<string> ReadBy(Action what)
    {
        backend.Requests.Clear();
        what();
        return backend.Requests.Select(sent => string.Join('/', sent.Line.Split('/').Skip(3)))
            .Where(list => list.EndsWith("/inbox") || list.EndsWith("/list")).Select(list => $"/{list}").Distinct().Order();
    }
}
