using System.Runtime.ExceptionServices;
using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.LiveChat;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>Brings up whatever lives as long as the app, and takes it down again.</summary>
public static partial class AppManager
{
    private static readonly PerLoop<Task?> Initialized = new(() => null);

    /// <summary>
    /// Starts the managers and registers them, each after those that it needs. It is done once; the first failure ends it, and leaves
    /// what was there already.
    /// </summary>
    /// <param name="backend">At the address that the gatekeeper has told.</param>
    /// <param name="users">Signs in whoever was signed in last.</param>
    /// <param name="services">Tells when the app is back from a pause.</param>
    /// <param name="voice">For private rooms.</param>
    /// <param name="getPushToken">What this device calls itself where it is told of events.</param>
    /// <param name="ct">Ends with the app.</param>
    public static Task Initialize(
        ApiClient backend, UserManager users, AppServices services, ILiveChat voice, Func<string?> getPushToken, CancellationToken ct) =>
        Initialized.Current ??= Start(backend, users, services, voice, getPushToken, ct);

    /// <summary>Looks anew for all that depends on who is signed in. Each sign-in begins with this.</summary>
    public static Task Refresh()
    {
        DI.Get<RoomInviteManager>().Refresh();
        DI.Get<FriendManager>().Refresh();
        return Task.CompletedTask;
    }

    private static async Task Start(
        ApiClient backend, UserManager users, AppServices services, ILiveChat voice, Func<string?> getPushToken, CancellationToken ct)
    {
        DI.Register(users);
        // Nobody listens to this sign-in yet: what follows reads for itself.
        await users.Initialize(ct);

        DI.Register(voice);
        RoomManager? rooms = null;
        var invitations = new RoomInviteManager(backend, users, () => rooms!.IsInRoom);
        var friends = new FriendManager(backend, users, () => rooms!.IsInRoom);
        rooms = new RoomManager(backend, users, invitations, friends, voice, getPushToken);
        DI.Register(rooms);
        invitations.Initialize(services);
        DI.Register(invitations);
        users.OnUserUpdated += UpdateRoomInviteManager;
        friends.Initialize(services);
        DI.Register(friends);
        users.OnUserUpdated += UpdateFriendManager;
        GameLoop.Current.SayingGoodbye += CleanUp;

        await friends.UpdateAll(ct);

        async Task UpdateRoomInviteManager(CancellationToken token) => Check(await invitations.UpdateRoomInviteInbox());

        async Task UpdateFriendManager(CancellationToken token) => Check(await friends.UpdateAll(token));

        Task CleanUp()
        {
            users.OnUserUpdated -= UpdateRoomInviteManager;
            invitations.CleanUp();
            users.OnUserUpdated -= UpdateFriendManager;
            friends.CleanUp();
            return rooms.CleanUp();
        }
    }

    /// <summary>Makes a failure that was a result one of the task, since a sign-in hands on that of its listeners.</summary>
    private static void Check(Exception? error)
    {
        if (error is not null)
            ExceptionDispatchInfo.Throw(error);
    }
}
