using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Tests.Store;

/// <summary>A story about people with coins, told to a real backend.</summary>
public abstract class StoreTest : LoopTest
{
    protected StoreTest()
    {
        FeatureFlags.SetEnabledFlags([]);
        Network.Reached = () => Page?.Cancel();
    }

    private protected Network Network { get; } = new();

    /// <summary>Cancelled, like the page that somebody closes, as soon as a request has reached the backend.</summary>
    private protected CancellationTokenSource? Page { get; set; }

    private protected static string NewFolder() => Directory.CreateTempSubdirectory("store-").FullName;

    /// <summary>A new guest, with 250 coins.</summary>
    private protected Oauth2TokensDTO SignUp() => Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthGuestSignup));

    /// <summary>Somebody new with an address.</summary>
    private protected Oauth2TokensDTO Register(string email)
    {
        Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthSignup.With(new(email, "pw"))));
        return Loop.RunUntilEnd(Network.App().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "pw" })));
    }

    /// <summary>The app of somebody on one device, from its start on.</summary>
    private protected Customer Start(Oauth2TokensDTO tokens, string? folder = null) =>
        Loop.RunUntilEnd(Customer.Create(Network.App(tokens), folder ?? NewFolder()));
}

/// <summary>Somebody's app, as far as it is about coins.</summary>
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

    /// <summary>As the store shows it.</summary>
    public StoreItem Offer(string name) => Checkout.Mark(Store.GetItems()).Single(item => item.Name == name);

    public Task<PurchaseResult> Buy(string name) => Checkout.Buy(Store.GetItems().Single(item => item.Name == name), default);

    /// <summary>An item that is owned.</summary>
    public long IdOf(string name) => Inventory.Items.Single(item => item.InventoryItem!.Name == name).InventoryItem!.Id;
}
