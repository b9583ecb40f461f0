using Microsoft.Extensions.Logging;
using Tavorin.Nimbrel.Engine;
using HostLevel = Microsoft.Extensions.Logging.LogLevel;
using LogLevel = Tavorin.Nimbrel.Engine.LogLevel;

namespace Tavorin.Zorvik.Server;

/// <summary>Until it is disposed, hands all log entries of this process to its host, whose settings say what is kept, and where.</summary>
internal sealed class HostLog : IDisposable
{
    private const string Category = "Zorvik";

    /// <summary>The default settings: one line for each entry, with its time. The command line can change each of them.</summary>
    public static readonly IReadOnlyDictionary<string, string?> Settings = new Dictionary<string, string?>
    {
        ["Logging:LogLevel:Default"] = "Information",
        // These notes on each request would contain e-mail addresses.
        ["Logging:LogLevel:Microsoft.AspNetCore"] = "Warning",
        // It would log each connection that breaks off in the middle of a request, and so any sender could fill the disk.
        ["Logging:LogLevel:Microsoft.AspNetCore.Server.Kestrel"] = "Critical",
        // Program.cs logs in one line why the server cannot start.
        ["Logging:LogLevel:Microsoft.Extensions.Hosting"] = "None",
        [$"Logging:LogLevel:{Category}.Rooms"] = "Warning",
        [$"Logging:LogLevel:{Category}.Moves"] = "Warning",
        [$"Logging:LogLevel:{Category}.Requests"] = "Warning",
        ["Logging:Console:FormatterName"] = "simple",
        ["Logging:Console:FormatterOptions:SingleLine"] = "true",
        ["Logging:Console:FormatterOptions:TimestampFormat"] = "yyyy-MM-ddTHH:mm:ssZ ",
        ["Logging:Console:FormatterOptions:UseUtcTimestamp"] = "true",
        // If the console stands still, lines are dropped, so that the games go on.
        ["Logging:Console:QueueFullMode"] = "DropWrite",
    };

    private readonly Action<LogEntry>? output = Log.Output;
    private readonly Func<string, bool> isRead = Log.IsRead;
    private readonly ILoggerFactory host;

    public HostLog(ILoggerFactory host)
    {
        this.host = host;
        Log.IsRead = category => LoggerOf(category).IsEnabled(HostLevel.Information);
        Log.Output = entry => LoggerOf(entry.Category).Log(
            entry.Level switch { LogLevel.Info => HostLevel.Information, LogLevel.Warning => HostLevel.Warning, _ => HostLevel.Error },
            default, entry.Message, null, (message, _) => message);
    }

    public void Dispose() => (Log.Output, Log.IsRead) = (output, isRead);

    private ILogger LoggerOf(string category) => host.CreateLogger(category.Length == 0 ? Category : $"{Category}.{category}");
}
