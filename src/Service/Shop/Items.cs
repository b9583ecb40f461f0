using Dapper;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>The items that users own, and those that they play with.</summary>
internal static class Items
{
    /// <summary>Gives a new user the first items and coins.</summary>
    public static void GiveFirst(Call call, long userId)
    {
        foreach (var item in call.Stock.Items.Where(item => item.Worn))
            Give(call, userId, item, active: true);
        Store.Pay(call, userId, call.Stock.FirstCoins);
    }

    public static void Give(Call call, long userId, Item item, bool active = false) => call.Data.Execute(
        "INSERT INTO user_item (user_id, item_id, amount, active) VALUES (@userId, @Id, 1, @active)", new { userId, item.Id, active });

    public static bool IsOwned(Call call, long userId, Item item) => item.IsFree || call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM user_item WHERE user_id = @userId AND item_id = @Id)", new { userId, item.Id });

    public static List<UserInventoryItemDTO> Of(Call call, long userId)
    {
        var owned = call.Data.Query<(long Id, bool Active)>("SELECT item_id, active FROM user_item WHERE user_id = @userId", new { userId })
            .ToDictionary(item => item.Id, item => item.Active);
        return
        [
            .. call.Stock.Items.Where(item => item.IsFree || owned.ContainsKey(item.Id)).OrderBy(item => item.Id)
                .Select(item => new UserInventoryItemDTO { InventoryItem = item.Record, Amount = 1, Active = owned.GetValueOrDefault(item.Id) }),
        ];
    }

    /// <summary>Lets a user play with an item, in place of the others of its kind.</summary>
    public static void Activate(Call call, long userId, Item item)
    {
        if (!IsOwned(call, userId, item))
            throw new Refusal("NOT_OWNED", "Only what is owned can be used.");
        // This also switches off items of this kind that the operator has removed.
        var otherKinds = call.Stock.Items.Where(other => other.Type != item.Type).Select(other => other.Id);
        call.Data.Execute(
            """
            UPDATE user_item SET active = 0 WHERE user_id = @userId AND item_id NOT IN @otherKinds;
            INSERT INTO user_item (user_id, item_id, amount, active) VALUES (@userId, @Id, 1, 1) ON CONFLICT DO UPDATE SET active = 1
            """,
            new { userId, item.Id, otherKinds });
    }
}
