using System.Buffers.Binary;
using System.Diagnostics;

namespace Tavorin.Zorvik.Wire;

internal sealed record EchoResult(int Sent, int Echoed, double MessagesPerSecond, double MedianMs, double P99Ms);

/// <summary>
/// Sends different messages, some at a time, and counts those that come back unchanged. Reliable ones must come
/// back once and in order. It quits the loop when all are back, or no more come.
/// </summary>
internal sealed class EchoClient
{
    /// <summary>The most messages on their way at once. Large ones are fewer: together they take at most a megabyte.</summary>
    private const int MostOnTheirWay = 1000;

    private const int PatienceSeconds = 10;

    private readonly WireOptions options;
    private readonly ITransportClient client;
    private readonly Channel channel;
    private readonly int mostOnTheirWay;
    private readonly byte[] message;
    private readonly long[] sentAt;
    private readonly List<double> milliseconds = [];
    private long start;
    private long lastEcho = Stopwatch.GetTimestamp();
    private int sent;

    public EchoClient(WireOptions options)
    {
        this.options = options;
        client = options.CreateTransport().Client;
        channel = options.IsUnreliable ? Channel.Unreliable : Channel.Reliable;
        mostOnTheirWay = Math.Clamp(1_000_000 / options.Size, 1, MostOnTheirWay);
        message = new byte[options.Size];
        sentAt = new long[options.Messages];

        client.Connected += _ => start = Stopwatch.GetTimestamp();
        client.Received += (_, data, _) => Check(data);
        client.Disconnected += _ => GameLoop.Current.Quit();
        GameLoop.Current.Sending += SendMore;
        client.Connect(options.Host);
    }

    public int LargestMessage => client.GetLargestMessage(channel);

    public bool IsComplete => milliseconds.Count == options.Messages;

    public EchoResult Result
    {
        get
        {
            var seconds = Stopwatch.GetElapsedTime(start, lastEcho).TotalSeconds;
            milliseconds.Sort();
            return new EchoResult(
                sent, milliseconds.Count, milliseconds.Count == 0 ? 0 : Math.Round(milliseconds.Count / seconds), Share(0.5), Share(0.99));
        }
    }

    private double Share(double share) => milliseconds.Count == 0 ? 0 : Math.Round(milliseconds[(int)(share * (milliseconds.Count - 1))], 1);

    private void SendMore()
    {
        // An unreliable message may never come back, so after a while it no longer counts as being on its way.
        var silence = Stopwatch.GetElapsedTime(lastEcho).TotalSeconds;
        var isOver = sent == options.Messages && channel == Channel.Unreliable && silence > 1;
        if (IsComplete || isOver || silence > PatienceSeconds)
        {
            GameLoop.Current.Quit();
            return;
        }
        if (!client.IsConnected || start == 0)
            return;
        var most = channel == Channel.Unreliable && silence > 0.1 ? int.MaxValue : mostOnTheirWay;
        for (var left = mostOnTheirWay; left > 0 && sent < options.Messages && sent - milliseconds.Count < most; left--)
        {
            sentAt[sent] = Stopwatch.GetTimestamp();
            Fill(sent++);
            client.Send(ITransportClient.Connection, message, channel);
        }
    }

    private void Check(ReadOnlySpan<byte> echo)
    {
        var number = channel == Channel.Reliable ? milliseconds.Count : Read(echo);
        if (number < 0 || number >= sent || sentAt[number] == 0)
            return;
        Fill(number);
        if (!echo.SequenceEqual(message))
            return;
        lastEcho = Stopwatch.GetTimestamp();
        milliseconds.Add(Stopwatch.GetElapsedTime(sentAt[number], lastEcho).TotalMilliseconds);
        sentAt[number] = 0;
    }

    /// <summary>Begins the message with a byte that has no meaning to any transport. If there is room, the message's number follows.</summary>
    private void Fill(int number)
    {
        message.AsSpan().Fill((byte)(3 + (number % 250)));
        if (message.Length > sizeof(int))
            BinaryPrimitives.WriteInt32LittleEndian(message.AsSpan(1), number);
    }

    private static int Read(ReadOnlySpan<byte> echo) => echo.Length > sizeof(int) ? BinaryPrimitives.ReadInt32LittleEndian(echo[1..]) : -1;
}
