using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.App.Tests.Rooms;

/// <summary>The managers of one app, from its start to its end.</summary>
public sealed class StartTests : LoopTest
{
    private readonly Network backend = new();

    public StartTests() => FeatureFlags.SetEnabledFlags([]);

    [Fact]
    public void Managers_start_once_read_after_each_sign_in_and_leave_the_room_at_the_end()
    {
        var ann = Register();
        Start();
        var friends = DI.Get<FriendManager>();
        Start();
        Assert.Same(friends, DI.Get<FriendManager>());

        Assert.Equal(["/friendrequests/inbox", "/friends/list", "/room-invites/inbox"], ReadBy(() => SignInAgain(ann)));
        Assert.Equal(["/friendrequests/inbox", "/room-invites/inbox"], ReadBy(() =>
        {
            friends.CleanUp();
            Loop.RunUntilEnd(AppManager.Refresh());
        }));
        backend.Lost = "/friends/list";
        Assert.Throws<HttpRequestException>(() => SignInAgain(ann));
        backend.Lost = null;

        Loop.RunUntilEnd(DI.Get<RoomManager>().StartPrivateRoom(new(11, "SPADES", 4)));
        Loop.RunGoodbyes(() => { });
        Assert.Equal("PUT /room/-1/leave", backend.Requests.Last());
        Assert.Empty(ReadBy(() => SignInAgain(ann)));
        Assert.Empty(ReadBy(() => Loop.Step(30)));
    }

    [Fact]
    public void A_start_that_failed_can_still_end()
    {
        var ann = Register();
        DI.Register<ILiveChat>(new EmptyLiveChat());
        Assert.Throws<InvalidOperationException>(() => Start());
        Loop.RunGoodbyes(() => { });
        Assert.DoesNotContain(Logged, line => line.Contains("Exception"));
    }

    /// <summary>What the start finds in the container.</summary>
    private TestApp Register()
    {
        var app = Loop.RunUntilEnd(backend.SignUp("ann"));
        DI.Register(app.Client);
        DI.Register(app.Users);
        DI.Register(app.Services);
        DI.Register(new UpdateService(app.Client));
        DI.Register(new GameCatalogManager(app.Client, new MediaAssetManager(Directory.CreateTempSubdirectory("media-").FullName, new Web(backend))));
        DI.Register(new PushMessagingManager(new Preferences(), (_, _, _) => throw new NotSupportedException()));
        return app;
    }

    private void Start() => Loop.RunUntilEnd(AppManager.Initialize(CancellationToken.None));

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
        return backend.Requests.Select(sent => string.Join('/', sent.Split('/').Skip(3)))
            .Where(list => list.EndsWith("/inbox") || list.EndsWith("/list")).Select(list => $"/{list}").Distinct().Order();
    }
}
