namespace Tavorin.Zorvik.Service.Shop;

/// <summary>What there is to own and to buy.</summary>
/// <param name="lines">Those of items.json, each with an id of its own.</param>
internal sealed class Stock(IReadOnlyList<Item> lines)
{
    /// <summary>What comes with the program.</summary>
    public static readonly Stock Packaged = new(DataFile.Read<Item>("items.json"));

    private readonly Dictionary<long, Item> byId = lines.ToDictionary(item => item.Id);

    public IReadOnlyList<Item> Lines => lines;

    /// <summary>What can be owned.</summary>
    public IReadOnlyList<Item> Items { get; } = [.. lines.Where(item => item.ContentKey is not null)];

    /// <summary>What is sold or given away, some of it only for a time.</summary>
    public IReadOnlyList<Item> Offers { get; } = [.. lines.Where(item => item.IsCoins ? !item.Worn : item.Price > 0)];

    /// <summary>What a new user has to spend.</summary>
    public int FirstCoins { get; } = lines.Where(item => item is { IsCoins: true, Worn: true }).Sum(item => item.Amount);

    public Item? Find(long id) => byId.GetValueOrDefault(id);

    public Item Get(long id) => Find(id) ?? throw Refusal.NotFound;

    /// <summary>What the buyer of an offer gets.</summary>
    public IEnumerable<Item> ThingsOf(Item offer) => offer.Contents?.Select(Get) ?? [offer];
}
