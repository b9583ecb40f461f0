using System.Numerics;
using Tavorin.Nimbrel.Engine.Layout;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// Where an object stands: a rectangle that hangs between two anchors of its parent's rectangle.
/// A card on the table keeps its anchors and moves by its position; a screen's element stretches with them.
/// Everywhere x grows to the right, y upward, and a turn is in degrees, counter-clockwise.
/// </summary>
public sealed partial class SceneObject
{
    private static readonly Vector2 Middle = new(0.5f, 0.5f);

    private SceneObject[]? drawnOrder;
    private Vector2 anchorMin = Middle;
    private Vector2 anchorMax = Middle;
    private Vector2 sizeDelta;

    /// <summary>The lower left corner of the area that the object is anchored to, as fractions of the parent's rectangle.</summary>
    public Vector2 AnchorMin { get => anchorMin; set => SetAndLayOut(ref anchorMin, value); }

    /// <summary>The upper right corner of the area that the object is anchored to, as fractions of the parent's rectangle.</summary>
    public Vector2 AnchorMax { get => anchorMax; set => SetAndLayOut(ref anchorMax, value); }

    /// <summary>The point of the object's rectangle, as fractions, that is placed, and about which the object turns and scales.</summary>
    public Vector2 Pivot { get; set => SetAndLayOut(ref field, value); } = Middle;

    /// <summary>The way from the anchored point to the pivot.</summary>
    public Vector2 Offset { get; set => Set(ref field, value); }

    /// <summary>How much larger the rectangle is than the space between its anchors.</summary>
    public Vector2 SizeDelta
    {
        get => sizeDelta;
        set
        {
            Wish(Axis.Horizontal, value);
            Wish(Axis.Vertical, value);
            SetAndLayOut(ref sizeDelta, value);
        }
    }

    public float Rotation { get; set => Set(ref field, value); }

    public Vector2 Scale { get; set => Set(ref field, value); } = Vector2.One;

    /// <summary>Siblings are drawn in this order. Of equal ones, the later one in the tree lies on top.</summary>
    public int Order
    {
        get;
        set
        {
            Set(ref field, value);
            Parent?.drawnOrder = null;
        }
    }

    /// <summary>The opacity of the object with all its children.</summary>
    public float Opacity { get; set => Set(ref field, value); } = 1;

    /// <summary>Whether the pointer and the keys reach this object and its children.</summary>
    public bool Interactive { get; set => Set(ref field, value); } = true;

    /// <summary>Whether the object is about to disappear. It takes no more presses and keys, but keeps the presses from what lies behind.</summary>
    public bool IsLeaving { get; set => Set(ref field, value); }

    /// <summary>Whether this object and all its parents are interactive, and stay.</summary>
    public bool IsReachable => Interactive && !IsLeaving && Parent?.IsReachable != false;

    /// <summary>Whether presses go through this object and its children to what lies behind.</summary>
    public bool LetsPressesThrough { get; set; }

    /// <summary>Whether children are cut off at the edge of the rectangle.</summary>
    public bool Clips { get; set => Set(ref field, value); }

    /// <summary>How far to the right of the rectangle and below it children are still seen, if it <see cref="Clips"/>.</summary>
    public Vector2 ClipsBeyond { get; set => Set(ref field, value); }

    /// <summary>
    /// The size that the last layout gave. After a change of a text or a list, call <see cref="ScenePartExtensions.LayoutNow"/>
    /// first. A row, column or grid gives the object the size that is set here, whatever its content.
    /// </summary>
    public Vector2 Size
    {
        get => BetweenAnchors + SizeDelta;
        set => SizeDelta = value - BetweenAnchors;
    }

    public float Width
    {
        get => Size.X;
        set => Size = Size with { X = value };
    }

    public float Height
    {
        get => Size.Y;
        set => Size = Size with { Y = value };
    }

