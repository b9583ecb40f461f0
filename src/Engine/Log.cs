using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using System.Text.RegularExpressions;
using Tavorin.Nimbrel.Engine.Net;

namespace Tavorin.Nimbrel.Engine;

public enum LogLevel
{
    Info,
    Warning,
    Error,
}

/// <param name="Level">How serious the line is.</param>
/// <param name="Message">The text of the line.</param>
/// <param name="Category">The subject of lines that are rarely read, such as each move of a game; else empty.</param>
public readonly record struct LogEntry(LogLevel Level, string Message, string Category = "");

/// <summary>
/// The engine log. It writes to the console and, once <see cref="WriteTo"/> was called, to a file. A line that
/// can't be written, on a full disk or a closed console, is lost without an exception.
/// Other people can cause many warnings and errors. So each place in the code writes only some a minute, and then tells how many it left out.
/// </summary>
public static partial class Log
{
    private const int MostInOneMinute = 20, LongestMessage = 10_000;

    private static readonly ConcurrentDictionary<Action<LogEntry>, bool> Listeners = new();
    private static readonly Lock Gate = new();
    private static readonly Dictionary<(string File, int Line), (long Minute, int Lines)> Problems = [];
    private static StreamWriter? file;

    /// <summary>Where lines go beside the file, by default the console. Null for tools whose output is read by programs.</summary>
    public static Action<LogEntry>? Output { get; set; } = ShowOnConsole;

    /// <summary>Whether lines of a category are written. Code that takes long to build a message asks this first.</summary>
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

    /// <summary>Many kinds of failures may be caught in the same place, so each type of exception is limited by itself.</summary>
    public static void Exception(
        Exception exception, string? context = null, [CallerFilePath] string file = "", [CallerLineNumber] int line = 0) => Write(
            new LogEntry(LogLevel.Error, (context is null ? "" : $"{context}: ") + Describe(exception)),
            CountLeftOut($"{file} {exception.GetType()}", line));

    /// <summary>Keeps this run's log in a file. A file that cannot be written is reported once, and the app goes on.</summary>
    public static void WriteTo(string path)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
            lock (Gate)
            {
                // The last run in this process may have written to the same file, and Windows opens none twice.
                Try(() => file?.Dispose());
                file = null;
                file = new StreamWriter(path) { AutoFlush = true };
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

    /// <summary>How many lines this place in the code has left out before this one; null if this one is left out, too.</summary>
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

    /// <summary>A server that can't be reached may be asked again for hours, so the log only says why, not where in the code.</summary>
    private static string Describe(Exception exception)
    {
        if (exception is not HttpRequestException { IsServerAway: true })
            return $"{exception}";
        var cause = exception.GetBaseException().Message;
        return $"{exception.GetType()}: {exception.Message}" + (exception.Message.Contains(cause) ? "" : $" {cause}");
    }

    private static void ShowOnConsole(LogEntry entry) =>
        (entry.Level == LogLevel.Info ? Console.Out : Console.Error).WriteLine(entry.Message);

    /// <summary>
    /// Messages can hold text that other people wrote. So they are cut to a length; lines after the first are indented,
    /// so that none can pass for an entry of its own; and characters that would control a terminal are replaced.
    /// </summary>
    private static string Clean(string message) => OtherControls.Replace(
        message[..Math.Min(message.Length, LongestMessage)].ReplaceLineEndings("\n  "), "\uFFFD");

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
            // The log itself has failed, so the error can't be logged.
        }
    }
}
