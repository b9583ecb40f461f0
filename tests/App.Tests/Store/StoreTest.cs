using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Tests.Store;

/// <summary>Tests of users with coins, with a real backend.</summary>
public abstract class StoreTest : LoopTest
{
    protected StoreTest()
    {
        FeatureFlags.SetEnabledFlags([]);
        Network.Reached = () => Page?.Cancel();
    }

    private protected Network Network { get; } = new() { Delay = 0.01 };

    /// <summary>Cancelled as soon as a request has reached the backend, as if the user closed the page then.</summary>
    private protected CancellationTokenSource? Page { get; set; }

    private protected static string NewFolder() => Directory.CreateTempSubdirectory("store-").FullName;

    /// <summary>A new guest, with 250 coins.</summary>
    private protected Oauth2TokensDTO SignUp() => Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthGuestSignup));

    /// <summary>A new user with an e-mail address.</summary>
    private protected Oauth2TokensDTO Register(string email)
    {
        Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthSignup.With(new(email, "pw"))));
        return Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "pw" })));
    }

    /// <summary>Starts a user's app on one device.</summary>
    private protected Customer Start(Oauth2TokensDTO tokens, string? folder = null) =>
        Loop.RunUntilEnd(Customer.Create(Network.App(tokens), folder ?? NewFolder()));
}

/// <summary>A user's app, reduced to the store and the inventory.</summary>
internal sealed record Customer(
    ApiClient Backend, UserManager Users, Inventory Inventory, StoreManager Listing, StoreService Store, Wallet Wallet, Checkout Checkout)
{
    public static async Task<Customer> Create(ApiClient backend, string folder)
    {
        var users = new UserManager(backend, folder);
        await users.UpdateProfile();
        var inventory = new Inventory(backend, users, folder);
        await inventory.RefreshInventoryItems(default);
        var listing = await StoreManager.Create(backend, default);
        var seen = new SeenItemsPersistence<string>(Path.Combine(folder, "SeenStoreItems.json"), users);
        var wallet = new Wallet(users);
        var purse = new CombinedWallet(new Dictionary<CostType, IWallet> { [CostType.HardCoin] = new HardcoinWallet(backend, wallet) });
        return new(backend, users, inventory, listing, new StoreService(listing.StoreItems, seen), wallet, new Checkout(purse, wallet, inventory));
    }

    /// <summary>An offer as the store shows it.</summary>
    public StoreItem Offer(string name) => Checkout.Mark(Store.GetItems()).Single(item => item.Name == name);

    public Task<PurchaseResult> Buy(string name) => Checkout.Buy(Store.GetItems().Single(item => item.Name == name), default);

    /// <summary>The id of an item that the user owns.</summary>
    public long IdOf(string name) => Inventory.Items.Single(item => item.InventoryItem!.Name == name).InventoryItem!.Id;
}
