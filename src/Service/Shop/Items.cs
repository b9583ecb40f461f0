using Dapper;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>What people own, and what of it they play with.</summary>
internal static class Items
{
    /// <summary>To a new user.</summary>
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

    /// <summary>People play with one item of each kind.</summary>
    public static void Activate(Call call, long userId, Item item)
    {
        if (!IsOwned(call, userId, item))
            throw new Refusal("NOT_OWNED", "Only what is owned can be used.");
        var kind = call.Stock.Items.Where(other => other.Type == item.Type).Select(other => other.Id);
        call.Data.Execute(
            """
            UPDATE user_item SET active = 0 WHERE user_id = @userId AND item_id IN @kind;
            INSERT INTO user_item (user_id, item_id, amount, active) VALUES (@userId, @Id, 1, 1) ON CONFLICT DO UPDATE SET active = 1
            """,
            new { userId, item.Id, kind });
    }
}
