using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views;

/// <summary>Covers the page while a journey waits for the network. It is opened once, then shown and hidden.</summary>
public sealed class LoaderView : Screen
{
    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.2f) };
    private readonly Button cancel = Button("btn.cancel", ButtonStyle.Quiet).Hidden();

    public void Show(Action? onComplete = null) => Change(item.Show(Lifetime), onComplete);

    public void Hide(Action? onComplete = null) => Change(item.Hide(Lifetime), onComplete);

    public Task Show(CancellationToken ct) => item.Show(ct);

    public Task Hide(CancellationToken ct)
    {
        // A second press would mean the page behind.
        cancel.Hidden();
        return item.Hide(ct);
    }

    public void ShowInstant() => item.SetInstantVisibility(true);

    public void HideInstant() => item.SetInstantVisibility(false);

    /// <summary>Offers a button that does the same as the back key, unless the wait ends within a second.</summary>
    public void OfferCancel()
    {
        cancel.Clicked += BackHandler.KeyReleased;
        After(1, () => cancel.Shown());
    }

    protected override SceneObject Build()
    {
        var cover = Layer();
        cover.Add(new Box { Fill = Theme.Veil });
        cover.Add(new PressBlocker());
        cover.Add(item).SetInstantVisibility(false);
        return Layer().With(cover.With(InlineLoader.Make().Centred(), cancel.At(Align.Centre, 0, -64)));
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem());

    protected override void Configure(View view)
    {
        view.DisableViewsUnderneath = false;
        view.ExcludeFromViewHistory = true;
        view.AnalyticsTrackScreen = false;
    }

    private static void Change(Task change, Action? onComplete)
    {
        Completed().Forget();

        async Task Completed()
        {
            await change;
            onComplete?.Invoke();
        }
    }
}
