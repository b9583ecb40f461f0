namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>
/// An element that shows and hides its children. Its own change is complete when theirs are. <see cref="Order"/>
/// says in which steps they begin, by default all at once.
/// </summary>
public sealed class UiItemComposite : UiItemBase
{
    private readonly List<UiItemBase> children = [];
    private CancellationTokenSource request = new();
    private int awaited;
    private bool askedAll;

    /// <summary>Raised when a child's animation begins.</summary>
    public event Action? OnEachShowInSequence;

    public UiItemOrder Order { get; set; } = UiItemOrders.AllAtOnce;

    /// <summary>The order in which the children are hidden, by default the same as <see cref="Order"/>.</summary>
    public UiItemOrder? HideOrder { get; set; }

    public bool DeactivateOnHide { get; set; }

    /// <summary>Whether the group's change is complete only when its children's are; otherwise it is as soon as all of them have begun.</summary>
    public bool WaitsForChildren { get; set; } = true;

    /// <summary>Whether all items below the object are the group's children, even those that ignore sequences, in place of the added ones.</summary>
    public bool TakesAllBelow { get; set; }

    public override bool Visible => TakesAllBelow
        ? base.Visible
        : Present.Any(child => child is { Visible: true, IgnoreInSequence: false });

    private IEnumerable<UiItemBase> Present => TakesAllBelow
        ? Object.Children.SelectMany(child => child.FindAll<UiItemBase>())
        : children.Where(child => child.Exists());

    public void Add(UiItemBase item) => children.Add(item);

    public void Remove(UiItemBase item) => children.Remove(item);

    public void Clear() => children.Clear();

    public override void SetVisibility(bool visibility, bool instant)
    {
        // The steps of an earlier change must not go on beside this one.
        request.Cancel();
        request = new CancellationTokenSource();
        Animating = true;
        if (visibility)
            Object.Active = true;
        RaiseStart(visibility);
        Visible = visibility;

        var present = Present.ToArray();
        var asked = present.Where(child => TakesAllBelow || !child.IgnoreInSequence).ToArray();
        (awaited, askedAll) = (asked.Length, false);
        if (WaitsForChildren)
            Hear(present, visibility, request.Token);
        Ask(asked, visibility, instant, request.Token).Forget();
    }

    protected override void Destroyed() => request.Cancel();

    private async Task Ask(UiItemBase[] asked, bool visibility, bool instant, CancellationToken ct)
    {
        // The steps of an inactive group can't be seen, so there is no reason to wait between them.
        instant |= !Object.IsActive;
        var order = instant ? UiItemOrders.AllAtOnce : visibility ? Order : HideOrder ?? Order;
        foreach (var step in order(asked, visibility))
        {
            foreach (var child in step.Items.Where(child => child.Exists()))
            {
                ct.ThrowIfCancellationRequested();
                var atOnce = instant || (step.SparesThoseThere && child.Visible == visibility);
                child.SetVisibility(visibility, atOnce);
                if (!atOnce)
                    OnEachShowInSequence?.Invoke();
            }
            if (step.WaitsForItems)
                await Rest(step.Items, ct);
            if (step.Pause is { } pause)
                await Clock.FrameDelay(pause, ct);
        }
        ct.ThrowIfCancellationRequested();
        askedAll = true;
        // A child that was destroyed or reversed meanwhile doesn't raise its event, so its state is tested instead.
        if (WaitsForChildren && awaited > 0)
            await Rest(asked, ct);
        Complete(visibility);
    }

    private static async Task Rest(IReadOnlyList<UiItemBase> items, CancellationToken ct)
    {
        while (items.Any(item => item.Exists() && item.Animating))
            await Clock.NextFrame(ct);
        ct.ThrowIfCancellationRequested();
    }

    /// <summary>Counts every child that completes a change, even if this group didn't start it.</summary>
    private void Hear(UiItemBase[] present, bool visibility, CancellationToken ct)
    {
        foreach (var child in present)
        {
            if (visibility)
                child.OnShowComplete += Count;
            else
                child.OnHideComplete += Count;
        }
        ct.Register(() =>
        {
            foreach (var child in present)
            {
                child.OnShowComplete -= Count;
                child.OnHideComplete -= Count;
            }
        });

        void Count()
        {
            awaited--;
            if (askedAll && awaited <= 0)
                Complete(visibility);
        }
    }

    private void Complete(bool visibility)
    {
        var completed = request;
        completed.Cancel();
        RaiseComplete(visibility);
        // A handler of that event may have started the next change already.
        if (request != completed)
            return;
        if (visibility)
            SetInteractable(true);
        else if (DeactivateOnHide)
            Object.Active = false;
        Animating = false;
    }
}
