/*
 * Writes a host's content folder with twenty card backs, serves it through Network, and counts how
 * many of them the app tries to load when the inventory opens. The constructor sets Network before
 * the test calls Start, because Start passes Network on to the clients and the Web it makes.
 */
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>A host who sells many card backs of its own.</summary>
public sealed class ManyOffersTests : LobbyTest
{
    public ManyOffersTests()
    {
        var folder = Directory.CreateTempSubdirectory("content-").FullName;
        var ids = Enumerable.Range(100_000, 20).ToList();
        Write("back.png", " ");
        Write("index.json", $$"""{"files":[{"name":"back.png","size":1,"keys":[{{string.Join(',', ids.Select(id => $"\"Back_{id}\""))}}]}]}""");
        Write("catalogs_linux.json", """{"catalogs":[{"active":true,"path":"index.json"}]}""");
        Write("items.json", $"[{string.Join(',', ids.Select(id =>
            $$"""{"id":{{id}},"type":"card_back","name":"Back {{id}}","description":"","contentKey":"Back_{{id}}","price":1}"""))}]");
        Network = new(content: folder) { Delay = 0.01 };

        void Write(string name, string text) => File.WriteAllText(Path.Combine(folder, name), text);
    }

    [Fact]
    public void The_window_with_the_users_backs_loads_only_those_of_the_store_that_it_shows()
    {
        Start("Rowan");
        Run(App.Store.Initialize(default));
        // This app doesn't read the host's catalogs, so that it misses each of these backs.
        App.Art.OnLoadException += _ => Told.Add("missed");
        // The flow runs until its window is closed, so it isn't awaited; the steps below move it
        // on.
        new InventoryFlow(App, Header).Execute(default).Forget();
        Loop.Step(4);
        Press("Card backs");
        Loop.Step(1);
        Assert.NotNull(FindButton("Have a look"));
        // Each back that is asked for fails and adds one entry to Told, so the count is the number
        // of attempts: at most 3 for 20 backs on sale.
        Assert.InRange(Told.Count, 0, 3);
    }
}
