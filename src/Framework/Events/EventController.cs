/*
 * Lets one part of the app tell others that something changed, without either knowing the other.
 * The events have no delegate fields of their own: their accessors store handlers in one shared
 * dictionary, under the event's name. Each Invoke method looks up the same name and runs what is
 * stored there, on the caller's thread and before it returns. A subscriber is reached only if it
 * was added to the same Subscribers.Current dictionary that the raise reads.
 */
using System.Runtime.CompilerServices;

namespace Tavorin.Nimbrel.Events;

/// <summary>
/// Events without data: something about invitations, friends or rooms has changed on the backend. The subscribers
/// fetch the new state. A handler that is added or removed while an event is raised counts from the next time.
/// </summary>
public static class EventController
{
    /// <summary>
    /// A missing key and a null value both mean that nobody listens, so no event needs an entry
    /// before its first use.
    /// </summary>
    private static readonly PerLoop<Dictionary<string, Action?>> Subscribers = new(() => []);

    /// <summary>
    /// Custom accessors leave nothing that could be invoked by the event's name, which is why
    /// raising goes through the methods below.
    /// </summary>
    public static event Action NewRoomInvites { add => Add(value); remove => Remove(value); }
    public static event Action RoomInviteDeclined { add => Add(value); remove => Remove(value); }
    public static event Action NewFriendInvites { add => Add(value); remove => Remove(value); }
    public static event Action RefreshFriendInviteOutbox { add => Add(value); remove => Remove(value); }
    public static event Action FriendInviteAccepted { add => Add(value); remove => Remove(value); }
    public static event Action FriendInviteDeclined { add => Add(value); remove => Remove(value); }
    public static event Action FriendInviteCancelled { add => Add(value); remove => Remove(value); }
    public static event Action PublicRoomFound { add => Add(value); remove => Remove(value); }
    public static event Action RoomOccupancyChanged { add => Add(value); remove => Remove(value); }
    public static event Action UpdateRoomPlayersReady { add => Add(value); remove => Remove(value); }
    public static event Action KickedFromRoom { add => Add(value); remove => Remove(value); }
    public static event Action HostLeftRoom { add => Add(value); remove => Remove(value); }
    public static event Action RoomInviteCancelled { add => Add(value); remove => Remove(value); }
    public static event Action RefreshRoomInviteOutBox { add => Add(value); remove => Remove(value); }

    /// <summary>
    /// The key from nameof must equal the one the accessor gets from its caller's name; renaming
    /// the event with its references keeps both in step.
    /// </summary>
    public static void InvokeNewRoomInvites() => Raise(nameof(NewRoomInvites));
    public static void InvokeRoomInviteDeclined() => Raise(nameof(RoomInviteDeclined));
    public static void InvokeNewFriendInvites() => Raise(nameof(NewFriendInvites));
    public static void InvokeRefreshFriendInviteOutbox() => Raise(nameof(RefreshFriendInviteOutbox));
    public static void InvokeFriendInviteAccepted() => Raise(nameof(FriendInviteAccepted));
    public static void InvokeFriendInviteDeclined() => Raise(nameof(FriendInviteDeclined));
    public static void InvokeFriendInviteCancelled() => Raise(nameof(FriendInviteCancelled));
    public static void InvokePublicRoomFound() => Raise(nameof(PublicRoomFound));
    public static void InvokeRoomOccupancyChanged() => Raise(nameof(RoomOccupancyChanged));
    public static void InvokeUpdateRoomPlayersReady() => Raise(nameof(UpdateRoomPlayersReady));
    public static void InvokeKickedFromRoom() => Raise(nameof(KickedFromRoom));
    public static void InvokeHostLeftRoom() => Raise(nameof(HostLeftRoom));
    public static void InvokeRoomInviteCancelled() => Raise(nameof(RoomInviteCancelled));
    public static void InvokeRefreshRoomInviteOutBox() => Raise(nameof(RefreshRoomInviteOutBox));

    // Inside an event's accessor the caller's name is the name of the event.
    private static void Add(Action subscriber, [CallerMemberName] string name = "") =>
        Subscribers.Current[name] = Subscribers.Current.GetValueOrDefault(name) + subscriber;

    /// <summary>
    /// Subtraction takes out the last equal handler: A, B, A minus A leaves A, B. A handler that
    /// isn't there changes nothing, and removing the only one leaves null under the key.
    /// </summary>
    private static void Remove(Action subscriber, [CallerMemberName] string name = "") =>
        Subscribers.Current[name] = Subscribers.Current.GetValueOrDefault(name) - subscriber;

    /// <summary>
    /// Handlers run in the order they were added. One that throws stops those after it, and its
    /// exception reaches the caller of the Invoke method.
    /// </summary>
    private static void Raise(string name) => Subscribers.Current.GetValueOrDefault(name)?.Invoke();
}
