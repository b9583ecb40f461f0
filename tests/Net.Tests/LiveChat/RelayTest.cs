using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Messages;
using Tavorin.Zorvik.Net.Tests.Transport;
using Tavorin.Zorvik.Net.Transport;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

/// <summary>Tests with a relay for voices and pictures. All users are on one machine.</summary>
public abstract class RelayTest : LoopTest
{
    protected const string Password = "secret";
    protected const string Table = "table";
    protected const string Relay = "udp://127.0.0.1:7778";

    private protected BadNetwork Network { get; } = new() { Delay = 0.03 };

    protected SceneObject StartRelay(string password = Password)
    {
        var place = new SceneObject("relay", Loop.Scene.Root);
        place.Add(new VoiceRelay(7778, password, Network));
        return place;
    }

    /// <summary>Connects a device that speaks the protocol by itself, and may send anything.</summary>
    private protected (MessageHub Hub, ITransportClient Transport) Connect(VoiceJoinMessage join)
    {
        var device = new SceneObject($"{join.Uid}", Loop.Scene.Root).Add(new ZorvikKcpPeerTransport { Network = Network, Port = 7778 });
        var hub = new MessageHub(device.Client);
        Loop.Sending += hub.Flush;
        device.ClientConnect("127.0.0.1");
        Loop.Step(1);
        hub.Connections.Values.Single().Send(join);
        return (hub, device.Client);
    }
}
