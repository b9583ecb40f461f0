using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Friends;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Rooms;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Play;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.App;

/// <summary>
/// The app during one pass, from the sign-in to a table, with the data of its user. Journeys get this. It works without a
/// signed-in user, too, and follows each sign-in and sign-out.
/// </summary>
public sealed record AppPass : ZorvikApp, IDisposable
{
    private const string SeenOffersFile = "SeenStoreItems.json";
    private const string TutorialProgressFileName = "TutorialProgress.json";

    /// <summary>How long a notice at the table is shown.</summary>
    private const float SecondsToRead = 15;

    /// <summary>The player while no user is signed in.</summary>
    private static readonly LocalPlayer SignedOut = new(
        UserId: "1",
        new AvatarData("You", UserHash: "", IsGuest: true, Position: 1, Items.Equipped(InventoryItemType.Avatar, AvatarContentConstants.DefaultId)),
        Items.DefaultCosmetics);

    private readonly Scope scope = DI.StartScope("AppFlow");

    /// <summary>
    /// The inventory is read after each sign-in. If the user is signed in already, the caller has to call <see
    /// cref="Inventory.RefreshInventoryItems"/>.
    /// </summary>
    public AppPass(ZorvikApp app)
        : base(app)
    {
        var (client, folder) = (Backend.Client, Storage.PersistentDataPath);
        Inventory = new Inventory(client, Users, folder);
        Store = new StoreManager(client);
        SeenOffers = new SeenItemsPersistence<string>(Path.Combine(folder, SeenOffersFile), Users);
        Coins = new Wallet(Users);
        Purse = new CombinedWallet(new Dictionary<CostType, IWallet> { [CostType.HardCoin] = new HardcoinWallet(client, Coins) });
        Checkout = new Checkout(Purse, Coins, Inventory);
        Events = new EventManager(client, Users, Icons.Trophy.Name);
        Rankings = new LeaderboardRankingHelper(client, Users, () => Games.GameList);
        InvitationNotices = new InvitationNotices(Invitations, Rooms);
        Portraits = new Portraits(Users, Friends, Inventory, Media, Art);
        Computers = new BotDataGenerator(_ => Task.FromResult(Users.LoggedIn ? Inventory.GetLocalPlayer() : SignedOut));

        // Widgets are made without arguments, so they look this up in the container.
        DI.Register(Portraits, scope);
    }

    public Inventory Inventory { get; }

    public StoreManager Store { get; }

    /// <summary>The offers that the user has seen in the store.</summary>
    public SeenItemsPersistence<string> SeenOffers { get; }

    public Wallet Coins { get; }

    /// <summary>Pays with each type of coins.</summary>
    public IWallet Purse { get; }

    public Checkout Checkout { get; }

    /// <summary>The goals that the user can reach.</summary>
    public EventManager Events { get; }

    public LeaderboardRankingHelper Rankings { get; }

    public InvitationNotices InvitationNotices { get; }

    public IPortraits Portraits { get; }

    /// <summary>Makes the names and looks of the computer players in games without a backend.</summary>
    public BotDataGenerator Computers { get; }

    /// <summary>Hands a link to the next pass, which begins with it.</summary>
    public Action<Link> FollowNext { get; init; } = _ => { };

    /// <summary>The parts of the app that a table needs.</summary>
    public TableServices Table => new(Screens, Network, Art, Art, Art, Art, SoloGames, Reviews)
    {
        Web = Backend.Web,
        FindCompany = FindCompany,
        Inform = (title, body) => AchievementsNotifications.Inform(title, body, SecondsToRead),
        OnlineGameBegun = (gameCode, isRated) =>
        {
            InvitationNotices.IsPlayingWithOthers = Game.Games.Of(GameModeExtensions.GetGameMode(gameCode)).Players > 1;
            if (Users.UserProfile is { } user)
                PlayedOnline.Note(user.UserId, gameCode, isRated);
        },
        OnlineGameOver = () =>
        {
            InvitationNotices.IsPlayingWithOthers = false;
            PlayedOnline.Forget();
        },
    };

    /// <summary>How far the user has come in the guided tour. Null if there is no tour.</summary>
    public ITutorialProgression? Tour { get; private set; }

    /// <summary>
    /// Reads <see cref="Tour"/> for the user who is signed in now. If the
    /// progress can't be saved, there is no tour: it would start again each time.
    /// </summary>
    public void RegisterTutorialDependencies()
    {
        Tour = null;
        try
        {
            if (FeatureFlags.Enabled(FeatureFlagsConstants.Tutorial))
                Tour = new LocalTutorialProgression(
                    Path.Combine(Storage.PersistentDataPath, TutorialProgressFileName), Users.UserProfile?.UserHash ?? "");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            AppManager.LogException(error);
        }
    }

    /// <summary>Starts a match: <c>await app.Launch(match, isOffline: true).Play(ct);</c></summary>
    /// <param name="match">The match to join.</param>
    /// <param name="isOffline">Whether the game runs on this device, without a server.</param>
    /// <param name="gameId">The game's number at the backend, for its records.</param>
    public GameLauncher Launch(ClientData match, bool isOffline, long? gameId = null) => new(
        Table, Network, Art, match, isOffline, gameId,
        isOffline || !Rooms.IsInRoom ? null : ct => Rooms.GetClientData(match.UserData.IsHost, ct));

    public void Dispose()
    {
        scope.Dispose();
        InvitationNotices.Dispose();
        Rankings.Dispose();
        Coins.Dispose();
        Inventory.Dispose();
    }

    private TableCompany FindCompany()
    {
        var people = new PeopleAtTable(Friends, Rankings);
        return Users.LoggedIn ? new TableCompany(people, new SeatVoice(Voice), (people, Art)) : TableCompany.None;
    }
}
