namespace Tavorin.Zorvik.Net.Transport.Links;

internal sealed class LinkLog(KcpTransport transport)
{
    public void Info(string text, params ReadOnlySpan<object?> values)
    {
        if (transport.Config.DebugLog)
            Log.Info(string.Format(text, values));
    }

    public void Warning(string text, params ReadOnlySpan<object?> values) => Log.Warning(string.Format(text, values));

    public void Error(string text, params ReadOnlySpan<object?> values) => Log.Error(string.Format(text, values));
}
