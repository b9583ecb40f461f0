using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>
/// An element that the user can press, with the mouse, a finger or the keys. It shows its state by tinting its picture,
/// and the focus by a ring.
/// </summary>
public abstract class Control : PointerTarget, IKeyTarget
{
    private Graphic? picture;
    private Tween? tint;
    private bool hovered;
    private bool focused;
    private ControlState shown = (ControlState)(-1);

    /// <summary>The control's own switch; a group is switched off by <see cref="SceneObject.Interactive"/>.</summary>
    public bool Interactable
    {
        get;
        set
        {
            field = value;
            ShowState();
        }
    } = true;

    /// <summary>Whether the control would take a press now.</summary>
    public bool CanBePressed => Interactable && IsActive && Object.IsReachable;

    public StateColors Colors
    {
        get;
        set
        {
            field = value;
            shown = (ControlState)(-1);
            ShowState();
        }
    } = StateColors.Default;

    /// <summary>The graphic that is tinted, by default the first one of the control's own object.</summary>
    public Graphic? Picture
    {
        get => picture ??= Object.Get<Graphic>();
        set
        {
            picture = value;
            shown = (ControlState)(-1);
            ShowState();
        }
    }

    /// <summary>Shows the control in a state that it isn't in: the gallery shows hovered and pressed buttons.</summary>
    public ControlState? ShowAs
    {
        get;
        set
        {
            field = value;
            ShowState();
        }
    }

    public virtual bool TakesText => false;

    /// <summary>Whether Tab stops here. It leaves out controls that only the pointer needs, such as the page beside a panel, or a toast.</summary>
    public bool TakesFocus { get; set; } = true;

    public virtual bool CanTakeFocus => TakesFocus && CanBePressed;

    public override Cursor Cursor => !CanBePressed ? Cursor.Arrow : TakesText ? Cursor.Text : Cursor.Hand;

    protected bool IsPressed { get; private set; }

    protected virtual bool IsSelected => false;

    protected virtual ControlState State =>
        ShowAs ?? (!Interactable ? ControlState.Disabled
            : IsPressed && hovered ? ControlState.Pressed
            : hovered ? ControlState.Highlighted
            : IsSelected ? ControlState.Selected
            : ControlState.Normal);

    public virtual bool KeyPressed(Key key, Modifiers modifiers)
    {
        if (key is not (Key.Enter or Key.Space) || !CanBePressed)
            return false;
        Press();
        return true;
    }

    public virtual void TextEntered(string text)
    {
    }

    /// <summary>The ring shows only when the focus came by key: with a mouse, the pointer shows the place.</summary>
    public virtual void FocusChanged(bool focused)
    {
        this.focused = focused && GameLoop.Current.Keys.FocusCameByKey;
        Object.GetOrAdd<FocusRing>().Enabled = this.focused;
    }

    /// <summary>Runs the control's action, after a tap or after Enter.</summary>
    protected abstract void Press();

    protected override void Created() => ShowState();

    protected override void Activated() => ShowState(instantly: true);

    protected override void Deactivated() => (hovered, IsPressed) = (false, false);

    protected internal override void PointerEntered() => SetPointer(hovered: true, IsPressed);

    protected internal override void PointerLeft() => SetPointer(hovered: false, IsPressed);

    protected internal override void Pressed(PointerEvent pointer) => SetPointer(hovered, pressed: true);

    protected internal override void Released(PointerEvent pointer) => SetPointer(hovered, pressed: false);

    protected internal override void Tapped(PointerEvent pointer)
    {
        if (CanBePressed)
            Press();
    }

    protected void ShowState(bool instantly = false)
    {
        if (Object is null || Picture is not { } graphic)
            return;
        var state = State;
        if (state == shown && !instantly)
            return;
        instantly |= (int)shown == -1 || !IsActive;
        shown = state;
        foreach (var content in Object.Children)
            content.Opacity = state == ControlState.Disabled ? Colors.DisabledContent : 1;
        Tint(graphic, Colors.Of(state), instantly ? 0 : Colors.FadeSeconds);
    }

    private void Tint(Graphic graphic, Color to, float seconds)
    {
        tint?.Stop();
        if (seconds > 0)
            tint = graphic.TintTo(to, seconds);
        else
            graphic.Color = to;
    }

    private void SetPointer(bool hovered, bool pressed)
    {
        (this.hovered, IsPressed) = (hovered, pressed);
        ShowState();
    }
}
