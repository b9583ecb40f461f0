using System.Collections.Concurrent;
using System.Text.RegularExpressions;

namespace Tavorin.Nimbrel.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

public readonly record struct LogEntry(LogLevel Level, string Message);

/// <summary>
/// The engine log. It writes to the console and, once <see cref="WriteTo"/> was called, to a file. A line that cannot be
/// written, on a full disk or a closed console, is lost; whoever wrote it never hears of that.
/// </summary>
public static partial class Log
{
    private static readonly ConcurrentDictionary<Action<LogEntry>, bool> Listeners = new();
    private static readonly Lock Gate = new();
    private static StreamWriter? file;

    /// <summary>Whether lines also go to the console; tools whose output is read by programs switch it off.</summary>
    public static bool ToConsole { get; set; } = true;

    public static void Info(string message) => Write(LogLevel.Info, message);

    public static void Warning(string message) => Write(LogLevel.Warning, message);

    public static void Error(string message) => Write(LogLevel.Error, message);

    public static void Exception(Exception exception, string? context = null) =>
        Write(LogLevel.Error, context is null ? exception.ToString() : $"{context}: {exception}");

    /// <summary>Keeps this run's log in a file. A file that cannot be written is reported once, and the app goes on.</summary>
    public static void WriteTo(string path)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
            var writer = new StreamWriter(path) { AutoFlush = true };
            lock (Gate)
            {
                Try(() => file?.Dispose());
                file = writer;
            }
        }
        catch (Exception error)
        {
            Warning($"The log file {path} cannot be written, so this run is logged to the console only: {error.Message}");
        }
    }

    /// <summary>Hands every line to a listener until the result is disposed.</summary>
    public static IDisposable Listen(Action<LogEntry> listener)
    {
        Listeners[listener] = true;
        return new Subscription(() => Listeners.TryRemove(listener, out _));
    }

    private static void Write(LogLevel level, string message)
    {
        var text = Clean(message);
        lock (Gate)
        {
            if (ToConsole)
                Try(() => (level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(text));
            Try(() => file?.WriteLine($"{DateTime.UtcNow:O} {level}: {text}"));
        }
        foreach (var listener in Listeners.Keys)
            Try(() => listener(new LogEntry(level, message)));
    }

    /// <summary>
    /// Messages hold what people write. The lines after the first are set in, so that nobody can make up an entry, and nothing is left
    /// that a terminal would obey.
    /// </summary>
    private static string Clean(string message) => OtherControls.Replace(message.ReplaceLineEndings("\n  "), "\uFFFD");

    [GeneratedRegex(@"[\p{Cc}-[\n\t]]")]
    private static partial Regex OtherControls { get; }

    private static void Try(Action write)
    {
        try
        {
            write();
        }
        catch (Exception)
        {
            // There is nowhere left to tell it.
        }
    }
}
