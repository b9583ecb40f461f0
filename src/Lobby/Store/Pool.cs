namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Keeps things that were made for when they are needed again. The one that came back last goes out first.</summary>
/// <param name="create">Makes one when none is there.</param>
/// <param name="prepare">Done to each that goes out.</param>
/// <param name="cleanup">Done to each that comes back.</param>
internal sealed class Pool<T>(Func<T> create, Action<T> prepare, Action<T> cleanup)
    where T : class
{
    private readonly Stack<T> idle = new();

    public T Get()
    {
        var one = idle.TryPop(out var found) ? found : create();
        prepare(one);
        return one;
    }

    public void Release(T one)
    {
        cleanup(one);
        idle.Push(one);
    }
}
