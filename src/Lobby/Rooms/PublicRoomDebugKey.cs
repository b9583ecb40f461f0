using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Zorvik.Lobby.Rooms;

/// <summary>In a development build, the key A acts as if the last player had come into the room.</summary>
internal sealed class PublicRoomDebugKey(PublicRoomController controller) : Component, IUpdated
{
    public void Update()
    {
        if (GameLoop.Current.Keys.WasPressed(Key.A))
            controller.StartGameWhilePlayingOffline();
    }
}
