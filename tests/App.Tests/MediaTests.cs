/*
 * Checks the store of downloaded media and its users: the game catalogue and the picture on a
 * page. Backend plays the server and records every request, while folder holds the saved files. So
 * a test can tell from the number of requests whether something came from the disk or over the
 * net. Managers are made anew within a test to play another start of the app on the same folder.
 */
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Play;

namespace Tavorin.Zorvik.App.Tests;

public sealed class MediaTests : LoopTest
{
    /// <summary>
    /// The app's calls and the media downloads both go through this one network, so Requests counts
    /// them together.
    /// </summary>
    private readonly Network backend = new();
    private readonly string folder = Directory.CreateTempSubdirectory("media-").FullName;

    [Fact]
    public void The_pictures_of_the_games_are_fetched_once_for_all_starts()
    {
        var games = Start();
        Assert.Equal(Game.Games.All.Select(game => game.Code), games.GameList.Select(game => game.GameCode));
        // One request for the list and one for each picture, in the order of the list.
        Assert.Equal(
            ["GET /game/list_games", .. games.GameList.Select(game => $"GET /file/{game.GameCode.ToLowerInvariant()}-catalog.jpg")], backend.Requests);
        var files = Directory.GetFiles(folder);
        Assert.Equal(Game.Games.All.Length, files.Length);
        Assert.All(files, file => Assert.Matches("^[0-9A-F]{38}$", Path.GetFileName(file)));

        // After a crash, one file is incomplete.
        File.WriteAllBytes(files[0], [1, 2, 3]);
        backend.Requests.Clear();
        games = Start();
        // The list is asked for at each start, but of the pictures only the one whose size is
        // wrong: 1 + 1 = 2.
        Assert.Equal(2, backend.Requests.Count);

        Loop.Await(games.Refresh());
        Assert.Equal(2, backend.Requests.Count);
        // Refresh does nothing while there is a list. Once it is empty, the list is fetched again,
        // and the pictures come from the disk, so the count goes from 2 to 3.
        games.GameList = [];
        Loop.Await(games.Refresh());
        Assert.Equal((3, files.Length), (backend.Requests.Count, games.GameList.Count));
        Assert.ThrowsAny<OperationCanceledException>(() => Loop.Await(games.Initialize(new CancellationToken(canceled: true))));
    }

    /// <summary>
    /// File names are derived from addresses. If that changed, files already saved would no longer
    /// be found.
    /// </summary>
    [Fact]
    public void An_address_leads_to_the_file_that_earlier_versions_have_written() =>
        Assert.Equal("A9993E364706816ABA3E25717850C26C9CD0D8", Path.GetFileName(StartMedia().GetMediaAssetCachePath("abc")));

    [Fact]
    public void A_file_that_a_power_cut_has_emptied_is_fetched_anew()
    {
        var (media, text) = (StartMedia(), Address("hearts.md"));
        var whole = Loop.Await(media.Load(text, 0));
        // The file keeps its length but holds only zeros, so comparing sizes can't reveal the
        // damage.
        File.WriteAllBytes(media.GetMediaAssetCachePath(text), new byte[whole.Length]);
        Assert.Equal(whole, Loop.Await(media.Load(text, whole.Length)));
        backend.Requests.Clear();
        Assert.Equal(whole, Loop.Await(media.Load(text, whole.Length)));
        Assert.Empty(backend.Requests);
    }

    [Fact]
    public void Once_all_files_are_deleted_one_that_was_on_its_way_is_not_saved()
    {
        var (media, text) = (StartMedia(), Address("hearts.md"));
        Loop.Await(media.Load(Address("spades.md"), 0));
        // Holds back the answer, so that this download is still under way when everything is
        // deleted.
        backend.Held = "hearts.md";
        var late = media.Load(text, 0);
        Loop.Await(media.DeleteAll());
        backend.LetGo();
        // The caller still gets its bytes; only the saving is left out. A download that begins
        // after the deletion is saved again.
        Assert.NotEmpty(Loop.Await(late));
        Assert.Empty(Directory.GetFiles(folder));
        Loop.Await(media.Load(text, 0));
        Assert.Single(Directory.GetFiles(folder));
    }

