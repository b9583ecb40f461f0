using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>A stay in a friend's room. A guest can get ready, and leave.</summary>
public sealed class PrivateRoomClientController(AppPass app, RoomData room) : RoomController(app, room)
{
    protected override void Subscribe()
    {
        base.Subscribe();
        EventController.KickedFromRoom += TellKicked;
        EventController.HostLeftRoom += TellHostLeft;
    }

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

    /// <summary>The user has no part in the room any more, however long they read the words.</summary>
    private void EndWith(string text)
    {
        Farewell = text;
        Rooms.CleanUp().Forget();
        End();
    }
}
