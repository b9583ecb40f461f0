using System.Collections.Concurrent;
using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Shows the newest entries of the log, the last one first.</summary>
/// <param name="leftOut">A text that is removed from all entries, since it says nothing new there; null for none.</param>
/// <param name="isWhole">Whether entries are shown with all their lines.</param>
/// <param name="about">
/// The texts with which the wanted entries begin. Without any, all entries are shown. Warnings and errors are always shown.
/// </param>
internal sealed class LogList(string? leftOut, bool isWhole, string[] about) : Component, IUpdated
{
    private const int Lines = 40;

    /// <summary>The entries for the next frame. If there are too many, only the last ones are kept.</summary>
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
