/*
 * Plays whole purchases through the checkout against the test backend, from balances and lost
 * answers to the text view that sells by link. A test signs up a guest, turns the tokens into one
 * or more Customer devices with Start, buys by name and then compares the result with the offers
 * and the wallet. Devices started from the same tokens share the account on the backend but have
 * their own wallet and listing. Settings on Network, made before a purchase, decide which request
 * gets lost or refused. Time is moved by hand, through Loop for the app and Network.Time for the
 * backend.
 */
using System.Net;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Localisation;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;

namespace Tavorin.Zorvik.App.Tests.Store;

public sealed class PurchaseTests : StoreTest
{
    private const string BuyRequest = "PUT /store/buy_store_item";

    /// <summary>
    /// A guest begins with 250 coins, so Large Classic at 100 leaves 150, exactly the price of Four
    /// Colours. Spending down to 0 has to work.
    /// </summary>
    [Fact]
    public void All_coins_can_be_spent_but_with_too_few_nothing_is_bought()
    {
        var ada = Start(SignUp());
        Assert.True(Buy(ada, "Large Classic").Succeeded);
        Assert.Equal((150, "150"), (ada.Wallet.HardCurrency, ada.Offer("Four Colours").Cost.Display));
        Assert.True(Buy(ada, "Four Colours").Succeeded);
        Assert.Equal(0, ada.Wallet.HardCurrency);

        // Emptying the list of requests makes the check below speak of this purchase alone: with 0
        // coins the app refuses by itself, before a request goes out.
        Network.Requests.Clear();
        Assert.Equal(PurchaseResult.Fail("storeexception.insufficient_hard_currency"), Buy(ada, "Amina"));
        Assert.DoesNotContain(BuyRequest, Network.Requests);
        Assert.Equal((true, false, false), (ada.Offer("Four Colours").Owned, ada.Offer("Four Colours").Equipped, ada.Offer("Amina").Owned));
    }

    [Fact]
    public void A_purchase_whose_answer_gets_lost_is_made_and_paid_once()
    {
        var (tokens, folder) = (SignUp(), NewFolder());
        var ada = Start(tokens, folder);
        // The purchase is carried out but its answer never arrives. Success and 250 - 80 = 170
        // coins show that the app finds out what happened and does not pay again.
        Network.Unanswered = BuyRequest;
        Assert.True(Buy(ada, "Ruby").Succeeded);
        Assert.Equal((true, 170), (ada.Offer("Ruby").Owned, ada.Wallet.HardCurrency));

        Network.Unanswered = null;
        Assert.Equal(PurchaseResult.Fail("cost.owned.description"), Buy(ada, "Ruby"));
        // A restart with the same tokens and folder loads the account anew, so 170 is now the
        // backend's balance and not a number the running app had kept.
        ada = Start(tokens, folder);
        Assert.Equal((true, 170), (ada.Offer("Ruby").Owned, ada.Wallet.HardCurrency));

        // Coins from the store show only in the balance, and not among the items.
        Network.Unanswered = BuyRequest;
        Assert.True(Buy(ada, "A Handful").Succeeded);
        Assert.Equal((false, true, 175), (ada.Offer("A Handful").Owned, ada.Offer("A Handful").IsExpired, ada.Wallet.HardCurrency));
        Assert.Equal(PurchaseResult.Fail("cost.expired.description"), Buy(ada, "A Handful"));
    }

    [Fact]
    public void The_balance_is_up_to_date_even_if_the_preferences_could_not_be_read()
    {
        var ada = Start(SignUp());
        // The path holds the user's id, which is known once Start has loaded the profile. Losing
        // this answer must not hold back the new balance.
        Network.Unanswered = $"GET /user/{ada.Users.UserProfile!.UserId}/preferences";
        Assert.True(Buy(ada, "Ruby").Succeeded);
        Assert.Equal(170, ada.Wallet.HardCurrency);
    }

