using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Tests.Messages;

/// <summary>One end of a link within the test. Its messages arrive at the other end at once; without one, they are kept.</summary>
internal sealed class Link : IConnections
{
    public event Action<int>? Connected, Disconnected;

    public event DataReceived? Received;

    public Link? Other { get; set; }

    public int LargestMessage { get; init; } = 298449;

    public int Threshold { get; init; } = 1195;

    public List<byte[]> Sent { get; } = [];

    public int GetLargestMessage(Channel channel) => LargestMessage;

    public int GetBatchThreshold(Channel channel) => Threshold;

    public void Connect(int connection) => Connected?.Invoke(connection);

    public void Send(int connection, ReadOnlySpan<byte> data, Channel channel)
    {
        if (Other is null)
            Sent.Add(data.ToArray());
        else
            Other.Receive(connection, data, channel);
    }

    public void Receive(int connection, ReadOnlySpan<byte> data, Channel channel = Channel.Reliable) =>
        Received?.Invoke(connection, data, channel);

    public void Disconnect(int connection) => Disconnected?.Invoke(connection);
}
