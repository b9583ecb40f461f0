using Dapper;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>Sells each item once, for coins. Coins themselves can be had once a day, most of them as a present.</summary>
internal static class Store
{
    /// <summary>Whether coins were taken on the day of "@Now". A later day was stored while the clock was ahead, and doesn't count.</summary>
    private const string IsOfToday = "bought_at / 86400 = @Now / 86400";

    /// <summary>The offers as a user sees them. Coins that the user has taken today are an offer that has ended.</summary>
    public static List<StoreItemDTO> OffersFor(Call call, long userId)
    {
        var taken = call.Data.Query<long>($"SELECT offer_id FROM coin_purchase WHERE user_id = @userId AND {IsOfToday}", new { userId, call.Now })
            .ToHashSet();
        var (now, today) = (Call.Date(call.Now), Call.Date(Goal.DayOf(call.Now)));
        return
        [
            .. call.Stock.Offers.Where(IsOffered).Select((item, index) => new StoreItemDTO
            {
                Id = item.Id,
                // Both enumerations have the same names.
                Type = item.Contents is null ? Enum.Parse<StoreItemTypeDTO>($"{item.Type}") : StoreItemTypeDTO.Pack,
                PaymentType = PaymentTypeDTO.Hardcoin,
                Name = item.Name,
                Description = item.Description,
                ImageUrl = item.Tier ?? item.ContentKey,
                Index = index,
                HardCoins = item.Price,
                InventoryItems = [.. call.Stock.ThingsOf(item).Select(thing => new StoreItemInventoryItemDTO
                {
                    InventoryItem = thing.Record,
                    Amount = thing.Amount,
                })],
                End = taken.Contains(item.Id) ? today : item.End ?? default,
            }),
        ];

        bool IsOffered(Item item) => item.HasBegun(now) && !item.HasEnded(taken.Contains(item.Id) ? today.AddDays(1) : now);
    }

    public static void Buy(Call call, long userId, long offerId)
    {
        var (item, now) = (call.Stock.Get(offerId), Call.Date(call.Now));
        if (!item.HasBegun(now))
            throw Refusal.NotFound;
        if (item.HasEnded(now))
            throw new Refusal("OFFER_ENDED", "This is no longer offered.");
        var isOffered = call.Stock.Offers.Contains(item);
        if (item.IsCoins && isOffered)
        {
            NoteCoins(call, userId, offerId);
            Charge(call, userId, item);
            Note(call, userId, $"got {item.Amount} coins (offer {item.Id}) for {item.Price}", Pay(call, userId, item.Amount));
            return;
        }
        var missing = call.Stock.ThingsOf(item).Where(thing => !Items.IsOwned(call, userId, thing)).ToList();
        if (missing.Count == 0 || !isOffered)
            throw new Refusal("ALREADY_OWNED", "This is yours already.");
        var balance = Charge(call, userId, item);
        missing.ForEach(thing => Items.Give(call, userId, thing));
        Note(call, userId, $"bought \"{item.Name}\" (offer {item.Id}) for {item.Price}", balance);
    }

    /// <summary>Gives a user coins, and answers how many the user has now.</summary>
    public static int Pay(Call call, long userId, int coins) => call.Data.ExecuteScalar<int>(
        "UPDATE user SET hard_coins = hard_coins + @coins WHERE id = @userId RETURNING hard_coins", new { userId, coins });

    /// <summary>Logs a change of a user's coins once it is saved, so that the operator can answer a user who misses some.</summary>
    public static void Note(Call call, long userId, string what, int balance) =>
        call.Afterwards(() => Log.Info($"[Store] User {userId} {what}, and has {balance} now."));

    private static int Charge(Call call, long userId, Item item) => call.Data.ExecuteScalar<int?>(
        "UPDATE user SET hard_coins = hard_coins - @Price WHERE id = @userId AND hard_coins >= @Price RETURNING hard_coins",
        new { userId, item.Price }) ?? throw new Refusal("NOT_ENOUGH_COINS", "There are not enough coins for this.");

    private static void NoteCoins(Call call, long userId, long offerId)
    {
        if (call.Data.Execute(
            $"""
            INSERT INTO coin_purchase (user_id, offer_id, bought_at) VALUES (@userId, @offerId, @Now)
            ON CONFLICT DO UPDATE SET bought_at = @Now WHERE NOT {IsOfToday}
            """,
            new { userId, offerId, call.Now }) == 0)
            throw new Refusal("SOLD_OUT", "These coins can be had once a day.");
    }
}
