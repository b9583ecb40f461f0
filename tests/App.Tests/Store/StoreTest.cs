using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.App.Tests.Store;

/// <summary>A story about people with coins, told to a real backend.</summary>
public abstract class StoreTest : LoopTest
{
    private readonly ZorvikService service;

    protected StoreTest()
    {
        FeatureFlags.SetEnabledFlags([]);
        service = new ZorvikService(new ServiceSettings(NewFolder()) { GameServer = "games:secret", Time = BackendTime });
    }

    private protected ManualTime BackendTime { get; } = new();

    /// <summary>Whatever has reached the backend, such as "PUT /store/buy_store_item".</summary>
    private protected List<string> Requests { get; } = [];

    /// <summary>The request whose answer gets lost.</summary>
    private protected string? Lost { get; set; }

    /// <summary>Cancelled, like the page that somebody closes, as soon as a request has reached the backend.</summary>
    private protected CancellationTokenSource? Page { get; set; }

    private protected static string NewFolder() => Directory.CreateTempSubdirectory("store-").FullName;

    private protected ApiClient Connect(Oauth2TokensDTO? tokens = null) => new(
        new Configuration
        {
            BasePath = new ZorvikRemoteConfig(InProcess.Server).BasePath,
            AccessToken = tokens?.AccessToken,
            RefreshToken = tokens?.RefreshToken,
        },
        new Web(new Wire(this, new InProcess(service))));

    /// <summary>A new guest, with 250 coins.</summary>
    private protected Oauth2TokensDTO SignUp() => Loop.RunUntilEnd(Connect().Call(AuthApi.AuthGuestSignup));

    /// <summary>Somebody new with an address.</summary>
    private protected Oauth2TokensDTO Register(string email)
    {
        Loop.RunUntilEnd(Connect().Call(AuthApi.AuthSignup.With(new(email, "pw"))));
        return Loop.RunUntilEnd(Connect().Call(AuthApi.AuthLoginOAuth2.With(new() { Username = email, Password = "pw" })));
    }

    /// <summary>The app of somebody on one device, from its start on.</summary>
    private protected Customer Start(Oauth2TokensDTO tokens, string? folder = null) =>
        Loop.RunUntilEnd(Customer.Create(Connect(tokens), folder ?? NewFolder()));

    private sealed class Wire(StoreTest test, HttpMessageHandler door) : DelegatingHandler(door)
    {
        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellationToken)
        {
            var line = $"{request.Method} {request.RequestUri!.AbsolutePath[ZorvikRemoteConfig.ServicePath.Length..]}";
            test.Requests.Add(line);
            var reply = await base.SendAsync(request, cancellationToken);
            test.Page?.Cancel();
            return line == test.Lost ? throw new HttpRequestException("The connection was lost.") : reply;
        }
    }
}

/// <summary>Somebody's app, as far as it is about coins.</summary>
internal sealed record Customer(
    ApiClient Backend, UserManager Users, Inventory Inventory, StoreManager Listing, StoreService Store, Wallet Wallet, Checkout Checkout)
{
    public static async Task<Customer> Create(ApiClient backend, string folder)
    {
        var users = new UserManager(backend, folder);
        await users.UpdateProfile();
        var inventory = await Inventory.Create(backend, users, folder, default);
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
