using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Util;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>A bubble that explains one element of the screen. It points at the element, and follows it.</summary>
public sealed partial class TutorialArrow : Component, IDataView<TutorialArrow.Data>, ILateUpdated, ISizeChanged
{
    private const float Width = 360;
    private const float PointerSize = 26;

    /// <summary>How much larger the bubble is with its pointer. The pointer ends before the light around the element.</summary>
    private const float ArrowBorder = 52;

    private readonly Label title = Label(TextStyle.Subtitle).GrowWidth();
    private readonly Label chapterCount = Plain(TextStyle.Note);
    private readonly Label body = Label(TextStyle.Body).GrowWidth();
    private readonly SceneObject pointer = new SceneObject("pointer") { Size = new(PointerSize), Order = -1 }.Floating();
    private readonly UiItem item = new();
    private IScenePart? target;
    private (Area Target, Area Canvas, Vector2 Dialog) placed;

    public Button NextButton { get; } = Button("view.tutorial.next", ButtonStyle.Primary);

    public Button SkipButton { get; } = Button("view.tutorial.skip", ButtonStyle.Quiet);

    public static TutorialArrow Make() =>
        Panel(Theme.Surface, spacing: 8, shadow: Shadow.High).Width(Width).Add(new TutorialArrow());

    public void SetData(Data data)
    {
        title.Text = data.Title;
        chapterCount.SetPlain(data.Chapter.ToString());
        chapterCount.ShownIf(data.EnableChapterCount);
        body.Text = data.Body;
    }

    public Task Show(IScenePart target, CancellationToken ct)
    {
        this.target = target;
        this.LayoutNow();
        Place();
        return item.Show(ct);
    }

    public Task Hide(CancellationToken ct)
    {
        target = null;
        return item.Hide(ct);
    }

    /// <summary>Follows the element if it moves, or if the size of the window changes.</summary>
    public void LateUpdate() => Place();

    /// <summary>Finds a new place when another text has changed the bubble's size.</summary>
    public void SizeChanged() => Place();

    protected override void Created()
    {
        item.UiAnimation = UiAnimation.PopUp(Object);
        Object.Add(item);
        item.SetInstantVisibility(false);
        pointer.Add(new Box { Fill = Theme.Surface, Radius = 5 });
        Object.With(
            pointer,
            Row().GrowWidth().With(title, chapterCount),
            body,
            Row(padding: new Insets(0, 10, 0, 0), align: Align.Right).GrowWidth().With(SkipButton, NextButton));
    }

    private void Place()
    {
        if (!target.Exists())
            return;
        var now = (Target: target.Object.GetRectIn(Object.Parent!), Canvas: Object.Parent!.Area, Dialog: Object.Size);
        if (now == placed)
            return;
        placed = now;
        var place = CalculateDialogPositioning(now.Target, now.Canvas, now.Dialog + new Vector2(ArrowBorder), now.Dialog);
        var corner = place.Position - (now.Dialog / 2);
        var (anchor, rotation) = CalculatePointerPositioning(now.Target, new Area(corner, now.Dialog), place);
        // The bubble grows out of its pointer.
        Object.Pivot = anchor;
        Object.Position = corner + (anchor * now.Dialog);
        pointer.At(anchor);
        pointer.Pivot = Align.Centre;
        // The pointer is a square that stands on a corner.
        pointer.Rotation = rotation + 45;
    }

    /// <param name="Title">The bubble's title.</param>
    /// <param name="Body">The bubble's text.</param>
    /// <param name="Chapter">How far the tour has come.</param>
    /// <param name="EnableChapterCount">Whether the chapter's number is shown.</param>
    public sealed record Data(string Title, string Body, ChapterData Chapter, bool EnableChapterCount = false);
}
