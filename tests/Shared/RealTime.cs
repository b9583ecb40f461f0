using System.Diagnostics;

namespace Tavorin.Nimbrel.Tests;

internal static class RealTime
{
    /// <summary>Much longer than any such task takes, even on a busy machine.</summary>
    private static readonly TimeSpan Longest = TimeSpan.FromMinutes(1);

    /// <summary>Steps the loop until a task has ended on which other threads work, too.</summary>
    public static T Await<T>(this GameLoop loop, Task<T> task)
    {
        loop.Await((Task)task);
        return task.Result;
    }

    public static void Await(this GameLoop loop, Task task)
    {
        for (var waiting = Stopwatch.StartNew(); !task.IsCompleted; Thread.Sleep(1))
        {
            if (waiting.Elapsed > Longest)
                throw new TimeoutException($"The task has not ended within {Longest}.");
            // The loop's time must not run ahead of the real one, or it would reach a time limit meanwhile.
            loop.Step(0.001, frame: 0.001);
        }
        task.GetAwaiter().GetResult();
    }
}
