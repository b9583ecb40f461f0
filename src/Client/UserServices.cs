using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Client;

/// <summary>What there is once somebody is signed in: coins, things to own, goals and rankings.</summary>
internal sealed record UserServices(
    ApiClient Backend,
    UserManager Users,
    Inventory Inventory,
    StoreManager Listing,
    StoreService Store,
    Wallet Wallet,
    Checkout Checkout,
    EventManager Events,
    LeaderboardRankingHelper Rankings,
    IReadOnlyList<GamesData> Games)
{
    private const string SeenOffers = "SeenStoreItems.json";

    /// <param name="backend">Speaks for the user.</param>
    /// <param name="users">Knows who that is.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="ct">Ends the preparation.</param>
    public static async Task<UserServices> Create(ApiClient backend, UserManager users, string folder, CancellationToken ct)
    {
        IReadOnlyList<GamesData> games = [.. (await backend.Call(GameApi.GetGamesList)).Select(DtoExtensions.Convert)];
        var inventory = await Inventory.Create(backend, users, folder, ct);
        var listing = await StoreManager.Create(backend, ct);
        var wallet = new Wallet(users);
        return new UserServices(
            backend,
            users,
            inventory,
            listing,
            new StoreService(listing.StoreItems, new SeenItemsPersistence<string>(Path.Combine(folder, SeenOffers), users)),
            wallet,
            new Checkout(new CombinedWallet(new Dictionary<CostType, IWallet>
            {
                [CostType.HardCoin] = new HardcoinWallet(backend, wallet),
            }), inventory),
            new EventManager(backend, users, Icons.Trophy.Name),
            new LeaderboardRankingHelper(backend, users, () => games),
            games);
    }

    /// <summary>The backend's number of a game; 0 if it doesn't know the game.</summary>
    public long GetGameId(string gameCode) => Games.FirstOrDefault(game => game.GameCode == gameCode)?.GameId ?? 0;
}
