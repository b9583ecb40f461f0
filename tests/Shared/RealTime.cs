namespace Tavorin.Zorvik.App.Tests;

internal static class RealTime
{
    /// <summary>Steps the loop until a task has ended on which other threads work, too.</summary>
    public static T Await<T>(this GameLoop loop, Task<T> task)
    {
        loop.Await((Task)task);
        return task.Result;
    }

    public static void Await(this GameLoop loop, Task task)
    {
        while (!task.IsCompleted)
        {
            loop.Step();
            Thread.Sleep(1);
        }
        task.GetAwaiter().GetResult();
    }
}
