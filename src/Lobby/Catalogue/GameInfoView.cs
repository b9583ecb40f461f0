using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>What a game is about, with pictures and a text that the backend keeps.</summary>
public sealed partial class GameInfoView : ModalScreen, IDataView<GameCard.Data>, ITestCases
{
    private const float Width = 880;
    private const float TextWidth = 504;
    private const float PicturesWidth = 300;

    private readonly Label title = Plain(TextStyle.Page);
    private readonly Label players = Plain(TextStyle.Strong);
    private readonly FavoriteButton favorite = FavoriteButton.Make(DI.Get<Favorite>());
    private readonly Button close = Button(Icons.Close);
    private readonly Label text = Label(TextStyle.Body).GrowWidth();
    private readonly Image banner = Picture(TextWidth, TextWidth / 3);
    private readonly Image video = Picture(PicturesWidth, PicturesWidth * 9 / 16);
    private readonly Image plate = Picture(PicturesWidth, PicturesWidth / 4);
    private readonly SceneObject content = Row(spacing: 20, align: Align.UpperLeft).GrowWidth().GrowHeight();
    private readonly SceneObject loader = Column(align: Align.Centre).GrowWidth().Height(420);

    public override string DisplayName => "GameInfo";

    protected override Button? WayOut => close;

    public void SetData(GameCard.Data data)
    {
        var game = data.Game;
        title.SetPlain(game.GetName());
        players.SetPlain(game.FormatPlayers());
        favorite.SetData(data.UserId, game.GameId);
        favorite.ShownIf(data.UserId >= 0);
        text.Text = $"game.{game.GameCode}.body".Localise();
        Load(game).Forget();
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        return Window(Width).With(
            Row(spacing: 16).GrowWidth().With(
                title, Row(spacing: 6).With(Icon(Icons.Person, size: 20), players), Space(), favorite, close),
            content.With(
                Column(spacing: 20).GrowWidth().GrowHeight().With(banner, Scroll(text.Object).GrowWidth().GrowHeight()),
                Column(spacing: 12).With(video, plate)),
            loader.With(InlineLoader.Make()));
    }

    private static Image Picture(float width, float height) => Image(null, ImageFit.Cover, radius: 14).Size(width, height);

    /// <summary>What can't be had is left out.</summary>
    private async Task Load(GamesData game)
    {
        ShowLoading(true);
        var words = text.Object.GetOrAdd<TextMediaAsset>();
        words.SetData(game.GameInfoText);
        await Task.WhenAll(
            AppManager.Try(words.Load),
            Load(banner, game.GameInfoBannerImage),
            Load(plate, game.GameInfoTitleImage),
            Load(video, game.GameInfoVideoPreviewImage));
        if (IsAlive)
            ShowLoading(false);
    }

    private static async Task Load(Image image, AssetData? picture)
    {
        var asset = image.Object.GetOrAdd<SpriteMediaAsset>();
        asset.SetData(picture);
        await AppManager.Try(asset.Load);
        if (image.IsAlive)
            image.ShownIf(image.Picture is not null);
    }

    private void ShowLoading(bool isLoading)
    {
        loader.ShownIf(isLoading);
        content.ShownIf(!isLoading);
    }
}