    [Fact]
    public void Two_devices_buy_an_item_together_once()
    {
        var tokens = SignUp();
        var (phone, desk) = (Start(tokens), Start(tokens));
        // Both purchases are under way before the loop is run to their end. Each device is told
        // that it succeeded, yet the account pays the 80 coins once.
        Assert.Equal([true, true], Loop.RunUntilEnd(Task.WhenAll(phone.Buy("Ruby"), desk.Buy("Ruby"))).Select(result => result.Succeeded));
        Assert.Equal((true, 170), (phone.Offer("Ruby").Owned, phone.Wallet.HardCurrency));
        Assert.Equal((true, 170), (desk.Offer("Ruby").Owned, desk.Wallet.HardCurrency));
    }

    [Fact]
    public void Coins_that_another_device_has_spent_are_too_few_here()
    {
        var tokens = SignUp();
        var (phone, desk) = (Start(tokens), Start(tokens));
        Assert.True(Buy(phone, "Four Colours").Succeeded);
        // The tuple is evaluated from left to right, so the wallet is read after the refusal. By
        // then the desk has learned of the phone's purchase: 250 - 150 = 100.
        Assert.Equal((PurchaseResult.Fail("storeexception.insufficient_hard_currency"), 100), (Buy(desk, "Large Four Colours"), desk.Wallet.HardCurrency));
    }

    [Fact]
    public void Coins_are_never_owned_and_can_be_taken_once_a_day()
    {
        var tokens = SignUp();
        var (phone, desk) = (Start(tokens), Start(tokens));
        Assert.True(Buy(phone, "A Handful").Succeeded);
        Assert.Equal((false, true, 255), (phone.Offer("A Handful").Owned, phone.Offer("A Handful").IsExpired, phone.Wallet.HardCurrency));
        // This refreshes the desk's profile but not its listing, which was loaded before the phone
        // took the coins. The offer still looks open there, and it is the backend that turns the
        // purchase down.
        Loop.RunUntilEnd(desk.Users.UpdateProfile());
        Assert.Equal(PurchaseResult.Fail("storeexception.process_result3"), Buy(desk, "A Handful"));
        Assert.Contains("SOLD_OUT", Logged);

        desk = Start(tokens);
        // Offer looks the item up with Single, so the next check also proves that clearing expired
        // items leaves these coins in the store.
        desk.Store.ClearExpiredItems();
        Assert.True(desk.Offer("A Handful").IsExpired);
        // Both clocks have to move, or app and backend would disagree about the day. Frames of an
        // hour keep the day at 24 steps.
        Loop.Step(24 * 3600, frame: 3600);
        Network.Time.Advance(24 * 3600);
        Assert.Equal("0", desk.Offer("A Handful").Cost.Display);
        Assert.True(Buy(desk, "A Handful").Succeeded);
    }

    [Fact]
    public void A_store_that_cannot_save_a_purchase_says_so()
    {
        var ada = Start(SignUp());
        (Network.Refused, Network.Refusal, Network.RefusalError) = (BuyRequest, HttpStatusCode.Conflict, "NOT_SAVED");
        Assert.Equal("Nothing was changed. Please try again later.", Buy(ada, "Ruby").Error.Localise());
    }

    [Fact]
    public void Only_prices_in_coins_can_be_paid()
    {
        var ada = Start(SignUp());
        var coins = new HardcoinWallet(ada.Backend, ada.Wallet);
        Network.Requests.Clear();
        Assert.False(coins.CanCharge(CostGenerator.CreateOwned()));
        // A cost that is not in coins gives a failure without an error key, and no request is
        // sent.
        Assert.Equal(PurchaseResult.Fail(), Loop.RunUntilEnd(coins.Charge(CostGenerator.CreateOwned(), default)));
        Assert.Empty(Network.Requests);
        // The combined wallet looks up its wallet by cost type, so a type that has none registered
        // throws instead of returning false.
        Assert.Throws<KeyNotFoundException>(() => new CombinedWallet(new Dictionary<CostType, IWallet>()).CanCharge(CostGenerator.CreateExpired()));
    }

