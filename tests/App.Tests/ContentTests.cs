/*
 * Checks how card fronts, backs, tables, emotes and phrases are found in catalogs, and what takes
 * their place when they are missing or broken. Each test writes picture files and an index.json
 * into its own temporary folder, loads them through ContentCatalogs and asks RemoteContentLoader
 * for art by key. Packaged content is the yardstick: the same object means the fallback was used,
 * another one means the catalog was. Problems show up in two places, failures for art that could
 * not be loaded and Logged for catalogs that could not be read.
 */
using System.Text.Json;
using Microsoft.AspNetCore.Builder;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Server;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Tests;

public sealed class ContentTests : LoopTest
{
    private const string Set = "Front_Test";

    /// <summary>
    /// One picture of a single pixel serves as the content of all catalog files, so tests tell art
    /// apart by object and not by looks.
    /// </summary>
    private static readonly byte[] Dot = MakeDot();

    private readonly string folder = Directory.CreateTempSubdirectory("content-").FullName;
    private readonly List<string> failures = [];
    private readonly ContentCatalogs catalogs;
    private readonly RemoteContentLoader loader;

    public ContentTests()
    {
        catalogs = new(new MediaAssetManager(Path.Combine(folder, "media"), new Web()));
        loader = new(catalogs);
        // Collects the messages of art that was asked for and not found. Catalog errors do not
        // come here but to Logged.
        loader.OnLoadException += error => failures.Add(error.Message);
    }

    /// <summary>A set of card fronts is used if it has 52 pictures, even of other cards. The default set fills its gaps.</summary>
    [Theory]
    [InlineData(0, 0, 52)]
    [InlineData(1, 0, 0)]
    [InlineData(1, 3, 51)]
    [InlineData(0, 3, 52)]
    public void A_set_of_fronts_is_used_or_replaced(int missing, int others, int used)
    {
        string[] extra = [$"{Set}_Back", $"{Set}_Joker", $"{Set}_Joker_color"];
        var ace = CardContentConstants.AllFrontsOfId(Set)[0];
        // The row (1, 3, 51) has 51 fronts and 3 extras, 54 pictures in all. That reaches 52, so
        // the set is used, the missing card comes from the default set and 51 cards differ from
        // it. With (1, 0, 0) there are only 51 pictures, and the whole set is given up. The extras
        // carry the key of the first front as a second key.
        LoadCatalog(
        [
            .. CardContentConstants.AllFrontsOfId(Set).SkipLast(missing).Select(key => File(key)),
            .. extra.Take(others).Select(key => File(key, ace)),
        ]);

        var fronts = Load(loader.LoadFronts(Set, default));
        var packaged = PackagedContent.Fronts[CardContentConstants.DefaultFrontId];
        Assert.Equal(52, fronts.Count);
        Assert.Equal(used, CardUtils.GetDecks(1).Count(card => fronts[card.Suit, card.Face] != packaged[card.Suit, card.Face]));
        // A gap that the default fills is no failure. Only giving up the set is reported.
        Assert.Equal(used > 0 ? [] : [$"CardFront with id {Set} could not be loaded, default will be used!"], failures);
    }

