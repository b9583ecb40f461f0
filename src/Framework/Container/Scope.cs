namespace Tavorin.Nimbrel.Container;

/// <summary>An open scope of registrations. Disposing it forgets them all, and disposes those that can be, the newest first.</summary>
public sealed class Scope : IDisposable
{
    private readonly DependencyStack stack;

    internal Scope(DependencyStack stack, string id)
    {
        this.stack = stack;
        Id = id;
        stack.Start(id);
    }

    public string Id { get; }

    public void Dispose() => stack.End(Id);
}
