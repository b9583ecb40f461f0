using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Nimbrel.UI.Layouts;

/// <summary>
/// An endless row of items on a wide arc: the one at the current position stands upright at the top, its neighbours lean away.
/// Only the items around that position exist. Angles are in radians from the top, to the right.
/// </summary>
/// <param name="getItem">Makes or reuses the item for an index that comes into sight. Null leaves the index out.</param>
/// <param name="returnItem">Takes back an item that has gone out of sight.</param>
/// <param name="updateItem">Shows in an item what has changed since it was made.</param>
public sealed class CircularLayout<T>(Func<int, T?> getItem, Action<T> returnItem, Action<T>? updateItem = null) : Component
    where T : class, ICircularLayoutChild
{
    private const float MoveSeconds = 0.5f;

    private readonly List<T> children = [];
    private int? windowCentre;

    /// <summary>Raised when an item has come into sight, or has gone out of it.</summary>
    public event Action<T>? OnFocus, OnLostFocus;

    public float Radius { get; set; } = 3000;

    /// <summary>Half of so many items, rounded down, are kept on each side of the current one.</summary>
    public int Amount { get; set; } = 2;

    /// <summary>The gap between neighbours.</summary>
    public float Spacing { get; set; } = 1;

    /// <summary>The angle beyond which no item stands.</summary>
    public float EdgeAngle { get; set; } = 0.79f;

    /// <summary>How items spread between the edges, both as parts from 0 to 1.</summary>
    public Func<float, float> Curve { get; set; } = static part => part;

    public bool RotateChildren { get; set; } = true;

    /// <summary>The position of the row: at k, item k stands in the middle.</summary>
    public float Progress { get; set; }

    public int CurrentIndex => (int)Math.Round((double)Progress, MidpointRounding.ToEven);

    public IReadOnlyList<T> Children => children;

    public void SetProgress(float progress)
    {
        Progress = progress;
        DoLayout();
    }

    public void DoLayout()
    {
        UpdateChildren();
        foreach (var child in children)
            SetPositionOnArc(child.UiRect, GetAngle(child));
    }

    public void UpdateData() => children.ForEach(child => updateItem?.Invoke(child));

    /// <summary>The item with an index; null if that is out of sight.</summary>
    public T? GetChildWithIndex(int index) => children.Find(child => child.Index == index);

    /// <summary>The index of the nearest item in sight that shows this; null if there is none.</summary>
    public int? GetProgressOfItemWithIdClosestToCurrent(string id) =>
        children.Where(child => child.Id == id).MinBy(child => MathF.Abs(child.Index - Progress))?.Index;

    /// <summary>Moves all items in from below the screen.</summary>
    public Task MoveIn(CancellationToken ct)
    {
        DoLayout();
        return All(child => child.UiRect.MoveFromBottom(MoveSeconds), ct);
    }

    public Task MoveOut(CancellationToken ct)
    {
        DoLayout();
        return All(child => child.UiRect.MoveToBottom(MoveSeconds), ct);
    }

    /// <summary>Brings one item to the middle and all others to the edges. The layout is centred on it from now on.</summary>
    public Task HighlightCard(T card, CancellationToken ct)
    {
        Progress = card.Index;
        return All(child => MoveTo(child, child == card ? 0 : EdgeBeside(card, child), MoveSeconds), ct);
    }

    public Task HideCard(T card, CancellationToken ct) => MoveTo(card, EdgeAngle, MoveSeconds).AwaitCompletion(ct);

    /// <summary>Brings all items from the edges back to their places.</summary>
    public Task ReturnToNormal(CancellationToken ct)
    {
        DoLayout();
        var middle = children.MinBy(child => MathF.Abs(child.Index - Progress));
        foreach (var child in children.Where(child => child != middle))
            SetPositionOnArc(child.UiRect, EdgeBeside(middle!, child));
        return All(child => MoveTo(child, GetAngle(child), MoveSeconds), ct);
    }

    public Tween MoveTo(T card, float angle, float duration) =>
        Tween.To(card.UiRect, GetArcAngle, SetPositionOnArc, angle, duration);

    private float EdgeBeside(T middle, T child) => child.Index > middle.Index ? EdgeAngle : -EdgeAngle;

    /// <summary>Moves every item, and stops its earlier tweens.</summary>
    private Task All(Func<T, Tween> move, CancellationToken ct)
    {
        foreach (var child in children)
            child.UiRect.StopTweens();
        return Task.WhenAll(children.Select(child => move(child).AwaitCompletion(ct)).ToArray());
    }

    private void UpdateChildren()
    {
        if (windowCentre == CurrentIndex)
            return;
        windowCentre = CurrentIndex;
        var (first, last) = (CurrentIndex - (Amount / 2), CurrentIndex + (Amount / 2));
        foreach (var child in children.Where(child => child.Index < first || child.Index > last).ToArray())
        {
            returnItem(child);
            OnLostFocus?.Invoke(child);
            children.Remove(child);
        }
        for (var index = first; index <= last; index++)
        {
            if (GetChildWithIndex(index) is not null || getItem(index) is not { } child)
                continue;
            child.Index = index;
            children.Add(child);
            OnFocus?.Invoke(child);
        }
        this.LayoutNow();
    }

    /// <summary>The angle of an item. Neighbours stand as far apart as they are wide, and all move by the width of the middle one.</summary>
    private float GetAngle(T child)
    {
        var centre = CurrentIndex;
        var angle = GetAngularWidth(centre) * (centre - Progress);
        var direction = Math.Sign(child.Index - centre);
        for (var index = centre; index != child.Index; index += direction)
            angle += direction * (GetAngularWidth(index) + GetAngularWidth(index + direction)) / 2;
        return RemapAngle(angle);
    }

    /// <summary>An index without an item takes no room.</summary>
    private float GetAngularWidth(int index) =>
        GetChildWithIndex(index) is { } child ? MathF.Asin(MathF.Min(1, (Spacing + child.UiRect.Width) / Radius)) : 0;

    private float RemapAngle(float angle)
    {
        var part = Math.Clamp((angle + EdgeAngle) / (2 * EdgeAngle), 0, 1);
        return (2 * EdgeAngle * Curve(part)) - EdgeAngle;
    }

    private void SetPositionOnArc(SceneObject child, float angle)
    {
        var (sin, cos) = MathF.SinCos(angle);
        child.Offset = new Vector2(Radius * sin, (Radius * cos) - Radius);
        if (RotateChildren)
            child.WorldRotation = -angle * 180 / MathF.PI;
    }

    private float GetArcAngle(SceneObject child) => MathF.Asin(Math.Clamp(child.Offset.X / Radius, -1, 1));
}

public static class CircularLayoutHelpers
{
    /// <summary>The item at the current position is the largest; one step away all have their regular size.</summary>
    public static void SetScale(float progress, int index, SceneObject uiRect, float centerChildScale, float regularChildScale) =>
        uiRect.Scale = new Vector2(float.Lerp(centerChildScale, regularChildScale, MathF.Min(MathF.Abs(progress - index), 1)));
}