    [Fact]
    public void Missing_art_is_replaced_by_the_default_and_packaged_art_needs_no_catalog()
    {
        LoadCatalog(File("Back_Test", "Back"), File("Back_Halcot"), File("emote_test"), File("emote_small_S"), File("Table_Broken"));
        // Comes after LoadCatalog, which writes a valid picture into each file. The catalog still
        // lists the table, and only decoding it fails.
        System.IO.File.WriteAllText(Path.Combine(folder, "Table_Broken.png"), "This is no picture.");

        // The token is cancelled from the start, so this succeeds only if packaged art is returned
        // without any loading. It also wins over the catalog file with the same key.
        Assert.Same(PackagedContent.Backs["Back_Halcot"], Load(loader.LoadBack("Back_Halcot", new(canceled: true))));
        Assert.Same(PackagedContent.Fronts["Front_LargePrint"], Load(loader.LoadFronts("Front_LargePrint", default)));
        Assert.NotNull(Load(loader.LoadEmotePreview("emote_angry", default)));
        Assert.DoesNotContain(Load(loader.LoadBack("Back_Test", default)), PackagedContent.Backs.Values);
        Assert.Same(PackagedContent.Tables["Table_Wood"], Load(loader.LoadTable("Table_Broken", default)));
        // Once the file is a picture, the same key gives the real table, so the failed try must
        // not be remembered.
        System.IO.File.WriteAllBytes(Path.Combine(folder, "Table_Broken.png"), Dot);
        Assert.NotSame(PackagedContent.Tables["Table_Wood"], Load(loader.LoadTable("Table_Broken", default)));
        Assert.Empty(failures);
        // Names are listed without the "Back_" prefix, packaged ones first. Back_Halcot is in the
        // catalog too but is not added a second time at the end.
        Assert.Equal(["Graphite", "Test"], Load(loader.GetAvailableBacks(default)).TakeLast(2));

        // Art that no catalog knows is reported as a failure, unlike the broken table, which was
        // replaced silently.
        Assert.Same(PackagedContent.Avatars["Avatar_Joker"], Load(loader.LoadAvatar("Avatar_Nobody", default)));
        Assert.Single(failures);
        Assert.NotNull(Load(loader.LoadEmotePreview("emote_test", default)));
        // The catalog holds only "emote_small_S", and the preview is found under the shorter key.
        Assert.NotNull(Load(loader.LoadEmotePreview("emote_small", default)));
        Assert.Null(Load(loader.LoadEmote("emote_none", default)));
    }

    [Fact]
    public void Phrases_that_the_app_lacks_come_from_a_file()
    {
        Assert.Null(Load(loader.LoadPhrase("Again_Phrase", default)));
        LoadCatalog(File(ChatContentConstants.PhraseFileId));
        // The name ends in .png only because File names all files so; the content is JSON. It has
        // to be written after LoadCatalog, which would overwrite it with the picture.
        System.IO.File.WriteAllText(
            Path.Combine(folder, $"{ChatContentConstants.PhraseFileId}.png"),
            """{"locale": "en_US", "localisation": {"Again_Phrase": "Again!"}}""");
        Assert.Equal("Again!", Load(loader.LoadPhrase("Again_Phrase", default)));
        Assert.Null(Load(loader.LoadPhrase("Other_Phrase", default)));
    }

    /// <summary>
    /// In turn: a name that leads out of the folder, a name that is only the parent folder, a file
    /// without keys, an index without files and an empty index.
    /// </summary>
    [Theory]
    [InlineData("""{"files": [{"name": "../secret.png", "size": 1, "keys": ["Back_Test"]}]}""")]
    [InlineData("""{"files": [{"name": "..", "size": 1, "keys": ["Back_Test"]}]}""")]
    [InlineData("""{"files": [{"name": "a.png", "size": 1, "keys": []}]}""")]
    [InlineData("{}")]
    [InlineData("")]
    public void A_bad_catalog_is_reported_and_the_others_are_loaded(string index)
    {
        var bad = Path.Combine(folder, "bad.json");
        System.IO.File.WriteAllText(bad, index);
        WriteCatalog(File("Back_Good"));

        // The bad catalog comes first, so the good one is loaded only if the failure does not end
        // the loop over the paths.
        Loop.Await(RemoteContentLoader.LoadRemoteCatalogs(catalogs, [bad, Path.Combine(folder, "index.json")], default));
        var report = Assert.Single(Logged);
        Assert.StartsWith($"RemoteContentLoader failed, content from the following bundle is unavailable: {bad} | due to ", report);
        // The cause is kept on the same line, so one failure is one line in the log.
        Assert.DoesNotContain('\n', report);
        Assert.Throws<KeyNotFoundException>(() => Load(catalogs.LoadSprite("Back_Test")));
        Assert.NotNull(Load(catalogs.LoadSprite("Back_Good")));
        Assert.True(loader.IsMissing("Back_Test"));
    }

