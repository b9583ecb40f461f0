namespace Tavorin.Nimbrel.Tests;

/// <summary>A test with a loop of its own, stepped by hand: an hour of a game takes no time.</summary>
public abstract class LoopTest : IDisposable
{
    private readonly IDisposable listening;

    protected LoopTest()
    {
        var thread = Environment.CurrentManagedThreadId;
        listening = Log.Listen(entry =>
        {
            // Tests beside this one write to the same log.
            if (Environment.CurrentManagedThreadId == thread)
                Logged.Add(entry.Message);
        });
    }

    protected GameLoop Loop { get; } = new(new ManualTime());

    protected List<string> Logged { get; } = [];

    /// <summary>What happened, in the words of the test.</summary>
    protected List<string> Told { get; } = [];

    /// <summary>All texts on the screen.</summary>
    protected IEnumerable<string> Texts => Seen<Label>().Select(label => label.Text).Where(text => text.Length > 0);

    public void Dispose()
    {
        listening.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }

    /// <summary>The active components of a type.</summary>
    protected IEnumerable<T> Seen<T>()
        where T : Component => Loop.Scene.Root.FindAll<T>().Where(part => part.IsActive);

    /// <summary>The button with a text or a name, if it is there.</summary>
    protected Button? FindButton(string name) =>
        Seen<Button>().FirstOrDefault(button => button.Object.Name == name || button.Object.Find<Label>()?.Text == name);

    protected void Press(string button) => Loop.Pointer.Tap(
        FindButton(button) ?? throw new InvalidOperationException($"There is no button '{button}', only: {string.Join(" | ", Texts)}"));
}
