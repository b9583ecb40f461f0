using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Service.Tests;

/// <summary>An operator sells art of its own, some of it only for a time.</summary>
public sealed class HostItemsTests : IDisposable
{
    private const string Start = "2026-01-02", End = "2026-01-03T12:00:00Z";

    private readonly string folder = Directory.CreateTempSubdirectory("art").FullName;

    public HostItemsTests()
    {
        Directory.CreateDirectory(Path.Combine(folder, "cards"));
        File.WriteAllText(
            Path.Combine(folder, "cards", "index.json"), """{"files":[{"keys":["Back_Club","Back"]},{"keys":["Front_Club_Hearts_A"]},{"keys":["Avatar_Cat"]}]}""");
    }

    public void Dispose() => Directory.Delete(folder, recursive: true);

    [Theory]
    [InlineData(Door.InProcess)]
    [InlineData(Door.Http)]
    public async Task An_offer_holds_from_its_beginning_to_its_end(Door door)
    {
        await using var service = await TestService.Start(door);
        var ada = await service.Person();
        await service.Restart(settings => settings with
        {
            HostItems = Write(
                """{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club"}""",
                $$"""{"id":100001,"type":"avatar","name":"Cat","description":"","contentKey":"Avatar_Cat","price":50,"start":"{{Start}}","end":"{{End}}"}""",
                $$"""{"id":100002,"type":"hard_coin","name":"Feast","description":"","price":15,"amount":40,"start":"{{Start}}","end":"{{End}}"}""",
                """{"id":100003,"type":"hard_coin","name":"Hoard","description":"","price":300,"amount":400}"""),
        });
        Assert.Empty(await Offers());
        Assert.Equal("NOT_FOUND", await TestService.Refusal(Buy(100001)));

        service.Time.Advance(24 * 3600);
        Assert.Equal([100001, 100002], await Offers());
        await Buy(100002);
        Assert.Equal("NOT_ENOUGH_COINS", await TestService.Refusal(Buy(100003)));
        service.Time.Advance(24 * 3600);
        await Buy(100002);
        // The offer lasts two days, so the coins aren't listed as coming back tomorrow.
        Assert.DoesNotContain(await ada.App.Call(StoreApi.GetStoreItems), offer => offer.Id == 100002);
        Assert.Equal([100001], await Offers());
        await Buy(100001);

        service.Time.Advance(12 * 3600);
        Assert.Empty(await Offers());
        Assert.Equal("OFFER_ENDED", await TestService.Refusal(Buy(100002)));
        Assert.Equal("OFFER_ENDED", await TestService.Refusal((await service.Person()).App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = 100001 }))));
        Assert.Equal(250, (await ada.App.Call(UserApi.GetCurrentUser)).UserCurrencies!.HardCoins);

        // An item without a price belongs to all users, also to those from before.
        await ada.App.Call(InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = 100000 }));
        var owned = (await ada.App.Call(InventoryApi.GetUserInventoryItems)).Where(item => item.InventoryItem!.Id >= 100000);
        Assert.Equal([("Club", true), ("Cat", false)], owned.Select(item => (item.InventoryItem!.Name!, item.Active)));

        // Coins that were taken are no longer offered today.
        async Task<IEnumerable<long>> Offers() =>
            (await ada.App.Call(StoreApi.GetStoreItems)).Where(offer => offer.Id >= 100000 && offer.End == new DateTime(2026, 1, 3, 12, 0, 0))
                .Select(offer => offer.Id);

        Task Buy(long offer) => ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = offer }));
    }

    [Fact]
    public async Task Coins_with_a_price_are_paid_once_however_many_apps_ask_for_them_together()
    {
        await using var service = await TestService.Start(Door.InProcess);
        await service.Restart(settings => settings with
        {
            HostItems = Write("""{"id":100000,"type":"hard_coin","name":"Hoard","description":"","price":200,"amount":500}"""),
        });
        var ada = await service.Person();
        var outcomes = await Task.WhenAll(Enumerable.Range(0, 8).Select(_ =>
            Record.ExceptionAsync(() => Task.Run(() => ada.App.Call(StoreApi.BuyStoreItem.With(new() { StoreItemId = 100000 })))).AsTask()));
        Assert.Single(outcomes, outcome => outcome is null);
        Assert.Equal(550, (await ada.App.Call(UserApi.GetCurrentUser)).UserCurrencies!.HardCoins);
    }

    [Fact]
    public async Task An_item_that_was_taken_away_and_is_back_is_not_worn_beside_another_of_its_kind()
    {
        await using var service = await TestService.Start(Door.InProcess);
        var ada = await service.Person();
        var file = Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club"}""");
        await service.Restart(settings => settings with { HostItems = file });
        await Wear(100000);
        Assert.Equal([100000], await Backs());

        await service.Restart(settings => settings with { HostItems = null });
        Assert.Empty(await Backs());
        await Wear(1);
        await service.Restart(settings => settings with { HostItems = file });
        Assert.Equal([1], await Backs());

        Task Wear(long item) => ada.App.Call(InventoryApi.ActivateInventoryItem.With(new() { InventoryItemId = item }));

        async Task<IEnumerable<long>> Backs() => (await ada.App.Call(InventoryApi.GetUserInventoryItems))
            .Where(item => item.Active && item.InventoryItem!.Type == InventoryItemTypeDTO.Cardback).Select(item => item.InventoryItem!.Id);
    }

    [Theory]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Club","prise":5}""", "line 3, $[1].prise: ")]
    [InlineData("""{"id":100001,"type":"hat","name":"B","description":"","contentKey":"Back_Club"}""", "line 3, $[1].type: ")]
    [InlineData("""{"id":100001,"type":"table","name":"B","description":"","contentKey":"Back_Club"}""", "begin with \"Table_\"")]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Glub"}""", "item 100001: No catalog")]
    [InlineData("""{"id":100001,"type":"card_deck","name":"B","description":"","contentKey":"Front_Club"}""", "has \"Front_Club_Clubs_A\"")]
    [InlineData("""{"id":100000,"type":"card_back","name":"B","description":"","contentKey":"Back_Club"}""", "item 100000: There are two")]
    [InlineData("""{"id":8,"type":"card_back","name":"B","description":"","contentKey":"Back_Club"}""", "item 8: Ids before 100000")]
    [InlineData("""{"id":100001,"type":"avatar","name":"B","description":"","price":5,"contents":[100000]}""", "ids of avatars")]
    [InlineData("""{"id":100001,"type":"hard_coin","name":"B","description":"","start":"2026-01-02","end":"2026-01-01"}""", "before it begins")]
    [InlineData("""{"id":100001,"type":"card_back","name":"B","description":"","contentKey":"Back_Club","end":"2026-01-01"}""", "Without a price")]
    public void A_mistake_is_told_with_its_place(string item, string told)
    {
        var file = Write("""{"id":100000,"type":"card_back","name":"Club","description":"","contentKey":"Back_Club","price":50}""", item);
        var error = Assert.Throws<InvalidDataException>(() => new ZorvikService(new ServiceSettings(folder) { HostItems = file }));
        Assert.StartsWith(file, error.Message);
        Assert.Contains(told, error.Message);
    }

    private string Write(params string[] items)
    {
        var file = Path.Combine(folder, "items.json");
        File.WriteAllText(file, $"[\n{string.Join(",\n", items)}\n]");
        return file;
    }
}
