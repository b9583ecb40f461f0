using Tavorin.Nimbrel.Container;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Client;

/// <summary>Waits a moment for whoever is about to be signed in. Null if that is nobody.</summary>
internal delegate Task<UserServices?> FindUser(CancellationToken ct);

/// <summary>What there is once somebody is signed in: coins, things to own, goals and rankings.</summary>
internal sealed record UserServices(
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

    /// <summary>Of whoever is signed in.</summary>
    /// <exception cref="HttpRequestException">That is nobody as long as the backend can't be reached.</exception>
    public static async Task<UserServices> Get(CancellationToken ct) =>
        await DI.Get<FindUser>()(ct) ?? throw new HttpRequestException("Nobody is signed in.");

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
            users,
            inventory,
            new StoreManager(backend),
            new SeenItemsPersistence<string>(Path.Combine(folder, SeenOffersFile), users),
            wallet,
            new Checkout(purse, wallet, inventory),
            new EventManager(backend, users, Icons.Trophy.Name),
            new LeaderboardRankingHelper(backend, users, () => catalog.GameList),
            catalog);
    }

    /// <summary>The backend's number of a game; 0 if it doesn't know the game.</summary>
    public long GetGameId(string gameCode) => Games.FirstOrDefault(game => game.GameCode == gameCode)?.GameId ?? 0;
}
