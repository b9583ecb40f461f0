using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Net.LiveChat;

public static class LiveChatManager
{
    /// <summary>The app has one of these; it costs nothing until it is loaded.</summary>
    public static ILiveChat Create() => new LiveChatVoice(new UdpNetwork());
}
