using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>
/// One button for several journeys that run within each other. It is shown while any of them waits for it. A press, or the back key, ends only
/// the newest wait.
/// </summary>
internal sealed class SharedButton
{
    private readonly List<Signal> waits = [];
    private readonly UiItemBase item;

    public SharedButton(Button button)
    {
        Button = button;
        item = button.Object.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });
        item.SetInstantVisibility(false);
        button.Clicked += () =>
        {
            if (waits.Count > 0)
                waits[^1].Set();
        };
    }

    public Button Button { get; }

    public async Task Select(CancellationToken ct)
    {
        var press = new Signal();
        waits.Add(press);
        item.SetVisibility(true);
        try
        {
            await AsyncFlow.Branch().AddBranch(press.Wait).AddBranch(BackHandler.SelectBack).Await(ct);
            ct.ThrowIfCancellationRequested();
        }
        finally
        {
            waits.Remove(press);
            item.SetVisibility(waits.Count > 0);
        }
    }
}