    /// <summary>
    /// Property names may be in either case. In the first row the inactive entry and the one
    /// without "active" drop out, while the active one without a path stays as an empty item, hence
    /// the comma at the end. In the second, the malformed address and the null entry are left out
    /// with one report in all. An empty file means no catalogs, but one that is not JSON or does
    /// not exist (the null row) is reported.
    /// </summary>
    [Theory]
    [InlineData("""{"Catalogs": [{"active": true, "path": "http://a/b"}, {"active": false, "path": "x"}, {"path": "y"}, {"active": true}]}""", "http://a/b,", 0)]
    [InlineData("""{"catalogs": [{"active": true, "path": "http://["}, null, {"active": true, "path": "http://a/b"}]}""", "http://a/b", 1)]
    [InlineData("{}", "", 0)]
    [InlineData("null", "", 0)]
    [InlineData("", "", 0)]
    [InlineData("<html>", "", 1)]
    [InlineData(null, "", 1)]
    public void The_active_catalogs_of_a_list_are_found(string? list, string paths, int reports)
    {
        var path = Path.Combine(folder, "list.json");
        if (list is not null)
            System.IO.File.WriteAllText(path, list);
        Assert.Equal(paths, string.Join(',', Load(ContentCatalogLoader.LoadPaths(catalogs, path))));
        Assert.Equal(reports, Logged.Count);
    }

    [Fact]
    public void A_server_hands_out_a_folder_and_nothing_beside_it()
    {
        WriteCatalog(File("Back_Test"));
        System.IO.File.WriteAllText(Path.Combine(folder, "catalogs_linux.json"), """{"catalogs": [{"active": true, "path": "index.json"}]}""");
        System.IO.File.WriteAllText(Path.Combine(folder, "sly.json"), $$"""{"catalogs": [{"active": true, "path": "file://{{folder}}/index.json"}]}""");
        // The name begins with the full name of the content folder, so a check that merely
        // compares the beginnings of paths would let it through.
        var data = Directory.CreateDirectory($"{folder}-data").FullName;
        System.IO.File.WriteAllText(Path.Combine(data, "secret.json"), "{}");
        // Task.Run keeps the start of the server off this thread, which is blocked in Result
        // meanwhile. Port 0 lets the system choose a free port, so the address has to be read from
        // the running server.
        using var server = Task.Run(() => Start(["--urls", "http://127.0.0.1:0", "--content", folder], data)).Result;
        var address = $"{server.Urls.Single()}/content";

        var paths = Load(ContentCatalogLoader.LoadPaths(catalogs, $"{address}/catalogs_linux.json"));
        // A relative path is completed with the address of the list it stands in.
        Assert.Equal([$"{address}/index.json"], paths);
        Loop.Await(RemoteContentLoader.LoadRemoteCatalogs(catalogs, paths, default));
        Assert.Equal(Dot, Load(catalogs.LoadSprite("Back_Test"))!.File);
        Assert.Empty(Logged);
        // A list that came over HTTP may not point to a local file, even an existing one, so the
        // entry is dropped.
        Assert.Empty(Load(ContentCatalogLoader.LoadPaths(catalogs, $"{address}/sly.json")));
        using var web = new Web();
        // Here %2e is a dot and %2f a slash: both addresses spell a way up and into the
        // neighbouring folder.
        Assert.Throws<DownloadException>(() => Load(web.Text($"{address}/%2e%2e/{Path.GetFileName(data)}/secret.json")));
        Assert.Throws<DownloadException>(() => Load(web.Text($"{address}/..%2f{Path.GetFileName(data)}/secret.json")));
    }

