namespace Tavorin.Nimbrel.Logging;

/// <summary>Writes the diagnostic lines of a class. If the context is a part of the scene, the line names it.</summary>
public interface IZorvikLogger
{
    /// <summary>Whether lines of information are written. Code that takes long to build one asks this first.</summary>
    bool IsRead => true;

    void Info(string msg, object? context = null);

    void Warning(string msg, object? context = null);

    void Error(string msg, object? context = null);

    void Exception(Exception e, object? context = null);

    /// <summary>The logger of a class, made once and kept in a static field.</summary>
    static IZorvikLogger Create<T>() => Create(typeof(T).Name);

    static IZorvikLogger Create(string className) => new TaggedEngineLogger(className);
}
