namespace Tavorin.Zorvik.Service.Shop;

/// <summary>The items that users can own, and the offers in the store.</summary>
/// <param name="lines">The lines of items.json, each with an id of its own.</param>
internal sealed class Stock(IReadOnlyList<Item> lines)
{
    /// <summary>The items and offers that come with the program.</summary>
    public static readonly Stock Packaged = new(DataFile.Read<Item>("items.json"));

    private readonly Dictionary<long, Item> byId = lines.ToDictionary(item => item.Id);

    public IReadOnlyList<Item> Lines => lines;

    /// <summary>The items that users can own.</summary>
    public IReadOnlyList<Item> Items { get; } = [.. lines.Where(item => item.ContentKey is not null)];

    /// <summary>The lines that are sold or given away, some of them only for a time.</summary>
    public IReadOnlyList<Item> Offers { get; } = [.. lines.Where(item => item.IsCoins ? !item.Worn : item.Price > 0)];

    /// <summary>The coins of a new user.</summary>
    public int FirstCoins { get; } = lines.Where(item => item is { IsCoins: true, Worn: true }).Sum(item => item.Amount);

    public Item? Find(long id) => byId.GetValueOrDefault(id);

    public Item Get(long id) => Find(id) ?? throw Refusal.NotFound;

    /// <summary>The items that the buyer of an offer gets.</summary>
    public IEnumerable<Item> ThingsOf(Item offer) => offer.Contents?.Select(Get) ?? [offer];
}
