using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Tests.Store;

public sealed class InventoryTests : StoreTest
{
    [Fact]
    public void Equipped_items_are_used_in_the_next_game_and_seen_by_other_players()
    {
        var tokens = SignUp();
        var (ada, bob) = (Start(tokens), Start(SignUp()));
        Assert.Equal("Back_Halcot Front_Halcot Table_Wood Avatar_Joker", Look(ada));
        foreach (var name in new[] { "Ruby", "Blue Felt" })
        {
            Assert.True(Loop.RunUntilEnd(ada.Buy(name)).Succeeded);
            Loop.RunUntilEnd(ada.Inventory.EquipItem(ada.IdOf(name), default));
        }
        Loop.RunUntilEnd(ada.Inventory.EquipItem(ada.IdOf("Odette"), default));
        Assert.True(ada.Offer("Ruby").Equipped);

        const string Expected = "Back_Ruby Front_Halcot Table_Blue Avatar_Odette";
        Assert.Equal(Expected, Look(ada));
        Assert.Equal(Expected, Look(Start(tokens)));
        var seen = Loop.RunUntilEnd(bob.Inventory.GetEquippedItemData(ada.Users.UserProfile!.UserId, default));
        Assert.Equal(
            Expected,
            $"{Key(seen.Cosmetics.Back)} {Key(seen.Cosmetics.Front)} {Key(seen.Cosmetics.Table)} {Key(seen.Avatar)}");
    }

    [Fact]
    public void Leaving_the_store_at_once_keeps_what_was_bought_and_equipped()
    {
        var ada = Start(SignUp());
        LeaveDuring(ct => ada.Checkout.Buy(ada.Store.GetItem("8"), ct));
        Assert.Equal((true, 170), (ada.Offer("Ruby").Owned, ada.Wallet.HardCurrency));
        LeaveDuring(ct => ada.Inventory.EquipItem(ada.IdOf("Ruby"), ct));
        Assert.StartsWith("Back_Ruby ", Look(ada));

        void LeaveDuring(Func<CancellationToken, Task> act)
        {
            Page = new CancellationTokenSource();
            Assert.ThrowsAny<OperationCanceledException>(() => Loop.RunUntilEnd(act(Page.Token)));
        }
    }

    [Fact]
    public void A_player_without_a_profile_has_no_items_and_causes_no_failure()
    {
        var ada = Start(SignUp());
        var unknown = Loop.RunUntilEnd(ada.Inventory.GetEquippedItemData(1, default));
        Assert.Equal((null, null), (unknown.Avatar, unknown.Cosmetics.Back));
        Assert.Contains(Logged, line => line.Contains("Error when loading equiped items: "));
    }

    [Fact]
    public void The_next_user_of_the_device_finds_only_their_own_items()
    {
        var ada = Start(SignUp());
        Loop.RunUntilEnd(ada.Buy("Ruby"));
        Loop.RunUntilEnd(ada.Users.Logout());
        Assert.Empty(ada.Inventory.Items);
        Assert.Equal(0, ada.Wallet.HardCurrency);
        Network.Requests.Clear();
        Assert.Empty(Loop.RunUntilEnd(ada.Inventory.GetAllItems(default)));
        Assert.Empty(Network.Requests);
        AssertFails("You need to be logged in to use this feature", () => ada.Inventory.GetCardBacks());
        AssertFails("You need to be logged in to use this featuere", () => ada.Inventory.SetAsSeen(8));

        var bob = SignUp();
        Loop.RunUntilEnd(ada.Users.Login(new UserCredentialsData(null, null, bob.AccessToken, bob.RefreshToken), default));
        Assert.Equal(["Midnight"], ada.Inventory.GetCardBacks().Select(item => item.InventoryItem!.Name));

        ada.Inventory.Dispose();
        Loop.RunUntilEnd(ada.Users.Logout());
        Assert.NotEmpty(ada.Inventory.Items);
    }

    [Fact]
    public void Items_that_one_user_has_seen_are_new_to_the_others_on_the_device()
    {
        var (folder, ada, bob) = (NewFolder(), SignUp(), SignUp());
        var first = Start(ada, folder);
        first.Inventory.SetAsSeen(1);
        first.Store.MarkAsSeen("8");
        Assert.Equal((false, true, false, true), New(first));
        // The user has seen the whole store now.
        Assert.Equal((false, true, false, false), New(Start(ada, folder)));
        Assert.Equal((true, true, true, true), New(Start(bob, folder)));

        // An offer that was taken out of the store is forgotten: when it comes back, it is new again.
        var seen = new SeenItemsPersistence<string>(Path.Combine(folder, "SeenStoreItems.json"), first.Users);
        _ = new StoreService(first.Listing.StoreItems.Where(item => item.Id != "8"), seen);
        Assert.Equal((false, true, true, false), New(Start(ada, folder)));

        static (bool, bool, bool, bool) New(Customer one) => (
            one.Inventory.Items[0].IsNew, one.Inventory.Items[1].IsNew, one.Store.GetItem("8").IsNew, one.Store.GetItem("9").IsNew);
    }

    [Fact]
    public void A_file_without_names_counts_as_empty_and_is_not_written_without_a_signed_in_user()
    {
        var path = Path.Combine(NewFolder(), "seen.json");
        File.WriteAllText(path, """{"Version":"1","Json":"{}"}""");
        var users = new UserManager(Network.App(), NewFolder());
        var seen = new SeenItemsPersistence<long>(path, users);
        seen.MarkAsSeen(7);
        Assert.True(seen.IsNew(7));
        Assert.Equal("""{"Version":"1","Json":"{}"}""", File.ReadAllText(path));
    }

    [Fact]
    public void The_store_works_without_a_writable_disk()
    {
        var folder = NewFolder();
        Directory.CreateDirectory(Path.Combine(folder, "SeenStoreItems.json"));
        Assert.NotEmpty(Start(SignUp(), folder).Store.GetItems());
    }

    private static string? Key(UserInventoryItemData? item) => item?.InventoryItem?.RemoteContentId;

    private static string Look(Customer customer)
    {
        var player = customer.Inventory.GetLocalPlayer();
        return $"{Key(player.Cosmetics.Back)} {Key(player.Cosmetics.Front)} {Key(player.Cosmetics.Table)} {Key(player.Avatar.Avatar)}";
    }

    private static void AssertFails(string message, Action act) => Assert.Equal(message, Assert.ThrowsAny<Exception>(act).Message);
}
