using System.Net.Sockets;
using System.Text;

namespace Tavorin.Zorvik.App.Links;

/// <summary>
/// Receives links on a desktop: from the app's command line, and from later starts with the same folder, which hand theirs to
/// the app that runs already. Other users of the device can't send any. Each link is read by <see
/// cref="Link.ReadFromOutside"/>.
/// </summary>
/// <param name="folder">Where the app keeps its files. The socket for links is in there, too.</param>
/// <param name="patience">How long one app waits for the other, in milliseconds.</param>
public sealed class LinkDoor(string folder, int patience = 2000) : IDisposable
{
    private const int LongestLink = 4000;

    private readonly string path = Path.Combine(folder, "links");
    private readonly CancellationTokenSource closing = new();

    /// <summary>Links that came in before <see cref="Listen"/> was called.</summary>
    private readonly Queue<string> early = [];
    private Action<string>? take;
    private Socket? door;

    /// <summary>Hands a link to the app that runs already. False if there is none, or if it doesn't answer.</summary>
    public bool HandOver(string link)
    {
        try
        {
            using var visitor = NewSocket();
            visitor.SendTimeout = visitor.ReceiveTimeout = patience;
            visitor.Connect(new UnixDomainSocketEndPoint(path));
            visitor.Send(Encoding.UTF8.GetBytes(link));
            visitor.Shutdown(SocketShutdown.Send);
            return visitor.Receive(new byte[1]) == 1;
        }
        catch (Exception error) when (error is SocketException or ArgumentException)
        {
            return false;
        }
    }

    /// <summary>
    /// Starts to receive links. They wait until <see cref="Listen"/>
    /// is called: before that, the user may have to answer a question.
    /// </summary>
    public void Open()
    {
        try
        {
            // No app has answered, so the file was left behind by one that couldn't delete it.
            if (!HandOver(""))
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
            return;
        }
        var main = SynchronizationContext.Current!;
        Task.Run(() => Answer(door, link => main.Post(_ => (take ?? early.Enqueue)(link), null))).Forget();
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
        door.Dispose();
        File.Delete(path);
    }

    private static Socket NewSocket() => new(AddressFamily.Unix, SocketType.Stream, ProtocolType.Unspecified);

    private static DeepLinkData Read(string text)
    {
        var link = Link.ReadFromOutside(text);
        if (link is null && text.Length > 0)
            Log.Warning($"This link leads to no place in the app: {Link.Referral.HideSecret(text).ReplaceLineEndings(" ")}");
        return new DeepLinkData(CanonicalUrl: null, link);
    }

    private async Task Answer(Socket door, Action<string> handOn)
    {
        while (true)
        {
            using var visitor = await door.AcceptAsync(closing.Token);
            using var end = CancellationTokenSource.CreateLinkedTokenSource(closing.Token);
            end.CancelAfter(patience);
            try
            {
                handOn(await ReadLink(visitor, end.Token));
                await visitor.SendAsync(new byte[1], end.Token);
            }
            catch (Exception error) when (error is SocketException or OperationCanceledException && !closing.IsCancellationRequested)
            {
                Log.Warning($"A link couldn't be received: {error.Message}");
            }
        }
    }

    private static async Task<string> ReadLink(Socket visitor, CancellationToken ct)
    {
        var link = new byte[LongestLink];
        var length = 0;
        while (length < link.Length && await visitor.ReceiveAsync(link.AsMemory(length), ct) is > 0 and var more)
            length += more;
        return Encoding.UTF8.GetString(link, 0, length);
    }
}
