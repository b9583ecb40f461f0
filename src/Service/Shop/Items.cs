using Dapper;

namespace Tavorin.Zorvik.Service.Shop;

/// <summary>A line of items.json: something that can be owned, several of these together, or coins as a present.</summary>
/// <param name="Id">Stands in the database, so it never changes.</param>
/// <param name="Type">What it is.</param>
/// <param name="Name">What the store calls it.</param>
/// <param name="Description">A few words about it.</param>
/// <param name="ContentKey">Its art in the app.</param>
/// <param name="Price">In hard coins. What costs nothing belongs to everybody from the start, except coins.</param>
/// <param name="Worn">Whether everybody begins to play with it. Such coins are those of a new user.</param>
/// <param name="Tier">How splendid the store shows coins.</param>
/// <param name="Amount">How many coins.</param>
/// <param name="Contents">The ids of what is sold together under this name.</param>
internal sealed record Item(
    long Id, InventoryItemTypeDTO Type, string Name, string Description, string? ContentKey = null,
    int Price = 0, bool Worn = false, string? Tier = null, int Amount = 1, IReadOnlyList<long>? Contents = null)
{
    public InventoryItemDTO Record { get; } =
        new() { Id = Id, Type = Type, Name = Name, Description = Description, RemoteContentUrl = ContentKey };

    public bool IsCoins => Type == InventoryItemTypeDTO.Hardcoin;

    /// <summary>What the buyer gets.</summary>
    public IEnumerable<Item> Things => Contents?.Select(Items.Get) ?? [this];
}

/// <summary>What people own, and what of it they play with.</summary>
internal static class Items
{
    public static readonly IReadOnlyList<Item> Lines = DataFile.Read<Item>("items.json");

    /// <summary>What can be owned.</summary>
    public static readonly IReadOnlyList<Item> All = [.. Lines.Where(item => item.ContentKey is not null)];

    private static readonly Dictionary<long, Item> ById = Lines.ToDictionary(item => item.Id);

    public static Item Get(long id) => ById.GetValueOrDefault(id) ?? throw Refusal.NotFound;

    /// <summary>To a new user.</summary>
    public static void GiveFirst(Call call, long userId)
    {
        foreach (var item in All.Where(item => item.Price == 0))
            Give(call, userId, item, item.Worn);
        Store.Pay(call, userId, Lines.Where(item => item is { IsCoins: true, Worn: true }).Sum(item => item.Amount));
    }

    public static void Give(Call call, long userId, Item item, bool active = false) => call.Data.Execute(
        "INSERT INTO user_item (user_id, item_id, amount, active) VALUES (@userId, @Id, 1, @active)", new { userId, item.Id, active });

    public static bool IsOwned(Call call, long userId, Item item) => call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM user_item WHERE user_id = @userId AND item_id = @Id)", new { userId, item.Id });

    public static List<UserInventoryItemDTO> Of(Call call, long userId) =>
    [
        .. call.Data.Query<(long Id, int Amount, bool Active)>(
                "SELECT item_id, amount, active FROM user_item WHERE user_id = @userId ORDER BY item_id", new { userId })
            .Where(owned => ById.ContainsKey(owned.Id))
            .Select(owned => new UserInventoryItemDTO
            {
                InventoryItem = ById[owned.Id].Record,
                Amount = owned.Amount,
                Active = owned.Active,
            }),
    ];

    /// <summary>People play with one item of each kind.</summary>
    public static void Activate(Call call, long userId, Item item)
    {
        if (!IsOwned(call, userId, item))
            throw new Refusal("NOT_OWNED", "Only what is owned can be used.");
        var kind = All.Where(other => other.Type == item.Type).Select(other => other.Id);
        call.Data.Execute(
            "UPDATE user_item SET active = (item_id = @Id) WHERE user_id = @userId AND item_id IN @kind", new { userId, item.Id, kind });
    }
}
