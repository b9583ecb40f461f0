using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.RichText;

/// <summary>Makes the links in the label on the same object work, with a tap or with Tab and Enter.</summary>
public sealed class ClickableRichText : PointerTarget, IKeyTarget, IUpdated
{
    private SceneObject? mark;
    private int focused;

    /// <summary>Raised with the id of a pressed link.</summary>
    public event Action<string>? OnClicked;

    public override Cursor Cursor => Cursor.Hand;

    public bool TakesText => false;

    public bool CanTakeFocus => IsActive && Links.Length > 0;

    /// <summary>A text may be longer than the window, so only the focused link is scrolled into view.</summary>
    public IScenePart FocusedPart => mark ?? Object;

    private (string Id, Area Place)[] Links => Object.Get<Label>()?.Links.ToArray() ?? [];

    /// <summary>Waits for the next press of a link, and answers its id.</summary>
    public Task<string> PressLink(CancellationToken ct) => PressLink(null, ct);

    public Task WaitForLinkIdPressed(string id, CancellationToken ct) => PressLink(pressed => pressed == id, ct);

    /// <summary>Only the links take presses. Elsewhere a press goes through the text to what lies behind.</summary>
    public override bool Covers(Vector2 point) => LinkAt(Object.ToWorld(point)) is not null;

    public void FocusChanged(bool focused)
    {
        this.focused = 0;
        mark?.Destroy();
        mark = null;
        if (focused && GameLoop.Current.Keys.FocusCameByKey)
            ShowFocus();
    }

    /// <summary>Keeps the mark at its link, which moves when the text changes or is broken anew.</summary>
    public void Update()
    {
        if (mark is not null)
            PlaceMark(mark);
    }

    /// <summary>Tab goes from link to link before it leaves the text.</summary>
    public bool KeyPressed(Key key, Modifiers modifiers)
    {
        var links = Links;
        if (key is Key.Enter && focused < links.Length)
        {
            OnClicked?.Invoke(links[focused].Id);
            return true;
        }
        if (key is not Key.Tab || links.Length == 0)
            return false;
        var next = focused + (modifiers.HasFlag(Modifiers.Shift) ? -1 : 1);
        focused = (next + links.Length) % links.Length;
        ShowFocus();
        // After the last link, and before the first one, the focus moves on to another element.
        return focused == next;
    }

    public void TextEntered(string text)
    {
    }

    protected override void Tapped(PointerEvent pointer)
    {
        if (LinkAt(pointer.Position) is { } id)
            OnClicked?.Invoke(id);
    }

    protected override void Destroyed() => mark?.Destroy();

    private string? LinkAt(Vector2 place) => Object.Get<Label>()?.LinkAt(place);

    private void ShowFocus()
    {
        if (mark is null)
        {
            // The mark is thinner than the ring of other controls, which would cover the letters around the link.
            mark = new SceneObject("focus", Object);
            mark.Add(new Box { Fill = Color.Clear, BorderColor = Theme.Accent, BorderWidth = 1.25f, Radius = 4 });
        }
        PlaceMark(mark);
        Object.FindAbove<ScrollArea>()?.ScrollTo(mark);
    }

    private void PlaceMark(SceneObject mark)
    {
        var links = Links;
        mark.Active = focused < links.Length;
        if (mark.Active)
            (mark.Size, mark.Position) = (links[focused].Place.Size + new Vector2(2.5f, 2), links[focused].Place.Centre);
    }

    /// <summary>Waits for a wanted link. The wait is cancelled when the text is destroyed.</summary>
    private Task<string> PressLink(Func<string, bool>? wanted, CancellationToken ct) =>
        NextEvent.Value<string>(this, handler => OnClicked += handler, handler => OnClicked -= handler, ct, wanted);
}
