/*
 * Keeps two pictures in step with one toggle, so that one is enabled exactly while the other
 * isn't. Make puts the pictures and the toggle on an object before it adds the component, whose
 * Created then takes up that toggle and subscribes Show to it. Each later Shown event sets the
 * pictures again, until Destroyed ends the subscription.
 */
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>A toggle with one picture for on and another one for off.</summary>
public sealed class ExtendedToggle(Graphic enabledGraphic, Graphic disabledGraphic) : Component
{
    /// <summary>
    /// Null until Created has run.
    /// </summary>
    public Toggle Toggle { get; private set; } = null!;

    public Graphic EnabledGraphic => enabledGraphic;

    public Graphic DisabledGraphic => disabledGraphic;

    /// <summary>A round button with one icon for on and another for off.</summary>
    public static ExtendedToggle Make(IconShape on, IconShape off, Color? colorOn = null)
    {
        var ground = new SceneObject(on.Name) { Size = new(ButtonHeight) };
        ground.Add(new Box { Fill = Color.White, Radius = ButtonHeight / 2 });
        var (enabled, disabled) = (Icon(on, colorOn ?? Theme.Accent).Centred(), Icon(off, Theme.TextQuiet).Centred());
        // Selected gets the normal colour, so the ground looks the same on and off, and only the
        // icon tells the state.
        ground.With(enabled, disabled).Add(new Toggle { Colors = StateColors.Ghost with { Selected = StateColors.Ghost.Normal } });
        return ground.Add(new ExtendedToggle(enabled, disabled));
    }

    /// <summary>Sets the state without raising an event.</summary>
    public void SetIsOnWithoutNotify(bool on) => Toggle.SetWithoutNotify(on);

    public void SwitchToggle() => Toggle.IsOn = !Toggle.IsOn;

    public void SetBackgroundColors(Color normal, Color disabled) => Toggle.Colors = Toggle.Colors with
    {
        Normal = normal,
        Highlighted = normal,
        Pressed = normal,
        Selected = normal,
        Disabled = disabled,
    };

    protected override void Created()
    {
        Toggle = Object.GetOrAdd<Toggle>();
        Toggle.Shown += Show;
        // Sets the pictures for the state that the toggle already has, without waiting for an
        // event.
        Show(Toggle.IsOn);
    }

    protected override void Destroyed() => Toggle.Shown -= Show;

    private void Show(bool on) => (enabledGraphic.Enabled, disabledGraphic.Enabled) = (on, !on);
}
