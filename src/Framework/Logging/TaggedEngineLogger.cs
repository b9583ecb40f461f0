namespace Tavorin.Nimbrel.Logging;

/// <summary>Writes to the engine log, with the class's name before each line. <see cref="Enabled"/> switches all of these loggers together.</summary>
/// <param name="tag">The class's name. The log limits the warnings and errors of each class by itself.</param>
public sealed class TaggedEngineLogger(string tag) : IZorvikLogger
{
    public static bool Enabled { get; set; }

    public bool IsRead => Enabled;

    public void Info(string msg, object? context = null)
    {
        if (Enabled)
            Log.Info(Line(msg, context));
    }

    public void Warning(string msg, object? context = null)
    {
        if (Enabled)
            Log.Warning(Line(msg, context), tag);
    }

    public void Error(string msg, object? context = null)
    {
        if (Enabled)
            Log.Error(Line(msg, context), tag);
    }

    public void Exception(Exception e, object? context = null)
    {
        if (Enabled)
            Log.Exception(e);
    }

    private string Line(string msg, object? context) =>
        context is IScenePart part ? $"[{tag}] {msg} (\"{part.Object.Name}\")" : $"[{tag}] {msg}";
}
