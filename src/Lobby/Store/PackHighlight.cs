using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.UI.Layouts;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The avatars of a pack in a ring, one of them in the middle. A single avatar stands alone.</summary>
/// <param name="things">The avatars in the order of the pack.</param>
/// <param name="owned">The ids of all items that the user owns.</param>
/// <param name="light">Casts the shadows of the avatars.</param>
internal sealed class PackHighlight(
    IReadOnlyList<(InventoryItemData Thing, Artwork Face)> things, IReadOnlySet<long> owned, UILight? light) : Highlight
{
    private const float FaceSize = 200;
    private const float RegularChildScale = 1;
    private const float CenterChildScale = 1.5f;
    private const float DragSpeed = 9;

    private readonly DragZone drag = new() { Interactable = false };
    private CircularLayout<FaceInRing> ring = null!;
    private Vector2 cardPlace;

    /// <summary>Raised when another avatar has come to the middle.</summary>
    public event Action? OnSelected;

    public override long SelectedItemId => Selected?.Id ?? 0;

    public override string? SelectedName => Selected?.Name;

    private InventoryItemData? Selected => things.Count == 0 ? null : ThingAt(ring.CurrentIndex).Thing;

    /// <summary>The card drops off the screen, and later rises again to its place among the others.</summary>
    public override Task TakeAway(StoreCard card, CancellationToken ct)
    {
        cardPlace = card.Object.Offset;
        return card.MoveToBottom(HighlightAnimations.Seconds).AwaitCompletion(ct);
    }

    public override Task BringBack(StoreCard card, CancellationToken ct)
    {
        card.Object.Offset = cardPlace;
        return card.MoveFromBottom(HighlightAnimations.Seconds).AwaitCompletion(ct);
    }

    /// <summary>The avatars come from below the screen. The user can turn the ring once they have arrived.</summary>
    public override async Task Show(SceneObject from, CancellationToken ct)
    {
        await ring.MoveIn(ct);
        drag.Interactable = things.Count > 1 && !ct.IsCancellationRequested;
    }

    public override Task Hide(SceneObject to, CancellationToken ct)
    {
        ring.StopTweens();
        drag.Interactable = false;
        return ring.MoveOut(ct);
    }

    public override Task AnimatePurchase(CancellationToken ct) =>
        Task.WhenAll(ring.Children.Select(face => face.UiRect.Punch(face.UiRect.Scale.X).AwaitCompletion(ct)));

    protected override void Created()
    {
        Object.Size = new Vector2(1000, FaceSize * CenterChildScale);
        Object.Add(drag);
        ring = Object.Add(new CircularLayout<FaceInRing>(Make, face => face.UiRect.Destroy())
        {
            Amount = things.Count > 1 ? 2 : 1,
            Spacing = 80,
            RotateChildren = false,
        });
        drag.OnSideSwipe += part => SetProgress(ring.Progress - (DragSpeed * part));
        SetProgress(0);
    }

    private (InventoryItemData Thing, Artwork Face) ThingAt(int index) => things[((index % things.Count) + things.Count) % things.Count];

    private FaceInRing? Make(int index)
    {
        if (things.Count == 0)
            return null;
        var (thing, face) = ThingAt(index);
        var picture = AvatarPicture.Make(face, owned.Contains(thing.Id), FaceSize, light);
        picture.Parent = Object;
        var made = new FaceInRing(picture, $"{thing.Id}");
        var button = picture.AsButton(BringToMiddle);
        (button.TakesFocus, button.Picture) = (false, picture.FindNamed("picture")!.Get<Sprite>());
        return made;

        void BringToMiddle()
        {
            ring.StopTweens();
            Tween.To(ring, one => one.Progress, (_, to) => SetProgress(to), made.Index, HighlightAnimations.Seconds);
        }
    }

    private void SetProgress(float progress)
    {
        var before = ring.CurrentIndex;
        ring.SetProgress(progress);
        foreach (var face in ring.Children)
            CircularLayoutHelpers.SetScale(progress, face.Index, face.UiRect, CenterChildScale, RegularChildScale);
        if (ring.CurrentIndex != before)
            OnSelected?.Invoke();
    }

    private sealed record FaceInRing(SceneObject UiRect, string Id) : ICircularLayoutChild
    {
        public int Index { get; set; }
    }
}
