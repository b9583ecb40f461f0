namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>A component whose settings decide about places and sizes.</summary>
public abstract class LayoutPart : Component
{
    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Object?.RequestLayout();
    }

    protected override void Activated() => Object.RequestLayout();
}
