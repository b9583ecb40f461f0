namespace Tavorin.Nimbrel.Logging;

/// <summary>Where a class writes its diagnostic lines. A context that is part of the scene is named with the line.</summary>
public interface IZorvikLogger
{
    /// <summary>Whether anybody reads information. What takes a while to put into words can ask before.</summary>
    bool IsRead => true;

    void Info(string msg, object? context = null);

    void Warning(string msg, object? context = null);

    void Error(string msg, object? context = null);

    void Exception(Exception e, object? context = null);

    /// <summary>The logger of a class, made once and kept in a static field.</summary>
    static IZorvikLogger Create<T>() => Create(typeof(T).Name);

    static IZorvikLogger Create(string className) => new TaggedEngineLogger(className);
}