    [Fact]
    public void The_text_store_sells_by_link_and_shows_the_result()
    {
        // Links are tapped at their place on the screen, so the scene needs a size before the view
        // is opened and laid out.
        Loop.Scene.Root.Size = new(1280, 720);
        ViewController.Create();
        var ada = Start(SignUp());
        using var text = ViewController.Instance!.OpenView<TextView>();
        IStoreView store = new DemoStoreView(text, ada.Wallet);
        Loop.Step(1);

        Assert.Contains("""<b>Ruby (Back) <u><link="8">Buy 80</link></u> NEW!</b>""", Read());
        Choose("8");
        Assert.Contains("\nRuby (Back) <i>Already owned</i>\n", Read());
        Choose("21");
        Assert.Matches("^<color=black><b>You don’t have enough coins .*</b>\n\nWallet content: 170 pips\n", Read());

        // Marks the items anew on each call, so that an item bought since the last one is shown as
        // owned, and steps the loop before reading the text.
        string Read()
        {
            store.SetData(ada.Checkout.Mark(ada.Store.GetItems()));
            Loop.Step();
            return Texts.Single();
        }

        // Plays one round of the store. The selection has to be waiting before the tap, and the
        // view gets the result of the purchase so that the next Read shows it.
        void Choose(string id)
        {
            var choice = store.SelectBuy(startItemId: null, default);
            var label = Seen<Label>().Single();
            Loop.Pointer.Tap(label.Object.ToWorld(label.Links.Single(link => link.Id == id).Place.Centre));
            Assert.Equal(StoreViewResult.CreateFromItemId(id), Loop.RunUntilEnd(choice));
            var result = Loop.RunUntilEnd(ada.Checkout.Buy(ada.Store.GetItem(id), default));
            Loop.RunUntilEnd(store.ProcessPurchaseResult(result, default));
        }
    }

    [Fact]
    public void Made_up_deals_take_the_place_of_the_offers_they_are_about()
    {
        var ada = Start(SignUp());
        var all = ada.Listing.StoreItems.ToList();
        // The flag changes what StoreItems gives from now on, which is why the list was copied
        // before. Equal sorted ids mean that deals replace offers and add none.
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.StoreFakeLimitedOfferDeals]);
        var items = ada.Listing.StoreItems.ToList();
        Assert.Equal(all.Select(item => item.Id).Order(), items.Select(item => item.Id).Order());
        // The deals are the last nine items. They have 30 seconds left, or an hour (3630) or a day
        // (86430) more than that.
        Assert.Equal(
            [
                "Four Colours (LOD) 30", "Large Classic (LOD) 86430", "Ruby (LOD) 30", "Evergreen (LOD) 86430", "Blue Felt (LOD) 30",
                "Burgundy Felt (LOD) 86430", "Small Change (LOD) 30", "A Handful (LOD) 86430", "Copper (LOD) 3630",
            ],
            items[^9..].Select(item => $"{item.Name} {(item.End - Clock.UtcNow.UtcDateTime).TotalSeconds}"));

        Loop.Step(60);
        Assert.True(items.Find(item => item.Id == "8")!.IsExpired);
        Assert.Equal(
            PurchaseResult.Fail("cost.expired.description"),
            Loop.RunUntilEnd(ada.Checkout.Buy(items.Find(item => item.Id == "8")!, default)));
        // Reading the listing again gives an item 8 that has not ended, although the one kept in
        // items ran out after 30 seconds. The end belongs to the item object and not to its id.
        Assert.False(ada.Listing.StoreItems.Single(item => item.Id == "8").IsExpired);
    }

    private PurchaseResult Buy(Customer customer, string name) => Loop.RunUntilEnd(customer.Buy(name));
}
