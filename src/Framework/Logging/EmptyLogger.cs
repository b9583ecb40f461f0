namespace Tavorin.Nimbrel.Logging;

/// <summary>Discards all lines, for computer players and rules whose log isn't wanted.</summary>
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
