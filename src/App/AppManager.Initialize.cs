using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App;

/// <summary>Starts the managers that live as long as the app, and ends them with it.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<Task?> Initialized = new(() => null);

    /// <summary>Whether all managers have been started.</summary>
    public static bool IsInitialized => Initialized.Current is { IsCompletedSuccessfully: true };

    /// <summary>Starts the managers, each after those that it needs. Only a start that has failed is repeated.</summary>
    /// <param name="ct">Cancelled when the app ends.</param>
    public static Task Initialize(ZorvikApp app, CancellationToken ct) =>
        Initialized.Current is { IsFaulted: false, IsCanceled: false } started ? started : Initialized.Current = Start(app, ct);

    /// <summary>
    /// Reads the games if they are missing, and looks for events, art,
    /// invitations and friend requests again. Each sign-in begins with this.
    /// </summary>
    public static async Task Refresh(ZorvikApp app)
    {
        app.Art.ReadCatalogs().Forget();
        await app.PushMessages.Refresh();
        await app.Games.Refresh();
        app.Invitations.Refresh();
        app.Friends.Refresh();
    }

    private static async Task Start(ZorvikApp app, CancellationToken ct)
    {
        var (users, invitations, friends) = (app.Users, app.Invitations, app.Friends);
        // Without the backend's events, the app learns the same by asking at intervals.
        await Try(() => app.PushMessages.Initialize(ct));
        await app.Games.Initialize(ct);
        app.Updates.Initialize(ct);
        // The managers below don't listen to this sign-in yet, so they read the user's data themselves.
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

    /// <summary>Throws a failure that a method has returned, since the sign-in gets those of its listeners as exceptions.</summary>
    private static void Check(Exception? error)
    {
        if (error is not null)
            ExceptionDispatchInfo.Throw(error);
    }
}
