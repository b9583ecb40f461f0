/*
 * Gives the service a folder with an operator's own art and items, and checks what users can buy
 * and wear, and how mistakes in the folder are told. The constructor lays out art without faults
 * in a temporary folder, and a test then adds items with Write or spoils one file. Tests of the
 * shop restart a running service with this folder, as it reads the content when it starts. Tests
 * of mistakes go through CheckMistake, which expects the constructor of the service to throw.
 */
using System.Collections.Concurrent;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>An operator sells art of its own, some of it only for a time.</summary>
public sealed class HostItemsTests
{
    /// <summary>
    /// The offers run from the beginning of one day to noon of the next. So they touch two days,
    /// which matters for coins that can be taken once a day.
    /// </summary>
    private const string Start = "2026-01-02", End = "2026-01-03T12:00:00Z";

    /// <summary>
    /// xUnit makes a new instance for each case, so each has a folder of its own and may spoil its
    /// files.
    /// </summary>
    private readonly string folder = Directory.CreateTempSubdirectory("art").FullName;

    public HostItemsTests()
    {
        Directory.CreateDirectory(Path.Combine(folder, "cards"));
        // The text has 9 bytes, the size that the index gives. The service compares the two, so
        // this text and the sizes below have to change together.
        File.WriteAllText(Path.Combine(folder, "cards", "club.png"), "A picture");
        File.WriteAllText(Path.Combine(folder, "catalogs_linux.json"), """{"catalogs":[{"active":true,"path":"cards/index.json"}]}""");
        // One picture serves as card back, card front and avatar, under different keys. Of the
        // fronts, there is only the ace of hearts, so a whole deck can't be built from this art.
        WriteIndex("""
            {"files":[
            {"name":"club.png","size":9,"keys":["Back_Club","Back"]},
            {"name":"club.png","size":9,"keys":["Front_Club_Hearts_A"]},
            {"name":"club.png","size":9,"keys":["Avatar_Cat"]}]}
            """);
    }

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task An_offer_holds_from_its_beginning_to_its_end(Door door)
    {
        await using var service = await TestService.Start(door);
        var ada = await service.Person();
        // At first, the operator has only art.
        await service.Restart(settings => settings with { Content = folder });
        // Ada registered before these items came. The first has no price and becomes hers without
        // buying. The avatar and the smaller coins are on offer for a time, and the larger coins
        // have no end.
        await service.Restart(settings => settings with
        {
            Content = Write(
                """{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club"}""",
                $$"""{"id":100001,"type":"avatar","name":"Cat","description":"","contentKey":"Avatar_Cat","price":50,"start":"{{Start}}","end":"{{End}}"}""",
                $$"""{"id":100002,"type":"hard_coin","name":"Feast","description":"","price":15,"amount":40,"start":"{{Start}}","end":"{{End}}"}""",
                """{"id":100003,"type":"hard_coin","name":"Hoard","description":"","price":300,"amount":400}"""),
        });
        // Offers picks only what ends at the time of End, so the offers of the service itself and
        // the Hoard don't show up. Before its beginning, an offer can't be bought either, and the
        // answer is that there is no such thing.
        Assert.Empty(await Offers());
        Assert.Equal("NOT_FOUND", await TestService.Refusal(Buy(100001)));

        service.Time.Advance(24 * 3600);
        Assert.Equal([100001, 100002], await Offers());
        await Buy(100002);
        // Ada began with 250 coins. The Feast cost 15 and brought 40, so she has 275, too few for
        // the price of 300. The 400 coins she would get don't help to pay.
        Assert.Equal("NOT_ENOUGH_COINS", await TestService.Refusal(Buy(100003)));
        service.Time.Advance(24 * 3600);
        // The second day allows the Feast once more, and 275 becomes 300. It then disappears from
        // the list, while the avatar stays because she hasn't bought it yet.
        await Buy(100002);
        // The offer lasts two days, so the coins aren't listed as coming back tomorrow.
        Assert.DoesNotContain(await ada.App.Call(StoreApi.GetStoreItems), offer => offer.Id == 100002);
        Assert.Equal([100001], await Offers());
        await Buy(100001);

        service.Time.Advance(12 * 3600);
        Assert.Empty(await Offers());
        Assert.Equal("OFFER_ENDED", await TestService.Refusal(Buy(100002)));
        // A new user tries the avatar because Ada owns it already, which could be refused for
        // another reason. Once an offer is over, the answer is OFFER_ENDED, not NOT_FOUND as
        // before it began.
        Assert.Equal("OFFER_ENDED", await TestService.Refusal((await service.Person()).App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = 100001 }))));
        // 250 at first, 25 more for each of the two Feasts, and 50 less for the avatar, which
        // makes 250 again. The refused purchases have cost nothing.
        Assert.Equal(250, (await ada.App.Call(UserApi.GetCurrentUser)).UserCurrencies!.HardCoins);

        // An item without a price belongs to all users, also to those from before.
        await ada.App.Call(InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = 100000 }));
        var owned = (await ada.App.Call(InventoryApi.GetUserInventoryItems)).Where(item => item.InventoryItem!.Id >= 100000);
        Assert.Equal([("Club", true), ("Cat", false)], owned.Select(item => (item.InventoryItem!.Name!, item.Active)));

        // Coins that were taken are no longer offered today.
        async Task<IEnumerable<long>> Offers() =>
            (await ada.App.Call(StoreApi.GetStoreItems)).Where(offer => offer.Id >= 100000 && offer.End == new DateTime(2026, 1, 3, 12, 0, 0))
                .Select(offer => offer.Id);

        // The task fails with an exception if the purchase is refused, so a plain await is also a
        // check that it went through.
        Task Buy(long offer) => ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = offer }));
    }

    [Fact]
    public async Task Coins_with_a_price_are_paid_once_however_many_apps_ask_for_them_together()
    {
        await using var service = await TestService.Start(Door.InProcess);
        await service.Restart(settings => settings with
        {
            Content = Write("""{"id":100000,"type":"hard_coin","name":"Hoard","description":"","price":200,"amount":500}"""),
        });
        var ada = await service.Person();
        // Entries may arrive from several threads at a time, which a plain list would not bear.
        var logged = new ConcurrentQueue<string>();
        using var log = Log.Listen(entry => logged.Enqueue(entry.Message));
        // Task.Run lets the eight purchases run side by side. Each exception is caught as a
        // result, so one refusal doesn't hide the others, and null stands for a purchase that went
        // through.
        var outcomes = await Task.WhenAll(Enumerable.Range(0, 8).Select(_ =>
            Record.ExceptionAsync(() => Task.Run(() => ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = 100000 })))).AsTask()));
        Assert.Single(outcomes, outcome => outcome is null);
        // With these lines, the operator can answer a user who misses coins.
        Assert.Single(logged, $"[Store] User {ada.Id} got 500 coins (offer 100000) for 200, and has 550 now.");
        // 250 less 200 and 500 more are 550. After the first purchase there would be coins enough
        // for another, so it isn't the balance that stops the other seven, but the rule that an
        // offer is taken once.
        Assert.Equal(550, (await ada.App.Call(UserApi.GetCurrentUser)).UserCurrencies!.HardCoins);
    }

    [Fact]
    public async Task An_item_that_was_taken_away_and_is_back_is_not_worn_beside_another_of_its_kind()
    {
        await using var service = await TestService.Start(Door.InProcess);
        var ada = await service.Person();
        // This is only the path of the folder. The files stay where they are through the whole
        // test, and the restarts decide whether the service looks at them.
        var art = Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club"}""");
        await service.Restart(settings => settings with { Content = art });
        await Wear(100000);
        Assert.Equal([100000], await Backs());

        // Without the content, the item is gone and nothing is worn. Ada then puts on a back that
        // the service has by itself. When the first item returns, its old mark must give way, or
        // two backs would be active at once.
        await service.Restart(settings => settings with { Content = null });
        Assert.Empty(await Backs());
        await Wear(1);
        await service.Restart(settings => settings with { Content = art });
        Assert.Equal([1], await Backs());

        Task Wear(long item) => ada.App.Call(InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = item }));

        async Task<IEnumerable<long>> Backs() => (await ada.App.Call(InventoryApi.GetUserInventoryItems))
            .Where(item => item.Active && item.InventoryItem!.Type == InventoryItemTypeDTO.Cardback).Select(item => item.InventoryItem!.Id);
    }

    [Theory]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Club","prise":5}""", "line 3, $[1].prise: This name means nothing")]
    [InlineData("""{"id":100001,"type":"card_back","description":"","contentKey":"Back_Club"}""", "line 3, $[1]: This is missing: 'name'")]
    [InlineData("""{"id":100001,"type":"hat","name":"B","description":"","contentKey":"Back_Club"}""", "line 3, $[1].type: The type can be card_back, ")]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Club","price":"5"}""", "numbers, true and false have no quotes")]
    [InlineData("""{"id":100001,"type":"table","name":"B","description":"","contentKey":"Back_Club"}""", "begin with \"Table_\"")]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Glub"}""", "item 100001: No catalog")]
    [InlineData("""{"id":100001,"type":"card_deck","name":"B","description":"","contentKey":"Front_Club"}""", "has \"Front_Club_Clubs_A\"")]
    [InlineData("""{"id":100000,"type":"card_back","name":"B","description":"","contentKey":"Back_Club"}""", "item 100000: There are two")]
    [InlineData("""{"id":8,"type":"card_back","name":"B","description":"","contentKey":"Back_Club"}""", "item 8: Ids before 100000")]
    [InlineData("""{"id":100001,"type":"avatar","name":"B","description":"","price":5,"contents":[100000]}""", "ids of avatars")]
    [InlineData("""{"id":100001,"type":"hard_coin","name":"B","description":"","start":"2026-01-02","end":"2026-01-01"}""", "before it begins")]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Club","end":"2026-01-01"}""", "Without a price")]
    [InlineData("""{"id":100001 "type":"avatar"}""", "line 3: A comma, a bracket or a straight quote (\") is missing or too many, here or just before: \"type\"")]
    public void A_mistake_is_told_with_its_place(string item, string told)
    {
        // The first item has no mistake of its own. Some cases need it: one uses its id a second
        // time, and another names it among the contents of an avatar set although it is a card
        // back.
        Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club","price":50}""", item);
        CheckMistake("items.json", told);
    }

    /// <summary>Apps show the usual art in place of what they can't load, also to users who have paid for it.</summary>
    [Theory]
    [InlineData("catalogs_linux.json", "{\n{", "catalogs_linux.json can't be read: line 2: ")]
    [InlineData("catalogs_linux.json", "\uFEFF{}", "Save the file as UTF-8 without BOM. Otherwise apps can't read it.")]
    [InlineData("catalogs_linux.json", """{"catalogs":[{"path":"cards\index.json"}]}""", "Write \"/\" in a path")]
    [InlineData("catalogs_linux.json", """{"catalogs":[{"active":true,"path":"card/index.json"}]}""", "card/index.json can't be read: ")]
    [InlineData("cards/index.json", """{"files":[{"name":"club.png","size":9,"keys":["Back_Club"]}}""", "cards/index.json can't be read: ")]
    [InlineData("cards/index.json", """{"files":[{"name":"club.png","size":9,"keys":[]}]}""", "\"club.png\" has no key")]
    [InlineData("cards/index.json", """{"files":[{"name":"../club.png","size":9,"keys":["Back_Club"]}]}""", "is no name of a file")]
    [InlineData("cards/index.json", """{"files":[{"name":"clu.png","size":9,"keys":["Back_Club"]}]}""", "cards/clu.png, which ")]
    [InlineData("cards/club.png", "Half", "says that club.png has 9 bytes, but it has 4")]
    [InlineData("catalogs_windows.json", """{"catalogs":[{"active":false,"path":"cards/index.json"}]}""", "catalogs_windows.json has \"Back_Club\"")]
    public void A_mistake_in_the_art_is_told_with_its_file(string file, string text, string told)
    {
        // The item is in order, so the message can come only from the art. Its key is looked up in
        // each list of catalogs, so a second list whose only catalog is not active is a mistake as
        // well.
        Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club","price":50}""");
        // Replaces a file from the constructor or adds a new one. "Half" has 4 bytes where the
        // index promises 9, as after a copy that broke off.
        File.WriteAllText(Path.Combine(folder, file), text);
        // The file named at the beginning of the message isn't always the one that was changed, so
        // only the folder is checked there, and the file by the text of the case.
        CheckMistake("", told);
    }

    [Fact]
    public void Art_that_the_service_may_not_read_is_named()
    {
        // As long as this handle is open, nobody else can open the picture, though it exists and
        // has the right size. There is no items.json, so art is checked even when nothing is sold.
        using var closed = File.Open(Path.Combine(folder, "cards", "club.png"), FileMode.Open, FileAccess.Read, FileShare.None);
        CheckMistake(Path.Combine("cards", "club.png"), "can't be read: ");
    }

    [Fact]
    public void A_folder_without_any_art_or_items_is_the_wrong_one()
    {
        // The picture and its index are still there, but without a list of catalogs nothing leads
        // to them. With no items either, the folder is refused instead of being taken for an empty
        // shop.
        File.Delete(Path.Combine(folder, "catalogs_linux.json"));
        CheckMistake("", "neither a list of catalogs");
    }

    [Fact]
    public async Task Art_elsewhere_on_the_web_is_left_to_the_apps()
    {
        File.WriteAllText(Path.Combine(folder, "catalogs_linux.json"), """{"catalogs":[{"active":true,"path":"https://art.example.org/index.json"}]}""");
        await using var service = await TestService.Start(Door.InProcess);
        // No index at hand has "Back_Far", which would be a mistake if all catalogs were local.
        // The test has no assertion: it fails if the restart throws.
        await service.Restart(settings => settings with
        {
            Content = Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Far","price":50}"""),
        });
    }

    private void CheckMistake(string file, string told)
    {
        // The constructor alone has to throw, before anything is started. The same folder serves
        // for the data and the content.
        var error = Assert.Throws<InvalidDataException>(() => new ZorvikService(new ServiceSettings(folder) { Content = folder }));
        // With an empty name, Path.Combine returns the folder itself. The beginning is compared
        // with the separators of the platform, and the rest with "/", so that the cases can be
        // written once for all platforms.
        Assert.StartsWith(Path.Combine(folder, file), error.Message);
        Assert.Contains(told, error.Message.Replace('\\', '/'));
    }

    /// <summary>Writes the items, and returns their folder.</summary>
    private string Write(params string[] items)
    {
        // Each call replaces the items from before. The line breaks are fixed and don't depend on
        // the platform, because the cases count lines.
        File.WriteAllText(Path.Combine(folder, "items.json"), $"[\n{string.Join(",\n", items)}\n]");
        return folder;
    }

    private void WriteIndex(string index) => File.WriteAllText(Path.Combine(folder, "cards", "index.json"), index);
}