    /// <summary>A friend's app, or another server, may send a small file with a huge picture.</summary>
    [Fact]
    public void A_photo_is_shown_only_if_it_is_about_as_small_as_those_of_the_app()
    {
        var media = StartMedia();
        // The limit is tested from both sides: one more row of pixels and there is no photo.
        Assert.NotNull(Find(2048, 1024));
        Assert.Null(Find(2048, 1025));

        Picture? Find(int width, int height)
        {
            var address = Address($"{width}-{height}.png");
            using var photo = Picture.Draw(width, height, _ => { });
            var file = photo.EncodePng();
            Directory.CreateDirectory(folder);
            // Puts the file where the manager looks for it, with the size that is asked for, so no
            // download is needed.
            File.WriteAllBytes(media.GetMediaAssetCachePath(address), file);
            return Loop.Await(media.GetProfilePhoto(new(0, address, file.Length)));
        }
    }

    [Fact]
    public void A_failed_download_is_logged_or_thrown_as_the_caller_asks()
    {
        var media = StartMedia();
        var (nowhere, text) = (Address("nothing.jpg"), Address("hearts.md"));

        // No address means no picture, which isn't an error and isn't logged.
        Assert.Null(Loop.Await(media.GetMediaAssetSprite(null)));
        Assert.Empty(Logged);
        Assert.Null(Loop.Await(media.GetMediaAssetSprite(nowhere, 1)));
        Assert.Contains(nowhere, Assert.Single(Logged));
        // A sprite that can't be loaded is null and leaves a log line, while a texture throws to
        // its caller.
        Assert.Throws<DownloadException>(() => Loop.Await(media.GetMediaAssetTexture2D(nowhere, 1)));
        Assert.False(File.Exists(media.GetMediaAssetCachePath(nowhere)));

        Assert.StartsWith("Four players, each for themselves", Loop.Await(media.GetMediaAssetTextAsset(text, 0)));
        Assert.NotNull(Loop.Await(media.GetMediaAssetSprite(text, 0)));
        // Without a size, a saved file may be out of date, so it is fetched again.
        Assert.Equal(2, backend.Requests.Count(request => request.EndsWith("hearts.md")));
    }

    [Fact]
    public void A_page_replaces_its_picture_and_disposes_only_of_those_that_it_has_loaded()
    {
        DI.Register(StartMedia());
        var own = Picture.Draw(1, 1, _ => { });
        var image = new SceneObject("image", Loop.Scene.Root).Add(new Image { Picture = own });
        var asset = image.Object.Add(new SpriteMediaAsset());

        // Without data, loading leaves the picture of the page as it is.
        Loop.Await(asset.Load());
        Assert.Same(own, image.Picture);
        asset.SetData(Address("hearts-title.jpg"), 0);
        Loop.Await(asset.Load());
        var first = image.Picture!;
        Assert.Equal((480, 120), (first.Width, first.Height));
        // The page's own picture was replaced but still has its handle: the asset hasn't loaded it
        // and so must not dispose of it.
        Assert.NotEqual(0, own.Image.Handle);

        // A failed load clears the image and disposes of the picture that the asset had loaded
        // before.
        asset.SetData(Address("nothing.jpg"), 0);
        Loop.Await(asset.Load());
        Assert.Null(image.Picture);
        Assert.Equal(0, first.Image.Handle);

        // A picture that arrives after the page has chosen another one isn't shown.
        asset.SetData(Address("hearts-banner.jpg"), 0);
        var late = asset.Load();
        asset.SetData(Address("hearts-title.jpg"), 0);
        Loop.Await(late);
        Assert.Null(image.Picture);
    }

    private string Address(string file) => $"{backend.App().Configuration.BasePath}/file/{file}";

    /// <summary>Makes the media manager anew, as each start of the app does.</summary>
    private MediaAssetManager StartMedia() => new(folder, new Web(backend));

    private GameCatalogManager Start()
    {
        var media = StartMedia();
        var games = new GameCatalogManager(backend.App(), media);
        Loop.Await(games.Initialize(CancellationToken.None));
        // The pictures may still be on their way after Initialize. Waiting until each file has its
        // full size keeps the request counts in the tests exact.
        Loop.Await(Clock.NextFrameWhen(() => games.GameList.Select(game => game.CatalogImage!).All(picture =>
            new FileInfo(media.GetMediaAssetCachePath(picture.Url!)) is { Exists: true } file && file.Length == picture.SizeInBytes)));
        return games;
    }
}
