/*
 * Checks the rules that a single store offer follows: what price or state it shows, when it ends
 * or comes back, which category it falls in and whether it can be equipped. Offer builds the
 * items, and the tests change them through record copies or Purchase(). Ends are set relative to
 * the loop's clock, so stepping the loop lets days go by. The tests of end dates and of payment
 * types start one stage earlier, from the data that the backend sends.
 */
using System.Net;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Backend.Tests;
using static Tavorin.Zorvik.Backend.InventoryItemType;

namespace Tavorin.Zorvik.App.Tests.Store;

public sealed class StoreItemTests : LoopTest
{
    /// <summary>
    /// Flags are static state, so whatever an earlier test enabled would still hold here without
    /// this reset.
    /// </summary>
    public StoreItemTests() => FeatureFlags.SetEnabledFlags([]);

    /// <summary>The days from now until an offer ends.</summary>
    [Theory]
    [InlineData(31.0, false, false, false, "80")]
    [InlineData(29.9, true, false, false, "80")]
    [InlineData(-1.0, true, false, false, "cost.expired.description")]
    [InlineData(-1.0, true, true, false, "cost.owned.description")]
    [InlineData(-1.0, true, true, true, "cost.equipped.description")]
    [InlineData(null, false, false, false, "80")]
    public void Offers_that_are_owned_or_have_ended_show_no_price(double? days, bool limited, bool owned, bool equipped, string shown)
    {
        // Without a number of days the end is the default DateTime, which counts as an offer that
        // never ends.
        var end = days is null ? default : Clock.UtcNow.UtcDateTime.AddDays(days.Value);
        // Equipped wins over owned and owned over expired: an offer that ended a day ago and is
        // owned shows the owned text. The rows also place the limit for a limited offer between
        // 29.9 and 31 days.
        var item = Offer(ItemType.Back, CardBack) with { End = end, Owned = owned, Equipped = equipped };
        shown = shown.Localise();
        Assert.Equal((limited, shown), (item.IsLimitedOffer, item.Cost.Display));
        // A copy keeps the cost that the offer had when it was copied.
        Assert.Equal(shown, (item.Copy() with { End = default, Owned = false }).Cost.Display);
    }

    [Fact]
    public void Coins_that_were_taken_are_an_offer_like_any_other_the_next_day()
    {
        var coins = Offer(ItemType.HardCoin);
        coins.Purchase();
        Assert.Equal((true, true), (coins.IsExpired, coins.IsLimitedOffer));
        // Purchase() notes in End that the coins were taken, so moving End back by a day has the
        // same effect as waiting for a day.
        coins.End = coins.End.AddDays(-1);
        Assert.Equal((false, false, "80"), (coins.IsExpired, coins.IsLimitedOffer, coins.Cost.Display));
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(2, true)]
    public void Coins_of_a_limited_offer_come_back_until_its_last_day(int days, bool expected)
    {
        // The end falls on a midnight. With 1 day the offer is over at the next one, so coins
        // taken today stay away; with 2 days they can be taken again tomorrow.
        var coins = Offer(ItemType.HardCoin) with { End = Clock.UtcNow.UtcDateTime.Date.AddDays(days) };
        coins.Purchase();
        Assert.Equal((true, expected), (coins.IsExpired, coins.ComesBack));
        Loop.Step(24 * 3600, frame: 3600);
        Assert.Equal(!expected, coins.IsExpired);
    }

    /// <summary>
    /// Two card backs turn a pack into a Back, while two emotes are reported as Emote but leave it
    /// a Pack. The order of the content counts too: None before Avatar is told as Avatar, but None
    /// after Table as Mixed.
    /// </summary>
    [Theory]
    [InlineData(ItemType.Pack, ItemType.Back, "CardBack", CardBack, CardBack)]
    [InlineData(ItemType.Pack, ItemType.Pack, "Mixed", CardBack, InventoryItemType.Table)]
    [InlineData(ItemType.Pack, ItemType.Pack, "Emote", Emote, Emote)]
    [InlineData(ItemType.Pack, ItemType.Pack, "None")]
    [InlineData(ItemType.Avatar, ItemType.Avatar, "Avatar", None, Avatar)]
    [InlineData(ItemType.Table, ItemType.Table, "Mixed", InventoryItemType.Table, None)]
    public void A_pack_with_items_of_one_kind_is_in_their_category(ItemType type, ItemType heading, string told, params InventoryItemType[] content)
    {
        var item = Offer(type, content);
        ZORAnalytics.BuyCancelled(item, isGuest: true, wasNative: false);
        Assert.Equal(heading, ItemTypeHelper.GetReoccurringType(item));
        // The store_item_type is HardCoin in each case although no row has an item of that type;
        // the offers are all priced in hard coins.
        Assert.Contains(
            "[ZOR-ANALYTICS] store_item_buy_cancelled store_item_id=8, name=Ruby, store_item_type=HardCoin, " +
            $"store_inner_item_type={told}, is_guest=yes, step=custom",
            Logged);
    }

    [Theory]
    [InlineData(ItemType.Back, 1, true)]
    [InlineData(ItemType.Back, 2, false)]
    [InlineData(ItemType.Pack, 1, false)]
    [InlineData(ItemType.HardCoin, 1, false)]
    public void Single_items_can_be_equipped_in_the_store(ItemType type, int content, bool expected)
    {
        var item = Offer(type, [.. Enumerable.Repeat(CardBack, content)]);
        Assert.False(item.CanBeEquipped);
        item.Purchase();
        Assert.Equal(expected, item.CanBeEquipped);
        // The flag is read when CanBeEquipped is asked, so it also affects an item that was bought
        // before.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.StoreEquipNowDisabled]);
        Assert.False(item.CanBeEquipped);
    }

    [Theory]
    [InlineData("2030-01-01T02:00:00+02:00", 2030)]
    [InlineData("2030-01-01T00:00:00", 2030)]
    [InlineData("0001-01-01T00:00:00+00:00", 1)]
    [InlineData("0001-01-01T00:00:00", 1)]
    public void An_offer_ends_at_the_same_time_everywhere(string sent, int year)
    {
        // 02:00 at +02:00 is midnight in UTC, and a time without an offset is read as UTC as well.
        // An end in year 1 must not make the offer expired.
        var backend = new Recorder { Reply = _ => (HttpStatusCode.OK, $$"""[{"id":8,"type":"card_back","end":"{{sent}}"}]""") };
        var item = Loop.RunUntilEnd(StoreManager.Create(backend.Client(), default)).StoreItems.Single();
        // Comparing two DateTime values ignores their Kind, so Kind is checked on its own.
        Assert.Equal((new DateTime(year, 1, 1), DateTimeKind.Utc, false), (item.End, item.End.Kind, item.IsExpired));
    }

    [Fact]
    public void An_offer_that_does_not_cost_coins_has_no_price()
    {
        // The payment type decides: the 7 soft coins do not become a price.
        var cost = CostGenerator.CreateCost(new StoreItemDTO { PaymentType = PaymentTypeDTO.Softcoin, SoftCoins = 7 });
        Assert.Equal(CostType.Invalid, cost.Type);
    }

    /// <summary>
    /// Makes an offer with id 8 for 80 coins, with one content entry for each kind given and in the
    /// same order. Without kinds the content is empty.
    /// </summary>
    private static StoreItem Offer(ItemType type, params InventoryItemType[] content) => new(
        "8", null, "Ruby", type, CostGenerator.CreateHardCoin(8, 80),
        [.. content.Select(kind => new StoreInventoryItemData(new InventoryItemData(1, "", "", null, kind), 1))]);
}
