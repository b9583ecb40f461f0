using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>
/// One button for several journeys that run within each other. It is shown while any of them waits for it. A press, or the back key, ends only
/// the newest wait. Its neighbours in the header glide aside for it.
/// </summary>
internal sealed class SharedButton
{
    private const float Seconds = 0.2f;
    private const float Size = 44;

    private readonly List<Signal> waits = [];
    private readonly UiItemBase item;

    /// <param name="button">The button.</param>
    /// <param name="spacing">The gap between the elements of the header, which closes together with the button's own room.</param>
    public SharedButton(Button button, float spacing)
    {
        Object = new SceneObject("room").With(button.Object.Centred());
        var (hidden, visible) = (new Vector2(-spacing, Size), new Vector2(Size));
        item = Object.Add(new UiItem
        {
            UiAnimation = new UiJoinedAnimation(
                UiAnimation.Fade(Seconds), UiAnimation.LayoutSize((hidden, hidden), (visible, visible)).Lasting(Seconds, Ease.OutQuad)),
        });
        item.SetInstantVisibility(false);
        button.Clicked += () =>
        {
            if (waits.Count > 0)
                waits[^1].Set();
        };
    }

    public SceneObject Object { get; }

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
