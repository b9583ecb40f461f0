namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// The transport's lines in the log. Any stranger's datagram can cause one, so there are only so many in a second.
/// </summary>
internal sealed class LinkLog(KcpTransport transport)
{
    private const int MostInOneSecond = 50;

    private TimeSpan secondEnds;
    private int written;

    public void Info(string text, params ReadOnlySpan<object?> values)
    {
        if (transport.Config.DebugLog && HasRoom())
            Log.Info(string.Format(text, values));
    }

    public void Warning(string text, params ReadOnlySpan<object?> values)
    {
        if (HasRoom())
            Log.Warning(string.Format(text, values));
    }

    public void Error(string text, params ReadOnlySpan<object?> values)
    {
        if (HasRoom())
            Log.Error(string.Format(text, values));
    }

    private bool HasRoom()
    {
        var now = Clock.WallTime;
        if (now >= secondEnds)
        {
            if (written > MostInOneSecond)
                Log.Warning($"The transport left out {written - MostInOneSecond} more lines like these.");
            (secondEnds, written) = (now + TimeSpan.FromSeconds(1), 0);
        }
        return written++ < MostInOneSecond;
    }
}
