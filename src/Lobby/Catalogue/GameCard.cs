using Tavorin.Nimbrel;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>The card of a game in the catalogue, with its picture, the number of players, and a star for favourites.</summary>
/// <param name="play">Chosen when the user wants to play the game.</param>
/// <param name="info">Chosen when the user wants to read about the game.</param>
public sealed partial class GameCard(Choice<GamesData> play, Choice<GamesData> info) : Component, IDataView<GameCard.Data>
{
    private const float Margin = 16;

    private static readonly ButtonStyle PlayStyle = new(Theme.Paper, Theme.Ink) { Colors = StateColors.Paper };

    private static readonly PerLoop<Dictionary<AssetData, Artwork>> Posters = new(() => []);

    private readonly Box frame = new() { Fill = Theme.Surface, Radius = GamePoster.Radius, Shadow = Shadow.Soft };
    private readonly SceneObject poster = Layer();
    private readonly PictureSlot picture = new();
    private readonly Label players = Plain(TextStyle.Strong);
    private readonly Label title = Plain(TextStyle.Title);
    private readonly Label about = Label(TextStyle.Small with { Color = Color.White.Fade(0.85f) }).GrowWidth();
    private GamesData? game;

    /// <summary>The whole card. A press on it does the same as one on <see cref="PlayButton"/>.</summary>
    private readonly Button whole = new() { TakesFocus = false };

    public Button PlayButton { get; } = Button("view.games.play", PlayStyle);

    public Button InfoButton { get; } = Button(Icons.Info, ButtonStyle.Plain);

    public FavoriteButton FavoriteButton { get; } = FavoriteButton.Make(DI.Get<Favorite>());

    public static GameCard Make(Choice<GamesData> play, Choice<GamesData> info) =>
        new SceneObject("game") { Size = GamePoster.Size }.Add(new GameCard(play, info));

    /// <summary>Shows a game. One that can't be played isn't shown as a favourite.</summary>
    public void SetData(Data data)
    {
        game = data.Game;
        var (canBePlayed, table) = (game.CanBePlayed(), game.FindTable());
        players.SetPlain(game.FormatPlayers());
        title.SetPlain(game.GetName());
        about.Text = table is null ? "view.games.unknown".Localise() : $"game.{game.GameCode}.body".Localise();
        whole.Interactable = PlayButton.Interactable = InfoButton.Interactable = FavoriteButton.Toggle.Toggle.Interactable = canBePlayed;
        FavoriteButton.SetData(data.UserId, game.GameId);
        if (!canBePlayed)
            FavoriteButton.Toggle.SetIsOnWithoutNotify(false);
        FavoriteButton.ShownIf(data.UserId >= 0);
        if (table is not null && poster.Children.Count == 0)
            poster.With(GamePoster.Make(table.Look));
        if (game.CatalogImage is { } image)
            picture.Show(image, _ => Find(image)).Forget();
    }

    protected override void Created()
    {
        picture.StandIn = poster;
        Object.Add(frame);
        Object.Add(whole);
        Object.With(
            poster,
            Layer().Add(picture),
            Column(spacing: 4).At(Align.LowerLeft, Margin, Margin).Width(GamePoster.Size.X - (2 * Margin)).With(
                title,
                about,
                new SceneObject("gap") { Size = new(1, 6) },
                Row(spacing: 8).GrowWidth().With(PlayButton.GrowWidth(), InfoButton)),
            Row(spacing: 6).At(Align.UpperLeft, Margin, -Margin).Height(28).With(Icon(Icons.Person, size: 20), players),
            FavoriteButton.At(Align.UpperRight, -8, -8));
        PlayButton.Clicked += () => play.Choose(game!);
        whole.Clicked += () => play.Choose(game!);
        InfoButton.Clicked += () => info.Choose(game!);
    }

    /// <summary>A poster that was loaded once is kept: to unpack and draw all of them at each return to this page takes several frames.</summary>
    private static async Task<FoundPicture?> Find(AssetData image)
    {
        if (!Posters.Current.TryGetValue(image, out var poster) && await DI.Get<MediaAssetManager>().GetMediaAssetSprite(image) is { } found)
            Posters.Current[image] = poster = FoundPicture.Of(found, GamePoster.Radius, still: true).Artwork;
        return poster is null ? null : new FoundPicture(poster);
    }

    /// <param name="UserId">The user whose favourites are shown; below 0 if no user is signed in.</param>
    /// <param name="Game">The game, as the backend describes it.</param>
    public sealed record Data(long UserId, GamesData Game);
}
