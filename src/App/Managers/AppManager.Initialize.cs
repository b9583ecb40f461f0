using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>Sets to work whatever lives as long as the app, and takes it down again.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<Task?> Initialized = new(() => null);

    /// <summary>Whether all managers are at work.</summary>
    public static bool IsInitialized => Initialized.Current is { IsCompletedSuccessfully: true };

    /// <summary>
    /// Starts one manager after the other, each after those that it needs. The container has the first ones already, for screens that
    /// can't wait; those of rooms and friends come into it here. Once that has worked, it is not done again.
    /// </summary>
    /// <param name="ct">Ends with the app.</param>
    public static Task Initialize(CancellationToken ct) =>
        Initialized.Current is { IsFaulted: false, IsCanceled: false } started ? started : Initialized.Current = Start(ct);

    /// <summary>Looks anew for all that depends on who is signed in. Each sign-in begins with this.</summary>
    public static async Task Refresh()
    {
        await DI.Get<PushMessagingManager>().Refresh();
        await DI.Get<GameCatalogManager>().Refresh();
        DI.Get<RoomInviteManager>().Refresh();
        DI.Get<FriendManager>().Refresh();
    }

    private static async Task Start(CancellationToken ct)
    {
        var (backend, users, push) = (DI.Get<ApiClient>(), DI.Get<UserManager>(), DI.Get<PushMessagingManager>());
        // Without events all the same things happen, only later.
        await Try(() => push.Initialize(ct));
        await DI.Get<GameCatalogManager>().Initialize(ct);
        DI.Get<UpdateService>().Initialize(ct);
        // Nobody listens to this sign-in yet: what follows reads for itself.
        await users.Initialize(ct);

        var voice = LiveChatManager.Create();
        DI.Register(voice);
        RoomManager? rooms = null;
        var invitations = new RoomInviteManager(backend, users, () => rooms!.IsInRoom);
        var friends = new FriendManager(backend, users, () => rooms!.IsInRoom);
        rooms = new RoomManager(backend, users, invitations, friends, voice, () => push.PushToken);
        DI.Register(rooms);
        GameLoop.Current.SayingGoodbye += CleanUp;

        invitations.Initialize(DI.Get<AppServices>());
        DI.Register(invitations);
        users.OnUserUpdated += UpdateRoomInviteManager;
        friends.Initialize(DI.Get<AppServices>());
        DI.Register(friends);
        users.OnUserUpdated += UpdateFriendManager;
        if (DI.Find<IMatchNetworkManager>() is { } network)
        {
            SilentTable.Watch(network, rooms, backend);
            EndTalksWithTheirMatch(network, voice);
        }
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
            return rooms.CleanUp();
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
