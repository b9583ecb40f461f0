namespace Tavorin.Nimbrel.Logging;

/// <summary>Discards everything: for computer players and rules of which no log is wanted.</summary>
public sealed class EmptyLogger : IZorvikLogger
{
    public bool IsRead => false;

    public void Info(string msg, object? context = null)
    {
    }

    public void Warning(string msg, object? context = null)
    {
    }

    public void Error(string msg, object? context = null)
    {
    }

    public void Exception(Exception e, object? context = null)
    {
    }
}
