/*
 * Joins the catalogue, which is read once and kept in memory, with the rows that say what each
 * user owns. New users get a row for each entry with an amount above 0; reading an inventory looks
 * its rows up by item id.
 */
using Dapper;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>What can be owned, and what everybody has from the start. All of it stands in items.json.</summary>
internal static class Items
{
    private static readonly List<UserInventoryItemDTO> All =
        (List<UserInventoryItemDTO>)RecordJson.Read(Packaged.Bytes("service/items.json"), typeof(List<UserInventoryItemDTO>))!;

    /// <summary>
    /// Must stay below the list, as static fields are set in the order of the text. Two entries
    /// with the same id would throw here.
    /// </summary>
    private static readonly Dictionary<long, InventoryItemDTO> ById =
        All.Select(item => item.InventoryItem!).ToDictionary(item => item.Id);

    /// <summary>To a new user.</summary>
    public static void GiveFirst(Call call, long userId) => call.Data.Execute(
        "INSERT INTO user_item (user_id, item_id, amount, active) VALUES (@userId, @Id, @Amount, @Active)",
        All.Where(item => item.Amount > 0).Select(item => new { userId, item.InventoryItem!.Id, item.Amount, item.Active }));

    /// <summary>
    /// Rows whose item is no longer in the catalogue are left out but stay in the table.
    /// </summary>
    public static List<UserInventoryItemDTO> Of(Call call, long userId) =>
    [
        .. call.Data.Query<(long Id, int Amount, bool Active)>(
                "SELECT item_id, amount, active FROM user_item WHERE user_id = @userId ORDER BY item_id", new { userId })
            .Where(owned => ById.ContainsKey(owned.Id))
            .Select(owned => new UserInventoryItemDTO { InventoryItem = ById[owned.Id], Amount = owned.Amount, Active = owned.Active }),
    ];
}
