using Dapper;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>Sells for coins: each item once, and coins once a week, since they bring more than they cost.</summary>
internal static class Store
{
    private const int SecondsBetweenCoins = 7 * 24 * 3600;

    public static readonly List<StoreItemDTO> Offers =
    [
        .. Items.All.Where(item => item.Price > 0).Select((item, index) => new StoreItemDTO
        {
            Id = item.Id,
            // Both lists have the same names.
            Type = Enum.Parse<StoreItemTypeDTO>($"{item.Type}"),
            PaymentType = PaymentTypeDTO.Hardcoin,
            Name = item.Name,
            Description = item.Description,
            ImageUrl = item.Tier ?? item.ContentKey,
            Index = index,
            HardCoins = item.Price,
            InventoryItems = [new() { InventoryItem = item.Record, Amount = item.Amount }],
        }),
    ];

    public static void Buy(Call call, long userId, long offerId)
    {
        var item = Items.Get(offerId);
        if (item.Price == 0 || (!item.IsCoins && Items.IsOwned(call, userId, item)))
            throw new Refusal("ALREADY_OWNED", "This is yours already.");
        if (item.IsCoins)
            NoteCoins(call, userId, offerId);
        if (call.Data.Execute(
            "UPDATE user SET hard_coins = hard_coins - @Price WHERE id = @userId AND hard_coins >= @Price", new { userId, item.Price }) == 0)
            throw new Refusal("NOT_ENOUGH_COINS", "There are not enough coins for this.");
        if (item.IsCoins)
            Pay(call, userId, item.Amount);
        else
            Items.Give(call, userId, item);
    }

    public static void Pay(Call call, long userId, int coins) =>
        call.Data.Execute("UPDATE user SET hard_coins = hard_coins + @coins WHERE id = @userId", new { userId, coins });

    private static void NoteCoins(Call call, long userId, long offerId)
    {
        if (call.Data.Execute(
            """
            INSERT INTO coin_purchase (user_id, offer_id, bought_at) VALUES (@userId, @offerId, @Now)
            ON CONFLICT DO UPDATE SET bought_at = @Now WHERE bought_at <= @Now - @SecondsBetweenCoins
            """,
            new { userId, offerId, call.Now, SecondsBetweenCoins }) == 0)
            throw new Refusal("SOLD_OUT", "These coins can be had once a week.");
    }
}
