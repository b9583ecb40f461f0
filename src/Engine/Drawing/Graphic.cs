using SkiaSharp;

namespace Tavorin.Nimbrel.Engine.Drawing;

/// <summary>A component that draws something into its object's rectangle.</summary>
public abstract class Graphic : Component
{
    /// <summary>How far shadows and rings may reach beyond a box.</summary>
    internal const float Margin = 80;

    /// <summary>What the element is tinted with; white leaves it as it is.</summary>
    public Color Color { get; set => Set(ref field, value); } = Color.White;

    /// <summary>Grows with every change of the graphic's looks.</summary>
    internal int Version { get; private set; }

    /// <summary>Draws into the box; inside it y grows downward, as in any picture.</summary>
    protected internal abstract void Draw(Painter painter, SKRect box);

    /// <summary>The area that the drawing may cover.</summary>
    protected internal virtual SKRect Reach(SKRect box) => SKRect.Inflate(box, Margin, Margin);

    /// <summary>Sets a field that the looks depend on.</summary>
    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Redraw();
    }

    /// <summary>Sets a field that the looks and the wanted size depend on.</summary>
    protected void SetAndLayOut<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        Set(ref field, value);
        Object?.RequestLayout();
    }

    protected void Redraw()
    {
        Version++;
        if (IsActive)
            GameLoop.Current.NeedsDrawing = true;
    }
}
