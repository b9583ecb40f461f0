/*
 * Builds one panel and refills it for whichever player is opened. Make creates the scene objects;
 * after that, each opening goes through SetData and SetRating, then Show, a wait on SelectClose or
 * AddFriend, and Hide. The controls are shared between players, so a setter that is left out
 * leaves the previous player's content in view. SetRating and SetFriendInviteStatus may also run
 * while the panel is open, when an answer from the backend arrives.
 */
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Whether another player is a friend.</summary>
public enum FriendInviteStatus
{
    /// <summary>
    /// The one status in which the button for adding a friend is shown.
    /// </summary>
    None,
    Pending,
    Accepted,

    /// <summary>One of the two is a guest. Friends need an account.</summary>
    Guest,
    /// <summary>
    /// Shows neither the button nor a status text.
    /// </summary>
    Self,
}

/// <summary>A panel over the table about one player: picture, cards and table, the ratings, and whether the player is a friend.</summary>
public sealed class PublicProfile
{
    private const string Texts = "view.games.public_profile.";
    private const float PictureHeight = 104;

    /// <summary>In the order in which they are shown for a player without ratings. Games that are not named here come last.</summary>
    private static readonly GameMode[] AllowedGameModes =
    [
        .. new[] { GameMode.Hearts, GameMode.Spades, GameMode.Euchre, GameMode.GinRummy, GameMode.Solitaire }
            .Union(Games.All.Select(game => game.Mode)),
    ];

    /// <summary>
    /// Animates the panel alone. The veil behind it is switched separately in Show and Hide.
    /// </summary>
    private readonly UiItem uiItem = new()
    {
        BlockInteractable = true,
        UiAnimation = new UiJoinedAnimation(UiAnimation.Scale(hidden: 0.9f).Lasting(0.2f, Ease.OutBack), UiAnimation.Fade(0.15f)),
    };

    /// <summary>
    /// Doubles as a large close button: SelectClose also waits for a press on it.
    /// </summary>
    private readonly Button background = Veil();
    private readonly Button closeButton = Button(Icons.Close).Named("close");
    private readonly Label nameLabel = Label(TextStyle.Title).OnOneLine();
    private readonly Label friendStatusLabel = Label(TextStyle.Small).OnOneLine();
    private readonly SceneObject cosmetics = Row(spacing: 28, align: Align.Upper);
    private readonly SceneObject ratings = Column(spacing: 10).GrowWidth();

    public Button AddFriend { get; } = Button($"{Texts}add_friend", ButtonStyle.Primary, Icons.Plus);

    /// <summary>The player's ratings in all other games, the best first. For a player without ratings, all games are listed without one.</summary>
    public static IEnumerable<(GameMode Game, int? Rating)> GetOtherRatings(bool isRated, UserRatingData? rating, GameMode currentGameMode) =>
        isRated
            ? (rating?.Ratings ?? new Dictionary<GameMode, GameRatingData?>())
                .Where(one => one.Key != currentGameMode)
                .OrderByDescending(one => one.Value?.Rating ?? int.MinValue)
                .Select(one => (one.Key, one.Value?.Rating))
            : AllowedGameModes.Where(game => game != currentGameMode).Select(game => (game, (int?)null));

    /// <summary>
    /// Completes at the first press on the close button or the veil. It hides nothing itself; the
    /// caller has to go on to Hide.
    /// </summary>
    public Task SelectClose(CancellationToken ct) => AsyncFlow.Together()
        .Add(token => AsyncUtil.SelectButton(closeButton, token))
        .Add(token => AsyncUtil.SelectButton(background, token))
        .AwaitAny(ct);

    /// <summary>
    /// Clicks the button by code, so that a caller waiting in SelectClose wakes up and hides the
    /// panel as after a real press. Calling Hide here instead would leave that wait running.
    /// </summary>
    public void Close() => closeButton.Click();

    /// <summary>
    /// Leaves the ratings untouched, so SetRating has to follow before the panel is shown for
    /// another player.
    /// </summary>
    public void SetData(PublicProfileData player, FriendInviteStatus friendInviteStatus)
    {
        nameLabel.SetPlain(player.User.UserName);
        SetFriendInviteStatus(friendInviteStatus);
        ShowCosmetics(player);
    }

