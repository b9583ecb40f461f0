namespace Tavorin.Zorvik.App.Tests;

internal static class RealTime
{
    /// <summary>Lets a loop moved by hand go on until something has ended that other threads have a part in.</summary>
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
