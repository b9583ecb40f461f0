namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>Implemented by components that want to know when their object has another size, the first one included.</summary>
public interface ISizeChanged
{
    /// <summary>Runs after the layout, before the frame is drawn.</summary>
    void SizeChanged();
}