    /// <summary>Shows the ratings, beginning with the current game.</summary>
    public void SetRating(PublicProfileUser user, UserRatingData? rating, GameMode currentGameMode)
    {
        // Being rated depends on the kind of user, not on whether data is there. While a rated
        // player's ratings are still loading, the current game shows "-" and no other games
        // follow; a guest or bot gets a "-" for every listed game.
        var isRated = !user.IsGuest && !user.IsBot;
        var current = isRated ? rating?.Ratings.GetValueOrDefault(currentGameMode)?.Rating : null;
        // A second call comes when the ratings have loaded, and would otherwise add its lines
        // below the first ones.
        ratings.DestroyChildren();
        ratings.With(Line(currentGameMode, current, TextStyle.Strong, current is null ? Theme.TextQuiet.Fade(0.5f) : Theme.Accent));
        // The clear trophy can't be seen but still takes up its width, which keeps these titles in
        // line with the one above.
        ratings.With(GetOtherRatings(isRated, rating, currentGameMode).Select(other => Line(other.Game, other.Rating, TextStyle.Small, Color.Clear)));
    }

    public void SetFriendInviteStatus(FriendInviteStatus status)
    {
        AddFriend.ShownIf(status == FriendInviteStatus.None);
        friendStatusLabel.ShownIf(status is FriendInviteStatus.Pending or FriendInviteStatus.Accepted or FriendInviteStatus.Guest);
        // The key comes from the enum member's name, so Pending gives
        // "view.games.public_profile.friend_status.pending". Renaming a member therefore needs a
        // matching change in the texts. None and Self get a text too, but their label is hidden.
        friendStatusLabel.Text = $"{Texts}friend_status.{$"{status}".ToLowerInvariant()}".Localise();
    }

    public Task Show(CancellationToken ct)
    {
        background.Shown();
        return uiItem.Show(ct);
    }

    public Task Hide(CancellationToken ct)
    {
        background.Hidden();
        return uiItem.Hide(ct);
    }

    /// <summary>
    /// Call it once: it places the controls held in the fields, and a second tree would need the
    /// same objects again.
    /// </summary>
    internal SceneObject Make()
    {
        var panel = Panel(Theme.Surface, padding: new Insets(32, 28), spacing: 24, shadow: Shadow.Soft).Centred().With(
            Row(spacing: 16).GrowWidth().Height(ButtonHeight).With(
                nameLabel.GrowWidth(), friendStatusLabel, AddFriend, closeButton),
            cosmetics,
            Divider(),
            ratings);
        panel.Add(new FocusScope());
        // Enter closes the panel. It asks nobody to be friends by accident.
        (closeButton.IsMain, AddFriend.IsMain) = (true, false);
        // The panel starts out hidden without playing its closing animation.
        panel.Add(uiItem).SetInstantVisibility(false);
        return Layer().With(background.Hidden(), panel);
    }

    private static SceneObject Item(Artwork? picture, float width, string? name)
    {
        var image = new SceneObject("picture") { Size = new Vector2(width, PictureHeight) }.Add(new Sprite { Artwork = picture });
        // A card is 104 / 1.4, about 74 wide, so its caption is widened to 88; the avatar's stays
        // at 104 and the table's at 156.
        var label = Label(TextStyle.Note with { Color = Theme.Text }).Centred().Width(Math.Max(width, 88));
        label.SetPlain(name ?? "");
        return Column(spacing: 8, align: Align.Upper).With(image, label);
    }

    /// <summary>
    /// A missing rating becomes "-", so a game without one still has its line.
    /// </summary>
    private static SceneObject Line(GameMode game, int? rating, TextStyle style, Color trophy)
    {
        var number = Label(style).OnOneLine();
        number.SetPlain(rating?.ToText() ?? "-");
        return Row(spacing: 10).GrowWidth().With(Icon(Icons.Trophy, trophy), Label(style, $"game.{game.GetGameCode()}.title").GrowWidth(), number);
    }

    private void ShowCosmetics(PublicProfileData player)
    {
        var (cards, table, avatar) = (player.Cards, player.Table, player.Avatar);
        cosmetics.DestroyChildren();
        // The ace of spades stands for the whole set of fronts. When a photo is shown, the caption
        // says so instead of naming the avatar item, which the photo covers.
        cosmetics.With(
            Item(avatar.Image, PictureHeight, avatar.IsUsingProfileImage
                ? $"{Texts}currently_equipped.profile_image".Localise()
                : avatar.Item?.InventoryItem?.Name),
            Item(cards.FrontImages[CardSuit.Spades, CardFace.Ace]?.With(null), PictureHeight / 1.4f, cards.Front?.InventoryItem?.Name),
            Item(cards.BackImage.With(null), PictureHeight / 1.4f, cards.Back?.InventoryItem?.Name),
            Item(table.Image, PictureHeight * 1.5f, table.Item?.InventoryItem?.Name));
    }
}
