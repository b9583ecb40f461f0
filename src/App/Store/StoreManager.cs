using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Store;

/// <summary>Reads the backend's offers. A failure is thrown.</summary>
public sealed class StoreManager(ApiClient backend)
{
    /// <summary>The categories of made-up limited offers, and the time until they end.</summary>
    private static readonly (ItemType Type, TimeSpan Time)[] Deals =
    [
        (ItemType.Front, Seconds(30)), (ItemType.Front, Seconds(30, days: 1)),
        (ItemType.Back, Seconds(30)), (ItemType.Back, Seconds(30, days: 1)),
        (ItemType.Table, Seconds(30)), (ItemType.Table, Seconds(30, days: 1)),
        (ItemType.HardCoin, Seconds(30)), (ItemType.HardCoin, Seconds(30, days: 1)),
        (ItemType.Back, Seconds(30, hours: 1)),
    ];

    private readonly AnswerOrder answers = new();

    /// <summary>Null until the backend has answered.</summary>
    private IReadOnlyList<StoreItem>? offers;

    /// <summary>In the backend's order; empty until the backend has answered.</summary>
    public IEnumerable<StoreItem> StoreItems =>
        FeatureFlags.Enabled(FeatureFlagsConstants.StoreFakeLimitedOfferDeals) ? FakeLimitedOfferDeals() : offers ?? [];

    public static async Task<StoreManager> Create(ApiClient backend, CancellationToken ct)
    {
        var manager = new StoreManager(backend);
        await manager.Initialize(ct);
        return manager;
    }

    /// <summary>Reads the offers, unless they were read before.</summary>
    public Task Initialize(CancellationToken ct) => offers is null ? Refresh(ct) : Task.CompletedTask;

    public async Task Refresh(CancellationToken ct)
    {
        offers = null;
        ct.ThrowIfCancellationRequested();
        var question = answers.Ask();
        var listed = await backend.Call(StoreApi.GetStoreItems);
        if (answers.IsNews(question))
            offers = [.. listed.Select(ToStoreItem)];
    }

    private static StoreItem ToStoreItem(StoreItemDTO item)
    {
        var offer = new StoreItem(
            $"{item.Id}",
            item.ImageUrl,
            item.Name ?? "",
            ItemTypeHelper.ToItemType(item.Type),
            CostGenerator.CreateCost(item),
            (item.InventoryItems ?? []).Convert(),
            item.Index,
            item.End.InUtc());
        // The backend lists coins that can't be had now only if they come back.
        offer.ComesBack = offer is { IsCoins: true, IsExpired: true };
        return offer;
    }

    private static TimeSpan Seconds(int seconds, int days = 0, int hours = 0) => new(days, hours, 0, seconds);

    /// <summary>Gives some of the offers an early end, to test how the store shows limited offers. These stand last.</summary>
    private List<StoreItem> FakeLimitedOfferDeals()
    {
        var rest = (offers ?? []).ToList();
        var deals = new List<StoreItem>();
        foreach (var (type, time) in Deals)
        {
            var place = rest.FindIndex(item => item.Type == type);
            if (place < 0)
                continue;
            deals.Add(rest[place].Copy() with { Name = $"{rest[place].Name} (LOD)", End = Clock.UtcNow.UtcDateTime + time });
            rest.RemoveAt(place);
        }
        return [.. rest, .. deals];
    }
}
