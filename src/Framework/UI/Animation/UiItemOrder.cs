namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>A step in which a group changes some of its children together, with the wait before the next step.</summary>
public sealed record UiItemStep(IReadOnlyList<UiItemBase> Items)
{
    /// <summary>Whether children that are already in the right state are changed without an animation.</summary>
    public bool SparesThoseThere { get; init; }

    public bool WaitsForItems { get; init; }

    /// <summary>Seconds until the next step. Even 0 takes a frame; null takes no time.</summary>
    public float? Pause { get; init; }
}

/// <summary>
/// The steps in which a group shows or hides its children. Each step is made when its turn comes,
/// so it can depend on what has happened meanwhile.
/// </summary>
public delegate IEnumerable<UiItemStep> UiItemOrder(IReadOnlyList<UiItemBase> children, bool visible);

public static class UiItemOrders
{
    public static readonly UiItemOrder AllAtOnce = (children, _) => [new(children)];

    /// <summary>Changes all children that aren't in the right state yet, and waits until the slowest is.</summary>
    public static readonly UiItemOrder Simultaneous = (children, _) =>
        [new(children) { SparesThoseThere = true, WaitsForItems = true }];

    /// <summary>Changes one child after the other. A child that is already in the right state takes no time.</summary>
    public static UiItemOrder Line(float interval = 0.1f, bool backward = false, bool waitForAnimation = false)
    {
        return Steps;

        IEnumerable<UiItemStep> Steps(IReadOnlyList<UiItemBase> children, bool visible)
        {
            foreach (var child in backward ? children.Reverse() : children)
            {
                yield return child.Visible == visible
                    ? new([child]) { SparesThoseThere = true }
                    : new([child]) { WaitsForItems = waitForAnimation, Pause = Pause(interval) };
            }
        }
    }

    /// <summary>
    /// Changes the children from the middle outward, or inward. The wave also passes over a place beyond the ends, which takes one interval:
    /// outward as the last step, inward before the first child.
    /// </summary>
    public static UiItemOrder Ripple(float interval = 0.1f, bool inward = false, bool waitForAnimation = false)
    {
        return (children, _) =>
        {
            if (children.Count == 0)
                return [];
            var middle = (children.Count - 1) / 2f;
            var steps = inward
                ? Enumerable.Range(0, children.Count - (int)middle + 1).Reverse()
                : Enumerable.Range(0, (int)MathF.Floor(children.Count - middle) + 1);
            return steps.Select(distance => new UiItemStep([.. At(children, middle, distance)])
            {
                SparesThoseThere = true,
                WaitsForItems = waitForAnimation,
                Pause = Pause(interval),
            });
        };

        static IEnumerable<UiItemBase> At(IReadOnlyList<UiItemBase> children, float middle, int distance)
        {
            var (lower, upper) = ((int)MathF.Floor(middle - distance), (int)MathF.Ceiling(middle + distance));
            if (lower >= 0)
                yield return children[lower];
            if (upper < children.Count && upper != lower)
                yield return children[upper];
        }
    }

    /// <summary>Changes each child after its own delay from the start. When hiding, it goes backward, with the same gaps.</summary>
    public static UiItemOrder Timed(Func<UiItemBase, float> delay, bool reverseOnHide = true)
    {
        return Steps;

        IEnumerable<UiItemStep> Steps(IReadOnlyList<UiItemBase> children, bool visible)
        {
            var backward = reverseOnHide && !visible;
            var line = (backward ? children.OrderByDescending(delay) : children.OrderBy(delay)).ToArray();
            if (line.Length > 0 && !backward)
                yield return new([]) { Pause = delay(line[0]) };
            for (var i = 0; i < line.Length; i++)
                yield return new([line[i]]) { Pause = i + 1 < line.Length ? MathF.Abs(delay(line[i + 1]) - delay(line[i])) : null };
        }
    }

    private static float? Pause(float interval) => interval > 0 ? interval : null;
}
