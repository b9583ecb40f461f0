namespace Tavorin.Zorvik.Net.Transport.Links;

/// <summary>
/// The log of a transport. It limits the lines of each text by itself, so that a stranger who sends nonsense hides no other problems.
/// </summary>
internal sealed class LinkLog(KcpTransport transport)
{
    public void Info(string text, params ReadOnlySpan<object?> values)
    {
        if (transport.Config.DebugLog)
            Log.Info(string.Format(text, values));
    }

    public void Warning(string text, params ReadOnlySpan<object?> values) => Log.Warning(string.Format(text, values), text);

    public void Error(string text, params ReadOnlySpan<object?> values) => Log.Error(string.Format(text, values), text);
}
