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
/// <param name="background">The app's background. It gets its own picture back when the page is closed.</param>
public sealed class InventoryView(BackgroundView background) : LobbyPage
{
    private const float TagSeconds = 1;
    private const float TagOutSeconds = 0.25f;
    private const float AvatarSize = 108;

    private readonly FrontDisplayData shownFronts = FrontDisplayData.Row(CardDisplay.Count);
    private readonly CardDisplay leftBacks = MakeBacks();
    private readonly CardDisplay rightBacks = MakeBacks();
    private readonly CardDisplay fronts = CardDisplay.Make(width: 104, step: 66);
    private readonly Sprite avatar = new();
    private readonly UiItem avatarUi = new() { UiAnimation = UiAnimation.Scale().Lasting(0.4f) };
    private readonly List<(InventoryItemType Type, string Key, Button Button)> tags = [];
    private Artwork? savedBackground;
    private bool showTags;

    /// <summary>Chosen with the kind of item that the user wants to change.</summary>
    public Choice<InventoryItemType> Selected { get; } = new();

    /// <summary>Prepares the page, before it is shown.</summary>
    /// <param name="enableTags">Whether the user can change the items. Each item has a sign for that.</param>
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

    /// <summary>Shows the ace of spades and some cards of each suit.</summary>
    public void UpdateFronts(CardFronts cardFronts) =>
        fronts.SetData([.. shownFronts.Order.SelectMany(suit => suit.Value.Select(face => cardFronts[suit.Key, face]))]);

    public void UpdateTable(Artwork table) => background.SetSprite(table);

    public void UpdateAvatar(Artwork newAvatar) => avatar.Artwork = newAvatar;

    /// <summary>Updates the sign at an item, which says so if the user has put on none of that kind.</summary>
    public void ShowWhetherEquiped(InventoryItemType type, bool isEquiped)
    {
        foreach (var (_, key, tag) in tags.Where(tag => tag.Type == type))
            tag.SetText(isEquiped ? key.Localise() : "view.inventory.tag.none".LocaliseAndFormat(key.Localise()));
    }

    /// <summary>Deals the cards. The signs appear when all cards lie still.</summary>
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
        foreach (var (_, _, tag) in tags)
            tag.ScaleIn(duration: TagSeconds);
    }

    public Task Hide(CancellationToken ct)
    {
        foreach (var (_, _, tag) in tags)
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
            Around(leftBacks, Align.Left, 50, 96),
            Around(rightBacks, Align.Right, -50, 96),
            Around(fronts, Align.Lower, 0, 73),
            Around(frame.With(Layer().Filling(5).Add(avatar)), Align.LowerLeft, 60, 74),
            Around(Tag("back", InventoryItemType.CardBack), Align.Left, 190, -36),
            Around(Tag("table", InventoryItemType.Table), Align.Centre, 0, 82),
            Around(Tag("avatar", InventoryItemType.Avatar), Align.LowerLeft, 60, 160),
            Around(Tag("front", InventoryItemType.CardFront), Align.Lower, 0, 180));
    }

    private static CardDisplay MakeBacks() => CardDisplay.Make(width: 72, step: 22, pileCount: 5, pilePlace: new(0, 140));

    /// <summary>Puts the middle of a part at a distance from the middle, an edge or a corner of the page.</summary>
    private static SceneObject Around(IScenePart part, Vector2 place, float x, float y)
    {
        part.At(place, x, y).Object.Pivot = Align.Centre;
        return part.Object;
    }

    private void Offer(CardDisplay display, InventoryItemType type) => display.Pressed += () => Selected.Choose(type);

    /// <summary>Makes the sign at an item, with which the user changes it.</summary>
    private Button Tag(string name, InventoryItemType type)
    {
        var key = $"view.inventory.tag.{name}";
        var tag = Button(key, ButtonStyle.Plate).Hidden();
        tag.Clicked += () => Selected.Choose(type);
        tags.Add((type, key, tag));
        return tag;
    }
}
