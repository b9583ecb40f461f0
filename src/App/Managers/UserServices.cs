using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.App.Managers;

/// <summary>What belongs to whoever is signed in: coins, things to own, goals, rankings, and the people at an online table.</summary>
public static class UserServices
{
    private const string SeenOffersFile = "SeenStoreItems.json";
    private const string TutorialProgressFileName = "TutorialProgress.json";

    /// <summary>
    /// Puts all of it into a scope, with which it ends. Nobody has to be signed in: it follows whoever comes and goes. What somebody owns
    /// is read after each sign-in; whoever opens the scope later than that calls <see cref="Inventory.RefreshInventoryItems"/>.
    /// </summary>
    public static void Register(Scope scope)
    {
        var (backend, users, folder) = (DI.Get<ApiClient>(), DI.Get<UserManager>(), DI.Get<StorageManager>().PersistentDataPath);
        var inventory = new Inventory(backend, users, folder);
        var wallet = new Wallet(users);
        var purse = new CombinedWallet(new Dictionary<CostType, IWallet> { [CostType.HardCoin] = new HardcoinWallet(backend, wallet) });
        var rankings = new LeaderboardRankingHelper(backend, users, () => DI.Get<GameCatalogManager>().GameList);
        TableCompany? company = null;

        DI.Register(inventory, scope);
        DI.Register(new StoreManager(backend), scope);
        DI.Register(new SeenItemsPersistence<string>(Path.Combine(folder, SeenOffersFile), users), scope);
        DI.Register(wallet, scope);
        DI.Register<IWallet>(purse, scope);
        DI.Register(new Checkout(purse, wallet, inventory), scope);
        DI.Register(new EventManager(backend, users, Icons.Trophy.Name), scope);
        DI.Register(rankings, scope);
        DI.Register<IPortraits>(
            new Portraits(users, DI.Get<FriendManager>, inventory, DI.Get<MediaAssetManager>(), DI.Get<IAvatarLoader>()), scope);
        DI.Register<Func<TableCompany>>(() => users.LoggedIn ? company ??= FindCompany(rankings) : TableCompany.None, scope);
    }

    /// <summary>
    /// How far the signed-in user has come in the guided tour, read anew for each scope. Null if there is no tour, which is also so where
    /// nothing can be written: else it would begin anew each time.
    /// </summary>
    public static void RegisterTutorialDependencies(Scope scope)
    {
        ITutorialProgression? progress = null;
        try
        {
            if (FeatureFlags.Enabled(FeatureFlagsConstants.Tutorial))
            {
                var file = Path.Combine(DI.Get<StorageManager>().PersistentDataPath, TutorialProgressFileName);
                progress = new LocalTutorialProgression(file, DI.Get<UserManager>().UserProfile?.UserHash ?? "");
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            AppManager.LogException(error);
        }
        DI.Register(progress, scope);
    }

    private static TableCompany FindCompany(LeaderboardRankingHelper rankings)
    {
        var people = new PeopleAtTable(DI.Get<FriendManager>(), rankings);
        return new TableCompany(people, new SeatVoice(DI.Get<ILiveChat>), (people, DI.Get<ITableLoader>()));
    }
}