    /// <summary>The way from the parent's pivot to this object's.</summary>
    public Vector2 Position
    {
        get => Anchor + Offset;
        set => Offset = value - Anchor;
    }

    public Vector2 WorldPosition
    {
        get => ToWorld(Vector2.Zero);
        set => Position = Parent?.FromWorld(value) ?? value;
    }

    public float WorldRotation
    {
        get => Rotation + (Parent?.WorldRotation ?? 0);
        set => Rotation = value - (Parent?.WorldRotation ?? 0);
    }

    public Vector2 WorldScale => Scale * (Parent?.WorldScale ?? Vector2.One);

    /// <summary>The object's rectangle, seen from its pivot.</summary>
    public Area Area => new(-Pivot * Size, Size);

    /// <summary>Where children are seen if the object <see cref="Clips"/>.</summary>
    internal Area Opening => new(Area.Min - new Vector2(0, ClipsBeyond.Y), Size + ClipsBeyond);

    /// <summary>The children from the lowest to the topmost.</summary>
    internal IReadOnlyList<SceneObject> ChildrenAsDrawn =>
        drawnOrder ??= [.. children.OrderBy(child => child.Order)];

    /// <summary>From this object's space (its pivot is the origin) to its parent's.</summary>
    internal Matrix3x2 ToParent =>
        Matrix3x2.CreateScale(Scale) * Matrix3x2.CreateRotation(Rotation * MathF.PI / 180) * Matrix3x2.CreateTranslation(Position);

    private Vector2 BetweenAnchors =>
        anchorMin == anchorMax || Parent is null ? Vector2.Zero : (anchorMax - anchorMin) * Parent.Size;

    private Vector2 Anchor => Parent is null
        ? Vector2.Zero
        : (AnchorMin + ((AnchorMax - AnchorMin) * Pivot) - Parent.Pivot) * Parent.Size;

    public Vector2 ToWorld(Vector2 point)
    {
        for (var at = this; at is not null; at = at.Parent)
            point = Vector2.Transform(point, at.ToParent);
        return point;
    }

    public Vector2 FromWorld(Vector2 point) => FromParent(Parent?.FromWorld(point) ?? point);

    /// <summary>From the parent's space to this object's; not a number if the object is scaled to nothing.</summary>
    internal Vector2 FromParent(Vector2 point) =>
        Matrix3x2.Invert(ToParent, out var inverse) ? Vector2.Transform(point, inverse) : new Vector2(float.NaN);

    /// <summary>The corners in the world: lower left, upper left, upper right, lower right.</summary>
    public Vector2[] WorldCorners()
    {
        var (min, max) = (Area.Min, Area.Max);
        return [ToWorld(min), ToWorld(new(min.X, max.Y)), ToWorld(max), ToWorld(new(max.X, min.Y))];
    }

    /// <summary>Moves the object to another parent without moving it on the screen.</summary>
    public void MoveTo(SceneObject parent)
    {
        if (parent.WorldScale is { X: 0 } or { Y: 0 })
        {
            // A parent that is scaled to nothing has no place that could be kept.
            Parent = parent;
            return;
        }
        var (position, rotation, scale) = (WorldPosition, WorldRotation, WorldScale);
        Parent = parent;
        (WorldPosition, WorldRotation, Scale) = (position, rotation, scale / parent.WorldScale);
    }

    /// <summary>Fills the parent's rectangle, less a margin on each side.</summary>
    public SceneObject Fill(float margin = 0)
    {
        (AnchorMin, AnchorMax, Pivot) = (Vector2.Zero, Vector2.One, Middle);
        (Offset, SizeDelta) = (Vector2.Zero, new Vector2(-2 * margin));
        return this;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Changed();
    }

    private void SetAndLayOut(ref Vector2 field, Vector2 value)
    {
        if (field == value)
            return;
        Set(ref field, value);
        RequestLayout();
    }

    private void Changed()
    {
        if (IsActive)
            GameLoop.Current.NeedsDrawing = true;
    }
}
