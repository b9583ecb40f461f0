using System.Collections.Concurrent;
using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>The newest lines of the log, the last one on top.</summary>
/// <param name="leftOut">What stands in many entries and says nothing new; null for nothing.</param>
/// <param name="isWhole">Whether entries are shown with all their lines.</param>
/// <param name="about">How the entries begin that are asked for; without any, all are. What has gone wrong is shown in any case.</param>
internal sealed class LogList(string? leftOut, bool isWhole, string[] about) : Component, IUpdated
{
    private const int Lines = 40;

    /// <summary>Of thousands at once, only the last ones are shown.</summary>
    private readonly ConcurrentQueue<LogEntry> waiting = new();

    private SceneObject list = null!;
    private IDisposable? listening;

    public static LogList Make(string? leftOut = null, bool isWhole = false, params string[] about) =>
        Column().Add(new LogList(leftOut, isWhole, about));

    public void Update()
    {
        for (var i = 0; i < Lines && waiting.TryDequeue(out var entry); i++)
            Show(entry);
    }

    protected override void Created()
    {
        list = Column(spacing: 7).GrowWidth();
        Object.With(Scroll(list).GrowWidth().GrowHeight());
        listening = Log.Listen(Add);
    }

    protected override void Destroyed() => listening?.Dispose();

    private void Add(LogEntry entry)
    {
        if (entry.Level == LogLevel.Info && about.Length > 0 && !about.Any(start => entry.Message.StartsWith(start, StringComparison.Ordinal)))
            return;
        waiting.Enqueue(entry);
        if (waiting.Count > Lines)
            waiting.TryDequeue(out _);
    }

    private void Show(LogEntry entry)
    {
        var time = Clock.UtcNow.ToLocalTime().ToString("HH:mm:ss", CultureInfo.InvariantCulture);
        var color = entry.Level switch { LogLevel.Info => Theme.Text, LogLevel.Warning => Theme.Accent, _ => Theme.OwnTeam };
        var text = Label(TextStyle.Note with { Color = color });
        var message = leftOut is null ? entry.Message : entry.Message.Replace(leftOut, "");
        text.SetPlain((isWhole ? message.Replace("\t", "    ") : message.Split('\n')[0]).Trim());
        text.MaxLines = isWhole ? int.MaxValue : 2;
        var line = Row(spacing: 10, align: Align.UpperLeft).GrowWidth().With(Label(TextStyle.Note, time).OnOneLine().Width(64), text.GrowWidth());
        line.Parent = list;
        line.MoveToBack();
        if (list.Children.Count > Lines)
            list.Children[^1].Destroy();
    }
}
