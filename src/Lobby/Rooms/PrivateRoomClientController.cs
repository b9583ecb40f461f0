/*
 * Adds the guest's part to `RoomController`: the choice to get ready, and two events that end the
 * visit, each with its own text.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A visit to a friend's room, in which the user can get ready or leave.</summary>
public sealed class PrivateRoomClientController(AppPass app, RoomData room) : RoomController(app, room)
{
    protected override void Subscribe()
    {
        base.Subscribe();
        EventController.KickedFromRoom += TellKicked;
        EventController.HostLeftRoom += TellHostLeft;
    }

    /// <summary>
    /// Must mirror `Subscribe`. The handlers are named methods, not lambdas, so that `-=` finds the
    /// ones that were added.
    /// </summary>
    protected override void Unsubscribe()
    {
        base.Unsubscribe();
        EventController.KickedFromRoom -= TellKicked;
        EventController.HostLeftRoom -= TellHostLeft;
    }

    protected override BranchGroup AddChoices(BranchGroup choices) =>
        choices.On(RoomView.PlayerSetReady.Select, (_, _) => Rooms.PlayerSetReady());

    private void TellKicked() => EndWith("view.room.kicked");

    private void TellHostLeft() => EndWith("view.room.host_left");
}
