/*
 * Listens to the log while it exists and puts each entry as a line at the top, dropping the oldest
 * beyond forty.
 */
using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The newest lines of the log, the last one on top.</summary>
/// <param name="leftOut">What stands in many lines and says nothing new.</param>
internal sealed class LogList(string leftOut) : Component
{
    private const int Lines = 40;

    /// <summary>
    /// Taken when the object is made, so that has to happen on the main thread.
    /// </summary>
    private readonly SynchronizationContext main = SynchronizationContext.Current!;
    private SceneObject list = null!;
    private IDisposable? listening;

    public static LogList Make(string leftOut) => Column().Add(new LogList(leftOut));

    protected override void Created()
    {
        list = Column(spacing: 7).GrowWidth();
        Object.With(Scroll(list).GrowWidth().GrowHeight());
        // An entry may be logged on another thread, so its line is made by way of the main one.
        listening = Log.Listen(entry => main.Post(_ => Show(entry), null));
    }

    protected override void Destroyed() => listening?.Dispose();

    private void Show(LogEntry entry)
    {
        // A posted entry can arrive after the list is gone, as disposing the listener doesn't take
        // it back.
        if (!IsAlive)
            return;
        var time = Clock.UtcNow.ToLocalTime().ToString("HH:mm:ss", CultureInfo.InvariantCulture);
        var color = entry.Level switch { LogLevel.Info => Theme.Text, LogLevel.Warning => Theme.Accent, _ => Theme.OwnTeam };
        var text = Label(TextStyle.Note with { Color = color });
        text.SetPlain(entry.Message.Split('\n')[0].Replace(leftOut, "").Trim());
        text.MaxLines = 2;
        var line = Row(spacing: 10, align: Align.UpperLeft).GrowWidth().With(Label(TextStyle.Note, time).OnOneLine().Width(54), text.GrowWidth());
        line.Parent = list;
        // Puts the newest first, so the last child is the oldest: the 41st line pushes out the
        // first.
        line.MoveToBack();
        if (list.Children.Count > Lines)
            list.Children[^1].Destroy();
    }
}
