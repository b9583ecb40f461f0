namespace QorvCommons.Async.Runtime.Flow;

/// <summary>Wait for one of several things, then act; or wait for several things together.</summary>
public static class AsyncFlow
{
    /// <summary>Races selections; the first to end runs its action.</summary>
    public static BranchGroup Branch() => new();

    /// <summary>Starts selections together and waits for all or any of them.</summary>
    public static SyncGroup Together() => new();

    /// <summary>Starts selections together and takes the value of the first to end.</summary>
    public static SyncGroupWithResult<T> Together<T>() => new();
}
