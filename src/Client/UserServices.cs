using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Client;

/// <summary>What there is once somebody is signed in: coins, things to own, goals and rankings.</summary>
internal sealed record UserServices(
    ApiClient Backend,
    UserManager Users,
    Inventory Inventory,
    StoreManager Listing,
    SeenItemsPersistence<string> SeenOffers,
    Wallet Wallet,
    Checkout Checkout,
    EventManager Events,
    LeaderboardRankingHelper Rankings,
    GameCatalogManager Catalog)
{
    private const string SeenOffersFile = "SeenStoreItems.json";

    /// <exception cref="HttpRequestException">Nobody is signed in yet, for want of a connection.</exception>
    public static UserServices Current => DI.Get<Task<UserServices>>() is { IsCompletedSuccessfully: true } user
        ? user.Result
        : throw new HttpRequestException("Nobody is signed in yet.");

    public IReadOnlyList<GamesData> Games => Catalog.GameList;

    /// <param name="backend">Speaks for the user.</param>
    /// <param name="users">Knows who that is.</param>
    /// <param name="catalog">Has the games, or gets them now.</param>
    /// <param name="folder">Where the app keeps its files.</param>
    /// <param name="ct">Ends the preparation.</param>
    public static async Task<UserServices> Create(
        ApiClient backend, UserManager users, GameCatalogManager catalog, string folder, CancellationToken ct)
    {
        await catalog.Refresh();
        // The last that can fail: it listens to the user, and would go on with that.
        var inventory = await Inventory.Create(backend, users, folder, ct);
        var wallet = new Wallet(users);
        var purse = new CombinedWallet(new Dictionary<CostType, IWallet> { [CostType.HardCoin] = new HardcoinWallet(backend, wallet) });
        return new UserServices(
            backend,
            users,
            inventory,
            new StoreManager(backend),
            new SeenItemsPersistence<string>(Path.Combine(folder, SeenOffersFile), users),
            wallet,
            new Checkout(purse, inventory),
            new EventManager(backend, users, Icons.Trophy.Name),
            new LeaderboardRankingHelper(backend, users, () => catalog.GameList),
            catalog);
    }

    /// <summary>The backend's number of a game; 0 if it doesn't know the game.</summary>
    public long GetGameId(string gameCode) => Games.FirstOrDefault(game => game.GameCode == gameCode)?.GameId ?? 0;
}
