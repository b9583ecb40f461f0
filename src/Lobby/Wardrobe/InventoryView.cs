using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>A table as it looks in a game, with all that a player has put on. The page's background is the table.</summary>
/// <param name="background">Gets its own picture back when the page has gone.</param>
public sealed class InventoryView(BackgroundView background) : LobbyPage
{
    private const float TagSeconds = 1;
    private const float TagOutSeconds = 0.25f;
    private const float AvatarSize = 108;

    private static readonly FrontDisplayData ShownFronts = FrontDisplayData.Row(CardDisplay.Count);

    private readonly CardDisplay leftBacks = MakeBacks();
    private readonly CardDisplay rightBacks = MakeBacks();
    private readonly CardDisplay fronts = CardDisplay.Make(width: 104, step: 66);
    private readonly Sprite avatar = new();
    private readonly UiItem avatarUi = new() { UiAnimation = UiAnimation.Scale() };
    private readonly List<Button> tags = [];
    private Artwork? savedBackground;
    private bool showTags;

    /// <summary>What kind of thing the user wants to change.</summary>
    public Choice<InventoryItemType> Selected { get; } = new();

    /// <summary>To be called before the page is shown.</summary>
    /// <param name="enableTags">Whether anything can be changed. Then a sign at each thing says so.</param>
    public void Begin(bool enableTags)
    {
        showTags = enableTags;
        savedBackground = background.Artwork;
        View.OnVisualHideComplete += Restore;

        void Restore(View _)
        {
            View.OnVisualHideComplete -= Restore;
            background.SetSprite(savedBackground);
        }
    }

    public void UpdateBacks(CardSide back)
    {
        leftBacks.SetData([back]);
        rightBacks.SetData([back]);
    }

    /// <summary>Shows the ace of spades, and some of each suit.</summary>
    public void UpdateFronts(CardFronts cardFronts) =>
        fronts.SetData([.. ShownFronts.Order.SelectMany(suit => suit.Value.Select(face => cardFronts.Take(suit.Key, face)))]);

    public void UpdateTable(Artwork table) => background.SetSprite(table);

    public void UpdateAvatar(Artwork newAvatar) => avatar.Artwork = newAvatar;

    /// <summary>Deals the cards. When all lie still, the signs come up.</summary>
    public async Task Show(CancellationToken ct)
    {
        var dealer = View.Object.ToWorld(new Vector2(0, View.Object.Area.Min.Y));
        await AsyncFlow.Together()
            .Add(token => leftBacks.Show(dealer, token))
            .Add(token => rightBacks.Show(dealer, token))
            .Add(token => fronts.Show(dealer, token))
            .Add(avatarUi.Show)
            .AwaitAll(ct);
        if (!showTags || ct.IsCancellationRequested)
            return;
        foreach (var tag in tags)
            tag.ScaleIn(duration: TagSeconds);
    }

    public Task Hide(CancellationToken ct)
    {
        foreach (var tag in tags)
        {
            tag.StopTweens();
            tag.ScaleTo(0, TagOutSeconds).With(Ease.InSine);
        }
        return AsyncFlow.Together().Add(leftBacks.Hide).Add(rightBacks.Hide).Add(fronts.Hide).Add(avatarUi.Hide).AwaitAll(ct);
    }

    protected override SceneObject BuildPage()
    {
        var frame = new SceneObject("avatar") { Size = new(AvatarSize) };
        frame.Add(new Box { Fill = Theme.Paper, Radius = AvatarSize / 2, Shadow = Shadow.Soft });
        frame.Add(new ClickZone { TakesFocus = false }).Clicked += () => Selected.Choose(InventoryItemType.Avatar);
        frame.Add(avatarUi).SetInstantVisibility(false);
        Offer(leftBacks, InventoryItemType.CardBack);
        Offer(rightBacks, InventoryItemType.CardBack);
        Offer(fronts, InventoryItemType.CardFront);
        (leftBacks.Object.Rotation, rightBacks.Object.Rotation) = (-90, 90);

        var cloth = Layer();
        cloth.Add(new ClickZone { TakesFocus = false }).Clicked += () => Selected.Choose(InventoryItemType.Table);
        return cloth.With(
            leftBacks.At(Align.Left, 50, 40),
            rightBacks.At(Align.Right, -50, 40),
            fronts.At(Align.Lower, 0, 73),
            frame.With(Layer().Filling(5).Add(avatar)).At(Align.LowerLeft, 0, 50),
            Tag(InventoryItemType.CardBack).At(Align.Left, 190, 40),
            Tag(InventoryItemType.CardBack).At(Align.Right, -190, 40),
            Tag(InventoryItemType.Table).At(Align.Centre),
            Tag(InventoryItemType.CardFront).At(Align.Lower, 0, 160),
            Tag(InventoryItemType.Avatar).At(Align.LowerLeft));
    }

    private static CardDisplay MakeBacks() => CardDisplay.Make(width: 72, step: 26, pileCount: 5, pilePlace: new(0, 150));

    private void Offer(CardDisplay display, InventoryItemType type) => display.Pressed += () => Selected.Choose(type);

    /// <summary>A sign that something can be changed.</summary>
    private Button Tag(InventoryItemType type)
    {
        var tag = Button($"view.inventory.tag.{type}", ButtonStyle.Plate).Hidden();
        tag.Clicked += () => Selected.Choose(type);
        tags.Add(tag);
        return tag;
    }
}
