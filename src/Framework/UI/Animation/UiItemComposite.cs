namespace Tavorin.Nimbrel.UI.Animation;

/// <summary>
/// An element that shows and hides its children, and has come or gone when they have.
/// It asks them in the steps of its <see cref="Order"/>: all at once unless told otherwise.
/// </summary>
public sealed class UiItemComposite : UiItemBase
{
    private readonly List<UiItemBase> children = [];
    private CancellationTokenSource request = new();
    private int awaited;
    private bool askedAll;

    /// <summary>A child is being animated.</summary>
    public event Action? OnEachShowInSequence;

    public UiItemOrder Order { get; set; } = UiItemOrders.AllAtOnce;

    /// <summary>The order in which the children go; that in which they came unless set.</summary>
    public UiItemOrder? HideOrder { get; set; }

    public bool DeactivateOnHide { get; set; }

    /// <summary>Whether the group is complete only when its children are; otherwise as soon as all were asked.</summary>
    public bool WaitsForChildren { get; set; } = true;

    /// <summary>Takes every item below the object in place of a list, whatever it says about sequences.</summary>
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
        // What an earlier request started must not go on beside this one.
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
        // Where nobody sees the steps, there is no reason to wait for them.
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
        // A child that was destroyed or turned round on its way has nothing more to tell.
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

    /// <summary>Counts whatever the children complete, also what one does that was not asked.</summary>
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
        // Who heard that may have asked for the next change already.
        if (request != completed)
            return;
        if (visibility)
            SetInteractable(true);
        else if (DeactivateOnHide)
            Object.Active = false;
        Animating = false;
    }
}
