using Microsoft.Extensions.Logging;
using Tavorin.Nimbrel.Engine;
using HostLevel = Microsoft.Extensions.Logging.LogLevel;
using LogLevel = Tavorin.Nimbrel.Engine.LogLevel;

namespace Tavorin.Zorvik.Server;

/// <summary>While it is there, all that this process logs goes by way of its host's logging, whose settings say what is kept, and where.</summary>
internal sealed class HostLog : IDisposable
{
    private const string Category = "Zorvik";

    /// <summary>As whoever runs a server needs them: a line for each thing to know, with its time. All of them can be set otherwise.</summary>
    public static readonly IReadOnlyDictionary<string, string?> Settings = new Dictionary<string, string?>
    {
        ["Logging:LogLevel:Default"] = "Information",
        // Notes on each request would hold e-mail addresses.
        ["Logging:LogLevel:Microsoft.AspNetCore"] = "Warning",
        // Whoever starts it tells in a line why it cannot start.
        ["Logging:LogLevel:Microsoft.Extensions.Hosting"] = "None",
        [$"Logging:LogLevel:{Category}.Rooms"] = "Warning",
        [$"Logging:LogLevel:{Category}.Moves"] = "Warning",
        [$"Logging:LogLevel:{Category}.Requests"] = "Warning",
        ["Logging:Console:FormatterName"] = "simple",
        ["Logging:Console:FormatterOptions:SingleLine"] = "true",
        ["Logging:Console:FormatterOptions:TimestampFormat"] = "yyyy-MM-ddTHH:mm:ssZ ",
        ["Logging:Console:FormatterOptions:UseUtcTimestamp"] = "true",
        // Games don't wait for a console that stands still.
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
