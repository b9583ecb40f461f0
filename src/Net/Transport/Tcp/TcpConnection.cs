using System.Buffers;
using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Threading.Channels;

namespace Tavorin.Zorvik.Net.Transport.Tcp;

/// <summary>
/// Sends and receives the messages of one connection outside the main thread. Before each message come four bytes with its length,
/// big-endian. Events wait in a queue for the main thread. When the queue is full, nothing more is read, and the other end has to wait.
/// </summary>
internal sealed class TcpConnection(int id, Socket socket, int maxMessageSize, ChannelWriter<TcpMessage> happened)
{
    /// <summary>In milliseconds. If the other end takes no data for so long, it counts as gone.</summary>
    private const int SendTimeout = 5000;

    private readonly NetworkStream stream = new(socket, ownsSocket: true);
    private readonly Lock gate = new();
    private readonly SemaphoreSlim hasWork = new(0);
    private ArrayBufferWriter<byte> waiting = new();
    private bool isClosing;

    public EndPoint? Address { get; } = socket.RemoteEndPoint;

    public void Send(ReadOnlySpan<byte> message)
    {
        lock (gate)
        {
            if (waiting.WrittenCount == 0)
                hasWork.Release();
            BinaryPrimitives.WriteInt32BigEndian(waiting.GetSpan(sizeof(int)), message.Length);
            waiting.Advance(sizeof(int));
            waiting.Write(message);
        }
    }

    /// <summary>Closes the connection as soon as the waiting messages are sent.</summary>
    public void Close()
    {
        lock (gate)
            isClosing = true;
        hasWork.Release();
    }

    /// <summary>Ends with the connection.</summary>
    public async Task Run()
    {
        try
        {
            await happened.WriteAsync(new TcpMessage(id, EventType.Connected));
            await await Task.WhenAny(Receive(), SendWaiting());
        }
        catch (Exception error) when (error is IOException or ObjectDisposedException or OperationCanceledException or ChannelClosedException)
        {
            if (DebugBuild.IsOn)
                Log.Info($"ReceiveLoop: finished receive function for connectionId={id} reason: {error.Message}");
        }
        finally
        {
            // A listener may connect again at once, so the socket is closed first.
            await stream.DisposeAsync();
            Close();
            await TellEnd(happened, id);
        }
    }

    /// <summary>Reports the end of a connection, unless its server or client has begun anew since.</summary>
    public static async Task TellEnd(ChannelWriter<TcpMessage> happened, int id)
    {
        try
        {
            await happened.WriteAsync(new TcpMessage(id, EventType.Disconnected));
        }
        catch (ChannelClosedException)
        {
        }
    }

    private async Task Receive()
    {
        var input = new BufferedStream(stream);
        var header = new byte[sizeof(int)];
        while (true)
        {
            await input.ReadExactlyAsync(header);
            var length = BinaryPrimitives.ReadUInt32BigEndian(header);
            if (length > maxMessageSize)
            {
                Log.Warning($"ReadMessageBlocking: possible allocation attack with a header of: {length} bytes.");
                return;
            }
            var room = ArrayPool<byte>.Shared.Rent((int)length);
            await input.ReadExactlyAsync(room.AsMemory(0, (int)length));
            await happened.WriteAsync(new TcpMessage(id, EventType.Data, room, (int)length));
        }
    }

    private async Task SendWaiting()
    {
        var leaving = new ArrayBufferWriter<byte>();
        for (var isLast = false; !isLast;)
        {
            await hasWork.WaitAsync();
            lock (gate)
            {
                (leaving, waiting) = (waiting, leaving);
                isLast = isClosing;
            }
            if (leaving.WrittenCount == 0)
                continue;
            using var limit = new CancellationTokenSource(SendTimeout);
            await stream.WriteAsync(leaving.WrittenMemory, limit.Token);
            leaving.ResetWrittenCount();
        }
    }
}
