namespace Tavorin.Zorvik.Net.Transport.Kcp;

/// <summary>Keeps objects that are no longer used, to use them again. It belongs to one thread.</summary>
public sealed class PeerPool<T>
{
    /// <summary>More of them would only keep the memory that a flood has taken.</summary>
    private const int MostFree = 4096;

    private readonly Stack<T> free = [];
    private readonly Func<T> create;
    private readonly Action<T> reset;

    public PeerPool(Func<T> create, Action<T> reset, int count)
    {
        (this.create, this.reset) = (create, reset);
        while (count-- > 0)
            free.Push(create());
    }

    public int Count => free.Count;

    public T Take() => free.TryPop(out var used) ? used : create();

    public void Return(T used)
    {
        reset(used);
        if (free.Count < MostFree)
            free.Push(used);
    }

    public void Clear() => free.Clear();
}
