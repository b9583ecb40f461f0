using System.Diagnostics.CodeAnalysis;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Input;

/// <summary>Something that takes the keys while it has the focus.</summary>
public interface IKeyTarget : IScenePart
{
    /// <summary>Whether the element takes all keys as text, so that none of them is a command.</summary>
    bool TakesText { get; }

    /// <summary>Whether Tab stops here now.</summary>
    bool CanTakeFocus => ((Component)this).IsActive;

    /// <summary>The part that is scrolled into view when the element gets the focus.</summary>
    IScenePart FocusedPart => this;

    /// <summary>Whether both elements lie in one place into which Enter can move more, such as a pile of cards.</summary>
    bool LiesWith(IKeyTarget other) => false;

    void FocusChanged(bool focused);

    /// <summary>Answers whether the element used the key.</summary>
    bool KeyPressed(Key key, Modifiers modifiers);

    void TextEntered(string text);

    /// <summary>The text that an input method is composing; empty once it has entered the text or given up.</summary>
    void TextComposed(string text)
    {
    }
}

/// <summary>
/// The state of the keys, and the element that has the focus, which gets them. While neither a ring nor a caret shows where the focus is,
/// Enter presses the main button. An element behind a cover, such as a question, gets no keys.
/// </summary>
public sealed class Keyboard(Scene scene)
{
    private readonly FocusOrder order = new(scene);
    private readonly HashSet<Key> held = [];
    private readonly HashSet<Key> pressed = [];
    private readonly HashSet<Key> released = [];

    public IKeyTarget? Focus { get; private set; }

    /// <summary>Raised for keys that the focused element had no use for.</summary>
    public event Action<Key, Modifiers>? Unused;

    private bool Typing => Focus is { TakesText: true } && Reaches(Focus);

    private bool ShowsFocus => Reaches(Focus) && Focus.Object.IsActive && (FocusCameByKey || Focus.TakesText);

    public bool IsHeld(Key key) => held.Contains(key) && !Typing;

    public bool WasPressed(Key key) => pressed.Contains(key) && !Typing;

    public bool WasReleased(Key key) => released.Contains(key) && !Typing;

    /// <summary>Whether an element gets the keys while it has the focus.</summary>
    public bool Reaches([NotNullWhen(true)] IKeyTarget? target) => target.Exists() && !order.IsCovered(target);

    /// <summary>Whether the focus moved here by a key rather than by a press; a ring shows it then.</summary>
    public bool FocusCameByKey { get; private set; }

    public void SetFocus(IKeyTarget? target, bool byKey = false)
    {
        if (Focus == target && FocusCameByKey == byKey)
            return;
        var before = Focus;
        Focus = target;
        FocusCameByKey = byKey;
        if (before != target && before.Exists())
            before.FocusChanged(false);
        // The element that lost the focus may have given it to another one.
        if (Focus == target)
            target?.FocusChanged(true);
    }

    public void Press(Key key, Modifiers modifiers = Modifiers.None)
    {
        if (held.Add(key))
            pressed.Add(key);
        var taker = key == Key.Enter && !ShowsFocus ? order.Main : Focus;
        if (Reaches(taker) && taker.KeyPressed(key, modifiers))
            return;
        if (key == Key.Tab)
            order.Move(this, backward: modifiers.HasFlag(Modifiers.Shift));
        Unused?.Invoke(key, modifiers);
    }

    public void Release(Key key)
    {
        if (held.Remove(key))
            released.Add(key);
    }

    public void EnterText(string text)
    {
        if (Reaches(Focus))
            Focus.TextEntered(text);
    }

    public void ComposeText(string text)
    {
        if (Reaches(Focus))
            Focus.TextComposed(text);
    }

    /// <summary>Ends the frame that <see cref="WasPressed"/> and <see cref="WasReleased"/> tell about.</summary>
    internal void EndFrame()
    {
        pressed.Clear();
        released.Clear();
    }
}
