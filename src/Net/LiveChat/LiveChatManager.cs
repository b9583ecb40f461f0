using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

public static class LiveChatManager
{
    /// <summary>Makes the voice chat of an app. It costs nothing until it is loaded.</summary>
    public static ILiveChat Create() => new LiveChatVoice(new UdpNetwork());
}
