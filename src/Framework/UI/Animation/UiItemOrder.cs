namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>Some children of a group that are asked in one go, and what follows before the next ones are.</summary>
public sealed record UiItemStep(IReadOnlyList<UiItemBase> Items)
{
    /// <summary>Children that are already where they should be get no animation.</summary>
    public bool SparesThoseThere { get; init; }

    public bool WaitsForItems { get; init; }

    /// <summary>Seconds until the next step; even 0 lasts a frame, none takes no time.</summary>
    public float? Pause { get; init; }
}

/// <summary>
/// The steps in which a group shows or hides its children. They are asked for one by one,
/// so that a later step sees what has happened meanwhile.
/// </summary>
public delegate IEnumerable<UiItemStep> UiItemOrder(IReadOnlyList<UiItemBase> children, bool visible);

public static class UiItemOrders
{
    public static readonly UiItemOrder AllAtOnce = (children, _) => [new(children)];

    /// <summary>All who are not there yet, until the slowest has arrived.</summary>
    public static readonly UiItemOrder Simultaneous = (children, _) =>
        [new(children) { SparesThoseThere = true, WaitsForItems = true }];

    /// <summary>One after the other. Who is already there costs no time.</summary>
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
    /// From the middle outward, or inward. The wave also passes over a place beyond the ends, which costs its interval:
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

    /// <summary>Each after its own delay from the start; when hiding, the last one first, with the same gaps.</summary>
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
