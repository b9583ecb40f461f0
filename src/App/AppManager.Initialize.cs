using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App;

/// <summary>Sets to work whatever lives as long as the app, and takes it down again.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<Task?> Initialized = new(() => null);

    /// <summary>Whether all managers are at work.</summary>
    public static bool IsInitialized => Initialized.Current is { IsCompletedSuccessfully: true };

    /// <summary>Sets one manager to work after the other, each after those that it needs. Once that has worked, it is not done again.</summary>
    /// <param name="ct">Ends with the app.</param>
    public static Task Initialize(ZorvikApp app, CancellationToken ct) =>
        Initialized.Current is { IsFaulted: false, IsCanceled: false } started ? started : Initialized.Current = Start(app, ct);

    /// <summary>Looks anew for all that depends on who is signed in. Each sign-in begins with this.</summary>
    public static async Task Refresh(ZorvikApp app)
    {
        await app.PushMessages.Refresh();
        await app.Games.Refresh();
        app.Invitations.Refresh();
        app.Friends.Refresh();
    }

    private static async Task Start(ZorvikApp app, CancellationToken ct)
    {
        var (users, invitations, friends) = (app.Users, app.Invitations, app.Friends);
        // Without events all the same things happen, only later.
        await Try(() => app.PushMessages.Initialize(ct));
        await app.Games.Initialize(ct);
        app.Updates.Initialize(ct);
        // Nobody listens to this sign-in yet: what follows reads for itself.
        await users.Initialize(ct);

        GameLoop.Current.SayingGoodbye += CleanUp;
        invitations.Initialize(app.Reports);
        users.OnUserUpdated += UpdateRoomInviteManager;
        friends.Initialize(app.Reports);
        users.OnUserUpdated += UpdateFriendManager;
        SilentTable.Watch(app.Network, app.Rooms, app.Backend.Client);
        EndTalksWithTheirMatch(app.Network, app.Voice);
        await friends.UpdateAll(ct);

        async Task UpdateRoomInviteManager(CancellationToken token) => Check(await invitations.UpdateRoomInviteInbox());

        async Task UpdateFriendManager(CancellationToken token) => Check(await friends.UpdateAll(token));

        Task CleanUp()
        {
            users.OnUserUpdated -= UpdateRoomInviteManager;
            invitations.CleanUp();
            users.OnUserUpdated -= UpdateFriendManager;
            friends.CleanUp();
            users.StopPingingServer();
            return app.Rooms.CleanUp();
        }
    }

    private static void EndTalksWithTheirMatch(IMatchNetworkManager network, ILiveChat voice)
    {
        network.OnDisconnected += EndTalk;
        network.OnNetworkError += _ => EndTalk();
        network.OnAnyClientDisconnected += (_, _) => EndTalk();

        void EndTalk()
        {
            voice.LeaveChannel();
            voice.Unload();
        }
    }

    /// <summary>Makes a failure that was a result one of the task, since a sign-in hands on that of its listeners.</summary>
    private static void Check(Exception? error)
    {
        if (error is not null)
            ExceptionDispatchInfo.Throw(error);
    }
}
