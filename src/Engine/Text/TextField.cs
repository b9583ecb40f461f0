using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>A line of text that the user writes.</summary>
public sealed class TextField : Control, IKeyTarget, IMeasured
{
    private const float Height = 44;
    private const double BlinkSeconds = 0.5;

    private readonly TextEditing editing = new();
    private readonly TextFieldPicture picture;
    private ScheduledCall? blinking;
    private double pressedAt = double.NegativeInfinity;

    public TextField() => picture = new TextFieldPicture(this, editing);

    /// <summary>Raised when the user or the app changes the text.</summary>
    public event Action<string>? Changed;

    /// <summary>Raised by Enter, and when the focus goes elsewhere.</summary>
    public event Action<string>? EditEnded;

    /// <summary>Raised by Enter alone, with which the user wants to go on.</summary>
    public event Action? Submitted;

    /// <summary>Raised by a tap that selects nothing.</summary>
    public event Action? Clicked;

    public string Text
    {
        get => editing.Text;
        set => Edit(() => editing.Reset(value));
    }

    /// <summary>Shown while the field is empty.</summary>
    public string Placeholder { get; set => picture.Show(ref field, value); } = "";

    /// <summary>Shows dots in place of what was typed.</summary>
    public bool Masked
    {
        get => editing.HidesWords;
        set
        {
            editing.HidesWords = value;
            picture.ShowChange();
        }
    }

    /// <summary>The text can be selected and copied, but not changed.</summary>
    public bool ReadOnly { get; set => picture.Show(ref field, value); }

    public int MaxLength { set => editing.MaxLength = value; }

    public FieldLook Look { get; set => picture.Show(ref field, value); } = FieldLook.Default;

    /// <summary>The space that is left free at the right end of the field, for a button.</summary>
    public float RoomAtEnd { get; set => picture.Show(ref field, value); }

    public bool HasFocus
    {
        get => GameLoop.Current.Keys.Focus == this;
        set
        {
            if (value != HasFocus)
                GameLoop.Current.Keys.SetFocus(value ? this : null);
        }
    }

    public override bool TakesText => true;

    public override bool TakesDrags => true;

    /// <summary>The text that an input method is composing.</summary>
    internal string Composed { get; private set; } = "";

    internal bool ShowsCaret { get; private set; }

    internal bool IsHovered => State is ControlState.Highlighted or ControlState.Pressed;

    public void SelectAll()
    {
        editing.SelectAll();
        picture.ShowChange();
    }

    public Extent MeasureWidth() => new(Height * 2, 280);

    public Extent MeasureHeight(float width) => new(Height, Height);

    public override void FocusChanged(bool focused)
    {
        blinking?.Dispose();
        (blinking, ShowsCaret, Composed) = (null, false, "");
        if (focused)
        {
            if (GameLoop.Current.Keys.FocusCameByKey)
                editing.SelectAll();
            RestartBlinking();
        }
        picture.ShowChange();
        if (!focused)
            EditEnded?.Invoke(Text);
    }

    public override bool KeyPressed(Key key, Modifiers modifiers)
    {
        var (control, shift) = (modifiers.HasFlag(Modifiers.Control), modifiers.HasFlag(Modifiers.Shift));
        switch (key)
        {
            case Key.Left or Key.Right:
                editing.Move(forward: key == Key.Right, word: control, select: shift);
                break;
            case Key.Home or Key.Up:
                editing.MoveTo(0, select: shift);
                break;
            case Key.End or Key.Down:
                editing.MoveTo(Text.Length, select: shift);
                break;
            case Key.Backspace or Key.Delete:
                Write(() => editing.Delete(forward: key == Key.Delete, word: control));
                break;
            case Key.A when control:
                editing.SelectAll();
                break;
            case Key.C when control:
                Copy();
                break;
            case Key.X when control && Copy():
                Write(() => editing.Insert(""));
                break;
            case Key.V when control:
                Write(() => editing.Insert(GameLoop.Current.Machine.Clipboard));
                break;
            case Key.Enter:
                HasFocus = false;
                Submitted?.Invoke();
                return true;
            case Key.Escape:
                // The key also closes the screen, so the field ends its edit.
                HasFocus = false;
                return false;
            default:
                return key is not (Key.Tab or >= Key.F1);
        }
        RestartBlinking();
        return true;
    }

    public override void TextEntered(string text)
    {
        Composed = "";
        Write(() => editing.Insert(text));
        RestartBlinking();
    }

    public void TextComposed(string text)
    {
        Composed = ReadOnly || Masked ? "" : text;
        picture.ShowChange();
    }

    protected internal override void Pressed(PointerEvent pointer)
    {
        base.Pressed(pointer);
        var place = picture.PlaceAt(pointer);
        if (Clock.Time - pressedAt < PointerInput.DoublePressSeconds)
            editing.SelectWord(place);
        else
            editing.MoveTo(place, select: false);
        pressedAt = Clock.Time;
        RestartBlinking();
    }

    protected internal override void DragBegan(PointerEvent pointer) => Dragged(pointer);

    protected internal override void Dragged(PointerEvent pointer)
    {
        editing.MoveTo(picture.PlaceAt(pointer), select: true);
        RestartBlinking();
    }

    protected override void Created()
    {
        Picture = Object.Add(picture);
        base.Created();
    }

    protected override void Deactivated()
    {
        base.Deactivated();
        HasFocus = false;
    }

    protected override void Press()
    {
        if (!editing.HasSelection)
            Clicked?.Invoke();
    }

    /// <summary>
    /// Changes the text for the user, if the field allows it. A field that has the focus takes text already while its screen comes in.
    /// </summary>
    private void Write(Action change)
    {
        if (!ReadOnly && Interactable)
            Edit(change);
    }

    private void Edit(Action change)
    {
        var before = Text;
        change();
        picture.ShowChange();
        if (Text != before)
            Changed?.Invoke(Text);
    }

    /// <summary>Copies the selection, and answers whether there was one. A masked text is never copied.</summary>
    private bool Copy()
    {
        if (!editing.HasSelection || Masked)
            return false;
        GameLoop.Current.Machine.Clipboard = editing.Selection;
        return true;
    }

    /// <summary>The caret doesn't blink while the user writes.</summary>
    private void RestartBlinking()
    {
        blinking?.Dispose();
        ShowsCaret = HasFocus && !ReadOnly;
        picture.ShowChange();
        if (!ShowsCaret)
            return;
        blinking = Every(BlinkSeconds, () =>
        {
            ShowsCaret = !ShowsCaret;
            picture.ShowChange();
        });
    }
}
