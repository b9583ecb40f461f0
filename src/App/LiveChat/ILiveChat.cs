using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.LiveChat;

/// <summary>The voices of the people in a private room.</summary>
public interface ILiveChat
{
    bool Load(string appID);

    int JoinChannel(RoomChannelDTO channel);

    void LeaveChannel();

    bool Unload();
}

/// <summary>Nobody hears anybody.</summary>
public sealed class EmptyLiveChat : ILiveChat
{
    public bool Load(string appID) => false;

    public int JoinChannel(RoomChannelDTO channel) => 0;

    public void LeaveChannel()
    {
    }

    public bool Unload() => false;
}
