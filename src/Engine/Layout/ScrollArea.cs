using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>
/// A view on content that may be larger: its first child. It is scrolled by wheel and drag, and in a row or column it
/// takes as much room as its content wants, if there is that much.
/// </summary>
public sealed class ScrollArea : PointerTarget, IMeasured, ILayout, IUpdated
{
    /// <summary>How far one notch of the wheel goes.</summary>
    private const float Notch = 90;

    private readonly ScrollMotion[] motions = [new(), new()];
    private readonly ScrollBar?[] bars = [null, null];
    private Vector2 grabbedAt;
    private Vector2 grabbedPoint;

    /// <summary>Raised with the new <see cref="Position"/>, whether the user or the app has scrolled.</summary>
    public event Action<Vector2>? Changed;

    public bool Horizontal { get; set => SetAndLayOut(ref field, value); }

    public bool Vertical { get; set => SetAndLayOut(ref field, value); } = true;

    /// <summary>Whether the content can be dragged beyond its ends and springs back; otherwise it stops there.</summary>
    public bool Elastic { set => motions[0].Elastic = motions[1].Elastic = value; }

    public SceneObject? Content => Object.Children.FirstOrDefault(child => child.Get<ScrollBar>() is null);

    /// <summary>From 0 at the left and the bottom to 1 at the right and the top.</summary>
    public Vector2 Position
    {
        get => new(motions[0].Part, 1 - motions[1].Part);
        set
        {
            this.LayoutNow();
            motions[0].JumpTo(value.X * motions[0].Range);
            motions[1].JumpTo((1 - value.Y) * motions[1].Range);
            Show();
        }
    }

    /// <summary>How far the content is scrolled from its left and its upper end, in units.</summary>
    public Vector2 ScrolledBy => new(motions[0].At, motions[1].At);

    /// <summary>How fast the content moves, in units a second to the right and upward.</summary>
    public Vector2 Velocity
    {
        get => new(-motions[0].Velocity, motions[1].Velocity);
        set => (motions[0].Velocity, motions[1].Velocity) = (-value.X, value.Y);
    }

    public override bool TakesDrags => CanScroll;

    public override bool TakesWheel => CanScroll;

    private bool CanScroll => motions[0].Range > 0 || motions[1].Range > 0;

    /// <summary>Scrolls as little as it takes to see a part of the content.</summary>
    public void ScrollTo(IScenePart part, bool instantly = false)
    {
        this.LayoutNow();
        var corners = part.Object.WorldCorners().Select(Object.FromWorld).ToArray();
        var view = Object.Area;
        Reveal(motions[0], corners.Min(at => at.X) - view.Min.X, corners.Max(at => at.X) - view.Max.X, instantly);
        Reveal(motions[1], view.Max.Y - corners.Max(at => at.Y), view.Min.Y - corners.Min(at => at.Y), instantly);
        Show();
    }

    public Extent MeasureWidth() => Measure(Axis.Horizontal);

    public Extent MeasureHeight(float width) => Measure(Axis.Vertical);

    public void Update()
    {
        // A press stops a gliding list, even if it hits a button in the list.
        var pointer = GameLoop.Current.Pointer;
        if (Velocity != Vector2.Zero && pointer.IsDown && !motions[0].IsHeld && Object.Area.Contains(Object.FromWorld(pointer.Position)))
            Velocity = Vector2.Zero;
        foreach (var motion in motions)
        {
            if (!motion.Moves)
                continue;
            motion.Advance(Clock.DeltaTime);
            Show();
        }
        ShowBars();
    }

    void ILayout.Place(Axis axis)
    {
        if (Content is not { } content)
            return;
        var (view, motion) = (Object.Size[(int)axis], motions[(int)axis]);
        var length = Scrolls(axis) ? content.Measure(axis).Preferred : view;
        motion.SetRange(length - view);
        content.Place(axis, -motion.At, length);
    }

    protected override void Created()
    {
        Object.Clips = true;
        MakeRoomForBars();
    }

    protected override void Deactivated()
    {
        foreach (var motion in motions)
        {
            motion.LetGo();
            motion.JumpTo(motion.At);
        }
    }

    protected internal override void DragBegan(PointerEvent pointer)
    {
        (grabbedAt, grabbedPoint) = (new(motions[0].At, motions[1].At), pointer.In(Object));
        foreach (var motion in motions)
            motion.Hold();
    }

    protected internal override void Dragged(PointerEvent pointer)
    {
        var moved = pointer.In(Object) - grabbedPoint;
        if (Horizontal)
            motions[0].Drag(grabbedAt.X - moved.X, Object.Width);
        if (Vertical)
            motions[1].Drag(grabbedAt.Y + moved.Y, Object.Height);
        Show();
    }

    protected internal override void DragEnded(PointerEvent pointer)
    {
        foreach (var motion in motions)
            motion.LetGo();
    }

    protected internal override void Scrolled(Vector2 wheel)
    {
        // Where there is nothing to scroll up or down, a plain wheel scrolls sideways.
        var sideways = wheel.X != 0 ? wheel.X : motions[1].Range > 0 ? 0 : -wheel.Y;
        motions[0].Turn(sideways * Notch);
        motions[1].Turn(-wheel.Y * Notch);
    }

    /// <summary>Scrolls when the user drags a scroll bar.</summary>
    internal void ScrollBy(Axis axis, float distance)
    {
        var motion = motions[(int)axis];
        motion.JumpTo(motion.At + distance);
        Show();
    }

    private static void Reveal(ScrollMotion motion, float before, float after, bool instantly)
    {
        var by = before < 0 ? before : MathF.Max(0, MathF.Min(after, before));
        if (instantly)
            motion.JumpTo(motion.At + by);
        else if (by != 0)
            motion.GlideTo(motion.At + by);
    }

    private bool Scrolls(Axis axis) => axis == Axis.Horizontal ? Horizontal : Vertical;

    private Extent Measure(Axis axis)
    {
        var wanted = Content is { Active: true } content ? content.Measure(axis) : default;
        return Scrolls(axis) ? wanted with { Min = 0 } : wanted;
    }

    /// <summary>Puts the content where it is scrolled to.</summary>
    private void Show()
    {
        if (Content is not { } content)
            return;
        var before = content.Offset;
        content.Place(Axis.Horizontal, -motions[0].At, content.Width);
        content.Place(Axis.Vertical, -motions[1].At, content.Height);
        if (content.Offset != before)
            Changed?.Invoke(Position);
    }

    /// <summary>The bars stay for as long as there is more to see than fits. Without them, a page that goes on below looks complete.</summary>
    private void ShowBars()
    {
        foreach (var axis in (ReadOnlySpan<Axis>)[Axis.Horizontal, Axis.Vertical])
        {
            var motion = motions[(int)axis];
            if (motion.Range > 0 && !bars[(int)axis].Exists())
                bars[(int)axis] = ScrollBar.Make(this, axis);
            bars[(int)axis]?.Follow(motion, motion.Range > 0);
        }
    }

    private void SetAndLayOut(ref bool field, bool value)
    {
        field = value;
        if (Object is null)
            return;
        MakeRoomForBars();
        Object.RequestLayout();
    }

    /// <summary>The bars stand beside the content, where windows and pages have their margin.</summary>
    private void MakeRoomForBars() =>
        Object.ClipsBeyond = new(Vertical ? ScrollBar.Thickness : 0, Horizontal ? ScrollBar.Thickness : 0);
}
