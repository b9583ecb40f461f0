using Tavorin.Nimbrel.Engine;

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

    public void Dispose()
    {
        listening.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }
}
