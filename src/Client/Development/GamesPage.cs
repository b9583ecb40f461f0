/*
 * Refreshes the game catalogue, then fills a row with one picture for each game and loads all
 * pictures side by side. A press on a picture puts that game's text into the one text asset below
 * the row.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Managers.MediaAssets;
using Tavorin.Zorvik.Backend;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>What the backend has to show and to tell about its games.</summary>
internal sealed class GamesPage() : DevelopmentPage("Games", "As the backend lists them. Press one to read about it.")
{
    private const float LineLength = 760;

    private readonly SceneObject games = Row(spacing: 16).GrowWidth();
    private readonly SceneObject info = Column();
    private readonly TextMediaAsset text = new();

    protected override SceneObject BuildContent()
    {
        var label = Label(TextStyle.Body with { LineHeight = 1.2f }).Width(LineLength);
        label.Object.Add(text);
        info.With(label);
        return Column(spacing: 24).GrowWidth().GrowHeight().With(games, Scroll(info).GrowWidth().GrowHeight());
    }

    protected override async Task Work(CancellationToken ct)
    {
        var catalog = DI.Get<GameCatalogManager>();
        await catalog.Refresh();
        // The first game is opened without a press; an empty catalogue leaves the text as it is.
        if (catalog.GameList.Count > 0)
            Read(catalog.GameList[0]);
        // Show adds its picture before it starts loading, so the row keeps the order of the
        // catalogue, whichever image arrives first.
        await Task.WhenAll(catalog.GameList.Select(Show));
        await base.Work(ct);
    }

    private Task Show(GamesData game)
    {
        var picture = Image(null, ImageFit.Cover, radius: 14).Size(176, 220);
        var asset = picture.Object.Add(new SpriteMediaAsset());
        asset.SetData(game.CatalogImage);
        picture.Object.AsButton(() => Read(game));
        games.With(picture);
        return asset.Load();
    }

    private void Read(GamesData game)
    {
        // All games share this asset, so the data has to be set before each load.
        text.SetData(game.GameInfoText);
        text.Load().Forget();
    }
}
