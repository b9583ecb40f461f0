using Tavorin.Nimbrel.Engine;

namespace Tavorin.Zorvik.Net.Tests;

/// <summary>A test with a loop of its own, stepped by hand, that keeps what is logged.</summary>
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

    public void Dispose()
    {
        listening.Dispose();
        Loop.Dispose();
        GC.SuppressFinalize(this);
    }
}
