using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Events;

namespace Tavorin.Nimbrel.UI.RichText;

/// <summary>Makes the links of the label beside it answer, whoever wrote them: to a tap, or to Tab and Enter.</summary>
public sealed class ClickableRichText : PointerTarget, IKeyTarget, IUpdated
{
    private SceneObject? mark;
    private int focused;

    /// <summary>Raised with the id of a pressed link.</summary>
    public event Action<string>? OnClicked;

    public bool TakesText => false;

    public bool CanTakeFocus => IsActive && Links.Length > 0;

    /// <summary>A text may be longer than the window; the link is what matters.</summary>
    public IScenePart FocusedPart => mark ?? Object;

    private (string Id, Area Place)[] Links => Object.Get<Label>()?.Links.ToArray() ?? [];

    /// <summary>The id of the next link that is pressed.</summary>
    public Task<string> PressLink(CancellationToken ct) => PressLink(null, ct);

    public Task WaitForLinkIdPressed(string id, CancellationToken ct) => PressLink(pressed => pressed == id, ct);

    /// <summary>Beside its links a text is no more than a text: what lies behind takes the press.</summary>
    public override bool Covers(Vector2 point) => LinkAt(Object.ToWorld(point)) is not null;

    public void FocusChanged(bool focused)
    {
        this.focused = 0;
        mark?.Destroy();
        mark = null;
        if (focused && GameLoop.Current.Keys.FocusCameByKey)
            ShowFocus();
    }

    /// <summary>The text may have changed since, or stand on other lines: the mark stays with its link.</summary>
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
        // Beyond the ends the focus goes elsewhere, if there is anything else.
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
            // The ring of other controls would cut into the text around: even a full stop has to stay readable.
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

    /// <summary>A text that goes takes the wait along.</summary>
    private Task<string> PressLink(Func<string, bool>? wanted, CancellationToken ct) =>
        NextEvent.Value<string>(this, handler => OnClicked += handler, handler => OnClicked -= handler, ct, wanted);
}
