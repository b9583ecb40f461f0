using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;

namespace Tavorin.Nimbrel.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <param name="Level">How bad it is.</param>
/// <param name="Message">As it was written.</param>
/// <param name="Category">For what few want to read, such as each move of a game: what it is about.</param>
public readonly record struct LogEntry(LogLevel Level, string Message, string Category = "");

/// <summary>
/// The engine log. It writes to the console and, once <see cref="WriteTo"/> was called, to a file. A line that cannot be
/// written, on a full disk or a closed console, is lost; whoever wrote it never hears of that.
/// Strangers can cause many warnings and errors. So each place in the code writes only some a minute, and then tells how many it left out.
/// </summary>
public static partial class Log
{
    private const int MostInOneMinute = 20;

    private static readonly ConcurrentDictionary<Action<LogEntry>, bool> Listeners = new();
    private static readonly Lock Gate = new();
    private static readonly Dictionary<(string File, int Line), (long Minute, int Lines)> Problems = [];
    private static StreamWriter? file;

    /// <summary>Where lines go beside the file: to the console, unless told otherwise. Tools whose output is read by programs have none.</summary>
    public static Action<LogEntry>? Output { get; set; } = ShowOnConsole;

    /// <summary>Whether anybody reads information of a category. What takes a while to put into words can ask before.</summary>
    public static Func<string, bool> IsRead { get; set; } = _ => true;

    public static void Info(string message, string category = "")
    {
        if (IsRead(category))
            Write(new LogEntry(LogLevel.Info, message, category), leftOut: 0);
    }

    public static void Warning(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Write(new LogEntry(LogLevel.Warning, message), CountLeftOut(file, line));

    public static void Error(string message, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Write(new LogEntry(LogLevel.Error, message), CountLeftOut(file, line));

    public static void Exception(
        Exception exception, string? context = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) =>
        Write(new LogEntry(LogLevel.Error, context is null ? $"{exception}" : $"{context}: {exception}"), CountLeftOut(file, line));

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

    /// <summary>How many lines a place has left out before this one. Null: this one is left out, too.</summary>
    private static int? CountLeftOut(string file, int line)
    {
        var now = Environment.TickCount64 / 60_000;
        lock (Gate)
        {
            var (minute, lines) = Problems.GetValueOrDefault((file, line));
            var isNew = minute != now;
            Problems[(file, line)] = (now, isNew ? 1 : lines + 1);
            return isNew ? Math.Max(lines - MostInOneMinute, 0) : lines < MostInOneMinute ? 0 : null;
        }
    }

    private static void Write(LogEntry entry, int? leftOut)
    {
        if (leftOut is { } count)
        {
            var text = Clean(entry.Message) + (count > 0 ? $" ({count} more lines like this were left out.)" : "");
            lock (Gate)
            {
                Try(() => Output?.Invoke(entry with { Message = text }));
                Try(() => file?.WriteLine($"{DateTime.UtcNow:O} {entry.Level}: {text}"));
            }
        }
        foreach (var listener in Listeners.Keys)
            Try(() => listener(entry));
    }

    private static void ShowOnConsole(LogEntry entry) =>
        (entry.Level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(entry.Message);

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
