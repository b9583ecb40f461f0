using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Events;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>
/// A ring of buttons around a seat. It has eight places, 45 degrees apart, and a button stays at its place if others are added. If there are
/// even more buttons, all of them move closer together.
/// Only one ring is open at a time, and it closes by itself.
/// </summary>
public sealed class RadialMenu(Button activationButton, UiItemBase uiToHide) : Component
{
    private const int UsualPlaces = 8;
    private const float Radius = 82;
    private const float AutoHideTime = 5;

    private readonly List<SceneObject?> places = [.. new SceneObject?[UsualPlaces]];
    private readonly UiItem ring = new()
    {
        BlockInteractable = true,
        UiAnimation = new UiJoinedAnimation(
            UiAnimation.Scale(hidden: 0.4f).Lasting(0.22f, Ease.OutBack), UiAnimation.Fade(0.15f)),
    };

    private CancellationTokenSource opened = new();

    public event Action? OnShow;

    /// <summary>Raised when the menu is asked to close, even if it isn't open.</summary>
    public event Action? OnHide;

    public bool IsOpen => ring.Visible;

    /// <summary>The angle of the first place, in degrees counter-clockwise from the right.</summary>
    public float StartAngle
    {
        get;
        set
        {
            field = value;
            Arrange();
        }
    }

    /// <summary>
    /// Adds a button at a place from 0 to 7, or at the first free one. If another button is there already,
    /// the buttons up to the first free place move on by one.
    /// </summary>
    public void AddButton(SceneObject button, int? position = null)
    {
        if (!places.Contains(null))
            places.Add(null);
        var free = places.IndexOf(null);
        var at = position ?? free;
        ArgumentOutOfRangeException.ThrowIfNegative(at, nameof(position));
        ArgumentOutOfRangeException.ThrowIfGreaterThanOrEqual(at, places.Count, nameof(position));

        places.RemoveAt(places[at] is null ? at : free);
        places.Insert(at, button);
        Object.With(button);
        activationButton.Enabled = true;
        Arrange();
    }

    public void ToggleMenu()
    {
        var wasOpen = IsOpen;
        foreach (var menu in GameLoop.Current.Scene.FindAll<RadialMenu>())
        {
            if (menu != this)
                menu.Hide(default).Forget();
        }
        (wasOpen ? Hide(default) : Show(default)).Forget();
    }

    public async Task Show(CancellationToken ct)
    {
        OnShow?.Invoke();
        opened.Cancel();
        opened = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        CloseByItself(opened.Token).Forget();
        await Task.WhenAll(uiToHide.Hide(ct), ring.Show(ct));
    }

    public async Task Hide(CancellationToken ct)
    {
        OnHide?.Invoke();
        opened.Cancel();
        await Task.WhenAll(ring.Hide(ct), uiToHide.Show(ct));
    }

    protected override void Created()
    {
        activationButton.Clicked += ToggleMenu;
        // Without buttons there is no menu to open.
        activationButton.Enabled = false;
        Object.Add(ring).SetInstantVisibility(false);
    }

    /// <summary>Closes the menu after a while, with Escape, or with a press outside this seat.</summary>
    private async Task CloseByItself(CancellationToken ct)
    {
        await AsyncFlow.Together()
            .Add(cancelled => Clock.FrameDelay(AutoHideTime, cancelled))
            .Add(BackHandler.SelectBack)
            .Add(SelectElsewhere)
            .AwaitAny(ct);
        if (!ct.IsCancellationRequested)
            await Hide(default);
    }

    private Task SelectElsewhere(CancellationToken ct)
    {
        var pointer = GameLoop.Current.Pointer;
        return NextEvent.Value<PointerTarget?>(
            handler => pointer.Pressing += handler,
            handler => pointer.Pressing -= handler,
            ct,
            wanted: target => target?.Object.FindAbove<PlayerUI>() != Object.FindAbove<PlayerUI>());
    }

    private void Arrange()
    {
        for (var i = 0; i < places.Count; i++)
        {
            var (sine, cosine) = MathF.SinCos(((i * 360f / places.Count) + StartAngle) * MathF.PI / 180);
            places[i]?.Offset = new(Radius * cosine, Radius * sine);
        }
    }
}