    [Fact]
    public void Catalogs_that_are_read_again_bring_what_was_missing_and_nothing_twice()
    {
        var changes = 0;
        loader.OnChanged += () => changes++;
        var list = loader.CatalogList = Path.Combine(folder, "list.json");
        // The list does not exist yet. Reading it changes nothing, and only packaged art such as
        // Back_Halcot is present.
        Loop.Await(loader.ReadCatalogs());
        var fronts = CardContentConstants.AllFrontsOfId(Set);
        Assert.Equal((true, true, false, 0), (loader.IsMissing(Set), loader.IsMissing("Back_Test"), loader.IsMissing("Back_Halcot"), changes));

        System.IO.File.WriteAllText(list, """{"catalogs": [{"active": true, "path": "index.json"}]}""");
        WriteCatalog([.. fronts.Select(key => File(key))]);
        Loop.Await(loader.ReadCatalogs());
        WriteCatalog([.. fronts.Select(key => File(key)), File("Back_Test", "Back")]);
        // The index has gained a back under an unchanged path, so it must be read again. The two
        // simultaneous readings bring one change between them, which makes two with the first.
        Loop.Await(Task.WhenAll(loader.ReadCatalogs(), loader.ReadCatalogs()));
        Assert.Equal((false, false, 2), (loader.IsMissing(Set), loader.IsMissing("Back_Test"), changes));
        Assert.NotSame(PackagedContent.Fronts[CardContentConstants.DefaultFrontId], Load(loader.LoadFronts(Set, default)));
        Assert.Single(Load(loader.GetAvailableBacks(default)), "Test");

        // The host has published the same art in another place. Then the server is away.
        System.IO.File.Move(Path.Combine(folder, "index.json"), Path.Combine(folder, "newer.json"));
        System.IO.File.WriteAllText(list, """{"catalogs": [{"active": true, "path": "newer.json"}]}""");
        Loop.Await(loader.ReadCatalogs());
        System.IO.File.Delete(list);
        // A list that can no longer be read takes nothing away: the checks below still find the
        // fronts and the back, and the back just once.
        Loop.Await(loader.ReadCatalogs());
        Assert.NotSame(PackagedContent.Fronts[CardContentConstants.DefaultFrontId], Load(loader.LoadFronts(Set, default)));
        Assert.Single(Load(loader.GetAvailableBacks(default)), "Test");
        Assert.Empty(failures);
    }

    [Fact]
    public void A_delayed_loading_that_is_cancelled_never_begins()
    {
        var delayed = new DelayedLoader(loader, loader, loader, loader, delay: 2);
        using var end = new CancellationTokenSource();
        var (kept, cancelled) = (delayed.LoadBack("Back_Test", default), delayed.LoadBack("Back_Test", end.Token));
        Loop.Step(1);
        end.Cancel();
        // After 1.9 of the 2 seconds neither loading has begun, and the cancelled one has ended
        // without waiting for the rest.
        Loop.Step(0.9);
        Assert.Equal((false, true, 0), (kept.IsCompleted, cancelled.IsCanceled, failures.Count));
        Load(kept);
        // No catalog has the back, so each loading that begins adds a failure. A single one shows
        // that the cancelled loading never reached the loader.
        Assert.Single(failures);
    }

    private static async Task<WebApplication> Start(string[] args, string data)
    {
        var server = BackendHost.Create(["--only", "backend", .. args], new ServiceSettings(data));
        await server.StartAsync();
        return server;
    }

    /// <summary>
    /// Describes a file whose first key is also its name, with the labels as further keys. The size
    /// fits the picture that WriteCatalog stores. Within this class the method hides
    /// System.IO.File, which is therefore written in full.
    /// </summary>
    private static CatalogFile File(string key, params string[] labels) => new($"{key}.png", Dot.Length, [key, .. labels]);

    private static byte[] MakeDot()
    {
        using var picture = Picture.Draw(1, 1, _ => { });
        return picture.EncodePng();
    }

    /// <summary>
    /// Runs the loop until the task has ended and throws the task's own exception, which
    /// Assert.Throws relies on.
    /// </summary>
    private T Load<T>(Task<T> task) => Loop.Await(task);

    private void LoadCatalog(params CatalogFile[] files)
    {
        WriteCatalog(files);
        Loop.Await(catalogs.Load(Path.Combine(folder, "index.json")));
    }

    /// <summary>
    /// Overwrites index.json and the content of each listed file, so a test that wants other
    /// content must write it afterwards. Files from an earlier call stay in the folder.
    /// </summary>
    private void WriteCatalog(params CatalogFile[] files)
    {
        foreach (var file in files)
            System.IO.File.WriteAllBytes(Path.Combine(folder, file.Name), Dot);
        System.IO.File.WriteAllBytes(
            Path.Combine(folder, "index.json"), JsonSerializer.SerializeToUtf8Bytes(new ContentCatalog(files), CatalogJson.Default.ContentCatalog));
    }
}
