using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>In a development build, the key A does what the last player does who comes into a room.</summary>
internal sealed class PublicRoomDebugKey(PublicRoomController controller) : Component, IUpdated
{
    public void Update()
    {
        if (GameLoop.Current.Keys.WasPressed(Key.A))
            controller.StartGameWhilePlayingOffline();
    }
}
