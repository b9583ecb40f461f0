/*
 * Fills a window about one game in two stages. SetData puts in the name, the players and the
 * localised text at once, then starts Load without waiting for it. Load swaps the content for a
 * loader, fetches the text and three pictures, and swaps back when all four are done. ShowLoading
 * finds the content by the tag that BuildContent adds, so it hides only what is built by then.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Components;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What a game is about, with pictures and a text that the backend keeps.</summary>
public sealed partial class GameInfoView : GameWindow, IDataView<GameCard.Data>, ITestCases
{
    private const float BannerWidth = 480;
    private const float PicturesWidth = 224;
    private const float PlateHeight = 56;
    private const float Gap = 12;

    private readonly Label title = Plain(TextStyle.Page);
    private readonly Label players = Plain(TextStyle.Strong);
    private readonly FavoriteButton favorite = FavoriteButton.Make(DI.Get<Favorite>());
    private readonly Label text = Label(TextStyle.Body).GrowWidth();
    private readonly Image banner = Picture(BannerWidth, BannerWidth / 3);
    /// <summary>
    /// Takes the height that the plate and the gap leave beside the banner: 160 - 56 - 12 = 92.
    /// </summary>
    private readonly Image video = Picture(PicturesWidth, (BannerWidth / 3) - PlateHeight - Gap);
    private readonly Image plate = Picture(PicturesWidth, PlateHeight);
    private readonly SceneObject content = Column(spacing: 20).GrowWidth().GrowHeight();
    private readonly SceneObject loader = Column(align: Align.Centre).GrowWidth().Height(340);

    public override string DisplayName => "GameInfo";

    protected override float Width => 1016;

    public void SetData(GameCard.Data data)
    {
        var game = data.Game;
        ShowPoster(game);
        title.SetPlain(game.GetName());
        players.SetPlain(game.FormatPlayers());
        favorite.SetData(data.UserId, game.GameId);
        // An id below 0 means that no user is signed in, so there is nobody to keep a favourite
        // for.
        favorite.ShownIf(data.UserId >= 0);
        text.Text = $"game.{game.GameCode}.body".Localise();
        // Load runs up to its first unfinished wait before this returns, so the loader is already
        // showing by then.
        Load(game).Forget();
    }

    protected override IEnumerable<SceneObject> BuildContent()
    {
        content.Add(new HideWhileLoadingTag());
        Heading.With(Row(spacing: 16).GrowWidth().With(title, Row(spacing: 6).With(Icon(Icons.Person, size: 20), players), Space(), favorite));
        return
        [
            content.With(
                Row(spacing: 20, align: Align.UpperLeft).With(banner, Column(spacing: Gap).With(video, plate)),
                Scroll(text.Object).GrowWidth().GrowHeight()),
            loader.With(InlineLoader.Make()),
        ];
    }

    private static Image Picture(float width, float height) => Image(null, ImageFit.Cover, radius: 14).Size(width, height);

    /// <summary>Loads the pictures and the text. Any that can't be loaded are left out.</summary>
    private async Task Load(GamesData game)
    {
        ShowLoading(true);
        var words = text.Object.GetOrAdd<TextMediaAsset>();
        words.SetData(game.GameInfoText);
        // The four loads run side by side, so the wait lasts only as long as the slowest.
        await Task.WhenAll(
            AppManager.Try(words.Load),
            Load(banner, game.GameInfoBannerImage),
            Load(plate, game.GameInfoTitleImage),
            Load(video, game.GameInfoVideoPreviewImage));
        // The window may have been closed during the wait.
        if (IsAlive)
            ShowLoading(false);
    }

    private static async Task Load(Image image, AssetData? picture)
    {
        // A second SetData reuses the component that the first one added.
        var asset = image.Object.GetOrAdd<SpriteMediaAsset>();
        asset.SetData(picture);
        await AppManager.Try(asset.Load);
        // Without a picture the image is hidden, so no empty frame stays in the row.
        if (image.IsAlive)
            image.ShownIf(image.Picture is not null);
    }

    private void ShowLoading(bool isLoading)
    {
        loader.ShownIf(isLoading);
        foreach (var part in Object.FindAll<HideWhileLoadingTag>())
            part.ShownIf(!isLoading);
    }
}
