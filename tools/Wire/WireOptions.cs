/*
 * Holds the choices from the command line and creates the transport that they describe. Parse
 * starts from the defaults and hands each pair of words to With, which returns a changed copy, or
 * null to reject the whole line. The roles share one set of options, so one that a role does not
 * read is accepted without effect. CreateTransport needs a current GameLoop.
 */
using System.Globalization;
using Tavorin.Zorvik.Net.Transport.Links;

namespace Tavorin.Zorvik.Wire;

internal sealed record WireOptions
{
    public string Transport { get; private init; } = "peer";

    public string Host { get; private init; } = "127.0.0.1";

    public ushort Port { get; private init; } = 7777;

    public int Messages { get; private init; } = 10_000;

    public int Size { get; private init; } = 20;

    public double Loss { get; private init; }

    /// <summary>The delay of each datagram, in milliseconds.</summary>
    public int Delay { get; private init; }

    /// <summary>How much faster one of two sound cards is, as a part of its speed.</summary>
    public double Clock { get; private init; }

    public bool IsUnreliable { get; private init; }

    public int Connections { get; private init; } = 1000;

    public int Seconds { get; private init; } = 10;

    /// <summary>Null if the words are no valid options.</summary>
    public static WireOptions? Parse(string[] words)
    {
        // This is the only option without a value, so it is taken out before the words are paired.
        // "--size 50 --unreliable --port 8000" leaves the pairs "--size 50" and "--port 8000".
        var options = new WireOptions { IsUnreliable = words.Contains("--unreliable") };
        foreach (var pair in words.Where(word => word != "--unreliable").Chunk(2))
        {
            // An option at the end without its value makes a chunk of one word, which does not
            // match and so gives null. If an option is repeated, the last value stays.
            if (pair is not [var word, var value] || options.With(word, value) is not { } next)
                return null;
            options = next;
        }
        // Loss works on datagrams, and the tcp transport is given no datagram network, so the two
        // together are refused. This waits until the end because the options can come in any
        // order.
        return options is { Transport: "tcp", Loss: > 0 } ? null : options;
    }

    public ITransport CreateTransport()
    {
        // Each call adds a new object and transport to the scene, which lets IdleServer create one
        // client for each connection.
        var place = new SceneObject(Transport, GameLoop.Current.Scene.Root);
        // Only the loss is passed on here; VoiceTrial builds its own network and reads Delay for
        // it.
        IDatagramNetwork network = Loss > 0 ? new LossyNetwork(Loss) : new UdpNetwork();
        return Transport switch
        {
            "peer" => place.Add(new ZorvikKcpPeerTransport { Port = Port, Network = network }),
            "kcp" => place.Add(new ZorvikKcpTransport { Port = Port, Network = network }),
            _ => place.Add(new ZorvikTcpTransport { Port = Port }),
        };
    }

    /// <summary>
    /// A value that fails its condition ends at the last case, like an unknown word: "--port 70000"
    /// is too large for a ushort and gives null. A loss of 1 is refused, as nothing would ever
    /// arrive. Fractions take a point in any culture.
    /// </summary>
    private WireOptions? With(string word, string value) => word switch
    {
        "--transport" when value is "peer" or "kcp" or "tcp" => this with { Transport = value },
        "--host" => this with { Host = value },
        "--port" when ushort.TryParse(value, out var port) => this with { Port = port },
        "--messages" when int.TryParse(value, out var messages) && messages > 0 => this with { Messages = messages },
        "--size" when int.TryParse(value, out var size) && size > 0 => this with { Size = size },
        "--loss" when double.TryParse(value, CultureInfo.InvariantCulture, out var loss) && loss is >= 0 and < 1 => this with { Loss = loss },
        "--delay" when int.TryParse(value, out var delay) && delay >= 0 => this with { Delay = delay },
        "--clock" when double.TryParse(value, CultureInfo.InvariantCulture, out var clock) && Math.Abs(clock) < 1 => this with { Clock = clock },
        "--connections" when int.TryParse(value, out var connections) && connections > 0 => this with { Connections = connections },
        "--seconds" when int.TryParse(value, out var seconds) && seconds > 0 => this with { Seconds = seconds },
        _ => null,
    };
}
