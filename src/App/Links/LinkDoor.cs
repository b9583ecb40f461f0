using System.Net.Sockets;
using System.Text;

namespace Tavorin.Zorvik.App.Links;

/// <summary>
/// Lets one app run in a folder. Later starts find it here, hand over their link, and end. Other users of the device can't
/// do that. Each link is read by <see cref="Link.ReadFromOutside"/>.
/// </summary>
/// <param name="folder">Where the app keeps its files. The socket for later starts is in there, too.</param>
/// <param name="patience">How long one app waits for the other, in milliseconds.</param>
public sealed class LinkDoor(string folder, int patience = 2000) : IDisposable
{
    private const int LongestCall = 4000;

    private readonly string path = Path.Combine(folder, "links");
    private readonly CancellationTokenSource closing = new();

    /// <summary>Links that came in before <see cref="Listen"/> was called.</summary>
    private readonly Queue<string> early = [];
    private Action<string>? take;
    private Socket? door;

    /// <summary>
    /// Lets later starts find this app, which may take its time until it calls <see cref="Answer"/>. If another app runs in the
    /// folder, that one stays the one to be found.
    /// </summary>
    /// <param name="call">What the other app is told. Null if this app opens beside it.</param>
    /// <returns>False if the other app has answered, so that this one has to end.</returns>
    public bool Open(LaterStart? call)
    {
        try
        {
            using var turn = TakeTurn();
            if (HandOver(call))
                return call is null;
            // No app has answered, so the file was left behind by an earlier one.
            File.Delete(path);
            door = NewSocket();
            door.Bind(new UnixDomainSocketEndPoint(path));
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(path, UnixFileMode.UserRead | UnixFileMode.UserWrite);
            door.Listen();
        }
        catch (Exception error) when (error is SocketException or IOException or ArgumentException or UnauthorizedAccessException)
        {
            Log.Warning($"Links can't reach this app while it runs: {error.Message}");
            door?.Dispose();
            door = null;
        }
        return true;
    }

    /// <summary>Tells the app that runs already about a later start. False if there is none, or if it doesn't answer.</summary>
    /// <param name="call">Null if this only asks whether there is one.</param>
    public bool HandOver(LaterStart? call)
    {
        try
        {
            using var visitor = NewSocket();
            visitor.SendTimeout = visitor.ReceiveTimeout = patience;
            visitor.Connect(new UnixDomainSocketEndPoint(path));
            if (call is not null)
                visitor.Send(Encoding.UTF8.GetBytes($"{call.Server}\n{call.Link}"));
            visitor.Shutdown(SocketShutdown.Send);
            return visitor.Receive(new byte[1]) == 1;
        }
        catch (Exception error) when (error is SocketException or ArgumentException)
        {
            return false;
        }
    }

    /// <summary>
    /// Begins to answer later starts, from the app's frames. Their links wait until <see cref="Listen"/> is called: before that,
    /// the user may have to answer a question. An app that closes doesn't answer any more, so that the later start opens.
    /// </summary>
    /// <param name="greet">Shows the user that the app runs already.</param>
    public void Answer(Action<LaterStart> greet)
    {
        if (door is null)
            return;
        var (main, loop) = (SynchronizationContext.Current!, GameLoop.Current);
        Task.Run(() => Serve(door, (call, tooLate) =>
        {
            var answered = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
            main.Post(_ => Take(call, answered, tooLate), null);
            return answered.Task.WaitAsync(tooLate);
        })).Forget();

        void Take(LaterStart call, TaskCompletionSource answered, CancellationToken tooLate)
        {
            if (loop.Quitting || tooLate.IsCancellationRequested)
                return;
            greet(call);
            if (!string.IsNullOrEmpty(call.Link))
                (take ?? early.Enqueue)(call.Link);
            answered.SetResult();
        }
    }

    /// <summary>Reports the link that the app was started with, which may be empty, and then each that comes in.</summary>
    public void Listen(string? startLink, Action<DeepLinkData, string?> tell)
    {
        take = link => tell(Read(link), null);
        take(startLink ?? "");
        while (early.TryDequeue(out var link))
            take(link);
    }

    public void Dispose()
    {
        closing.Cancel();
        if (door is null)
            return;
        // Only the handle, since the socket would also delete its file, now or when the garbage is collected. By then, that belongs to an app that
        // has started anew, or to one that this app has answered too late.
        door.SafeHandle.Dispose();
        GC.SuppressFinalize(door);
    }

    private static Socket NewSocket() => new(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);

    private static DeepLinkData Read(string text)
    {
        var link = Link.ReadFromOutside(text);
        if (link is null && text.Length > 0)
            Log.Warning($"This link leads to no place in the app: {Link.Referral.HideSecret(text).ReplaceLineEndings(" ")}");
        return new DeepLinkData(CanonicalUrl: null, link);
    }

    /// <summary>
    /// Lets starts at the same moment look for each other one by one, so that the first has opened its door by then. Null if that takes too long
    /// or can't be done.
    /// </summary>
    private FileStream? TakeTurn()
    {
        var file = $"{path}.turn";
        FileStream? turn = null;
        SpinWait.SpinUntil(TryOpen, patience);
        return turn;

        bool TryOpen()
        {
            try
            {
                turn = new FileStream(file, FileMode.OpenOrCreate, FileAccess.Write, FileShare.None);
                return true;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException)
            {
                // If the file can't be used, rather than being used by another start, this one goes on without a turn.
                return error is UnauthorizedAccessException || !File.Exists(file);
            }
        }
    }

    private async Task Serve(Socket door, Func<LaterStart, CancellationToken, Task> handOn)
    {
        while (true)
        {
            using var visitor = await door.AcceptAsync(closing.Token);
            using var end = CancellationTokenSource.CreateLinkedTokenSource(closing.Token);
            end.CancelAfter(patience);
            try
            {
                if (await ReadCall(visitor, end.Token) is { } call)
                    await handOn(call, end.Token);
                await visitor.SendAsync(new byte[1], end.Token);
            }
            catch (Exception error) when (error is SocketException or OperationCanceledException && !closing.IsCancellationRequested)
            {
                Log.Warning($"A later start wasn't answered: {error.Message}");
            }
        }
    }

    private static async Task<LaterStart?> ReadCall(Socket visitor, CancellationToken ct)
    {
        var call = new byte[LongestCall];
        var length = 0;
        while (length < call.Length && await visitor.ReceiveAsync(call.AsMemory(length), ct) is > 0 and var more)
            length += more;
        return Encoding.UTF8.GetString(call, 0, length).Split('\n', 2) is [var server, var link] ? new LaterStart(link, server) : null;
    }
}

/// <summary>What an app was started with while another one ran already.</summary>
/// <param name="Link">The link to open; null or empty if there is none.</param>
/// <param name="Server">The address of the server to play on; null or empty if none was named.</param>
public sealed record LaterStart(string? Link, string? Server);
