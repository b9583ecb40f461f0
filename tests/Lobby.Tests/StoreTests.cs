/*
 * Checks the store from its ring of offers to the purchase, with a simulated user, clock and
 * backend. Visit starts the app, follows a store link and returns the unfinished task of
 * StoreFlow, which ends when the store is left; OpenRing shows ten made-up offers without any
 * flow, and some tests build a single card or wrapper themselves. Time passes only in Loop.Step,
 * so the seconds given there decide which moment of an animation or request is looked at.
 * Network.Held, Lost and Unanswered choose how the backend fails to answer, and Middle tells which
 * offer the ring stands at.
 */
using System.Globalization;
using System.Numerics;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Util;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Store;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class StoreTests : LobbyTest
{
    /// <summary>
    /// Serves both to pick the purchase request for holding or losing it and to count how often it
    /// was sent.
    /// </summary>
    private const string Buying = "PUT /store/buy_store_item";

    private int Coins => App.Coins.HardCurrency;

    /// <summary>
    /// The middle card is the one with the largest scale. It is looked up anew at each use, so it
    /// changes while the ring turns, and keeping a card means storing it first.
    /// </summary>
    private StoreCard Middle => Seen<StoreCard>().MaxBy(card => card.Object.Scale.X)!;

    [Theory]
    [InlineData(2, 0, 0, 0, "2 d", "2 d 1 h")]
    [InlineData(0, 5, 10, 0, "5 h", "5 h 10 min")]
    [InlineData(0, 0, 30, 0, "30 min", "30 min 1 s")]
    [InlineData(0, 0, 0, 20, "1 min", "20 s")]
    [InlineData(0, 0, 0, -20, "1 min", null)]
    public void The_time_left_is_never_given_as_0(int days, int hours, int minutes, int seconds, string expectedShort, string? expectedLong)
    {
        // The texts for the units come from this content, which no started app has registered
        // here.
        LobbyContent.Register();
        var left = new TimeSpan(days, hours, minutes, seconds);
        // The short form keeps only the largest unit, and the long one adds the next, raised to at
        // least 1: exactly two days are "2 d" and "2 d 1 h". Under a minute the short form says "1
        // min", while the long one counts seconds. A time that is over has no long form.
        Assert.Equal((expectedShort, expectedLong), (OfferTime.Short(left), OfferTime.Long(left)));
    }

    /// <summary>The offers around the middle of the ring, each with its scale.</summary>
    [Theory]
    [InlineData(2.25f, "1:1 2:1.3 3:1.1")]
    [InlineData(-1f, "8:1 9:1.4 0:1")]
    [InlineData(9.6f, "9:1.16 0:1.24 1:1")]
    public void The_ring_has_no_end_and_its_middle_is_the_largest(float progress, string expected)
    {
        var store = OpenRing();
        store.UpdateProgress(progress);
        // Indexes run on without end while the ten offers repeat, so index 10 is offer 0 and index
        // -1 is offer 9. The scale is 1.4 in the middle and falls to 1 at a distance of one place:
        // at 9.6, offer 9 is 0.6 away and gets 1 + 0.4 × 0.4 = 1.16, and offer 0 is 0.4 away and
        // gets 1.24.
        var middle = (int)MathF.Round(progress);
        Assert.Equal(expected, string.Join(' ', Seen<StoreCard>().Where(card => Math.Abs(card.Index - middle) <= 1).OrderBy(card => card.Index)
            .Select(card => string.Create(CultureInfo.InvariantCulture, $"{card.Item.Id}:{MathF.Round(card.Object.Scale.X, 2)}"))));
    }

    /// <summary>
    /// The target is the index of the wanted offer that lies nearest. From 9.6, offer 1 is 1.4
    /// places ahead at index 11 but 8.6 places back at index 1, so the ring goes on to 11. At five
    /// places either way both are equally near, and the ring stays within 0 to 9.
    /// </summary>
    [Theory]
    [InlineData(9.6f, "1", 11)]
    [InlineData(0f, "9", -1)]
    [InlineData(5f, "0", 0)]
    [InlineData(0f, "5", 5)]
    [InlineData(23f, "2", 22)]
    public void The_ring_turns_the_shorter_way(float from, string item, int to)
    {
        var store = OpenRing();
        store.UpdateProgress(from);
        Run(store.MoveTo(item, default));
        Assert.Equal(to, Middle.Index);
    }

    [Fact]
    public void The_ring_reaches_both_edges_of_a_wide_window()
    {
        Loop.Scene.Root.Size = new(1720, 720);
        var store = OpenRing();
        // The nearest index changes from 2 to 3 between these two places, so a row of cards laid
        // out around it would shift here and could leave a gap at one edge. With a width of 1720
        // the edges are 860 from the centre.
        foreach (var progress in new[] { 2.49f, 2.51f })
        {
            store.UpdateProgress(progress);
            var places = Seen<StoreCard>().Select(card => card.Object.Offset.X).ToList();
            Assert.True(places.Min() < -760 && places.Max() > 760);
        }
    }

    [Fact]
    public void The_arrow_keys_lead_to_every_offer_but_not_behind_a_question()
    {
        OpenRing();
        for (var offer = 1; offer < 10; offer++)
        {
            Type(Key.Right);
            // The keyboard focus has to move along with the middle card, or Enter would open
            // another offer than the one in front.
            Assert.Equal(($"{offer}", Middle.Object), (Middle.Item.Id, Loop.Keys.Focus?.Object));
        }
        // Two presses without a step between them must both count, although the ring has not yet
        // arrived anywhere: from 9 it goes to 7.
        Loop.Keys.Press(Key.Left);
        Loop.Keys.Press(Key.Left);
        Loop.Step(1);
        Assert.Equal("7", Middle.Item.Id);

        Dialog.ShowMessage("Title", "Body", default).Forget();
        Loop.Step(1);
        // The open message takes the keys, so the ring behind it must stay where it is.
        Type(Key.Left);
        Assert.Equal("7", Middle.Item.Id);
    }

    [Theory]
    [InlineData(false, -400)]
    [InlineData(false, 900)]
    [InlineData(true, -3)]
    [InlineData(true, 12)]
    public void An_arrow_key_goes_on_from_where_the_mouse_has_left_the_ring(bool byWheel, float distance)
    {
        OpenRing();
        Type(Key.Right);
        // The ring still turns when the mouse takes it.
        Loop.Keys.Press(Key.Right);
        Loop.Pointer.Move(Middle.Object.ToWorld(default));
        if (byWheel)
            Loop.Pointer.Wheel(new(0, distance));
        else
        {
            Loop.Pointer.Press(Loop.Pointer.Position);
            // The drag is split into ten moves, for example of -40 each for -400, so the ring
            // follows the pointer over the whole way.
            for (var step = 0; step < 10; step++)
                Loop.Pointer.Move(Loop.Pointer.Position + new Vector2(distance / 10, 0));
            Loop.Pointer.Release(Loop.Pointer.Position);
        }
        // Read at once after the mouse lets go. The turn that the key began must not go on
        // afterwards, and the next key counts from here and not from the key's former target.
        var middle = Middle.Index;
        Loop.Step(1);
        Assert.Equal(middle, Middle.Index);
        Type(Key.Right);
        Assert.Equal(middle + 1, Middle.Index);
    }

    [Fact]
    public void A_ring_that_has_rested_has_drawn_the_pictures_of_all_offers()
    {
        var drawn = new HashSet<Artwork>();
        Loop.Drawing += Note;
        Visit("store").Forget();
        // Ends the collecting before the ring is moved, so that only what was drawn while it
        // rested counts as drawn.
        Loop.Drawing -= Note;
        for (var place = 0; place < 40; place++)
        {
            // No step follows, so the cards must have their pictures as soon as the place is set.
            // A picture missing from the set would be drawn here for the first time, in the middle
            // of a turn.
            Seen<StoreView>().Single().UpdateProgress(place);
            Assert.Empty(Seen<StoreCard>().SelectMany(card => Pictures(card)).Except(drawn));
        }

        void Note() => drawn.UnionWith(Pictures(Loop.Scene.Root));

        // Sprites without artwork are left out, as they have nothing to draw.
        static IEnumerable<Artwork> Pictures(SceneObject part) => part.FindAll<Sprite>().Select(sprite => sprite.Artwork).OfType<Artwork>();
    }

    [Fact]
    public void A_category_leads_to_its_first_offer_also_from_its_last()
    {
        Visit("store");
        Press("Coins");
        Loop.Step(2);
        var first = Middle.Index;
        Seen<StoreView>().Single().UpdateProgress(first + 2);
        Loop.Step(1);
        // The same tab is pressed again, and must still turn the ring back by two places.
        Press("Coins");
        Loop.Step(2);
        Assert.Equal(first, Middle.Index);
    }

    /// <summary>Packs stand among the avatars, but have a link of their own.</summary>
    [Theory]
    [InlineData(ItemType.Front)]
    [InlineData(ItemType.Back)]
    [InlineData(ItemType.Table)]
    [InlineData(ItemType.Avatar)]
    [InlineData(ItemType.Pack)]
    [InlineData(ItemType.HardCoin)]
    public void A_link_leads_to_the_first_offer_of_its_kind(ItemType type)
    {
        Visit($"store/{type}");
        // The expected offer comes from the same arrangement that the store uses, so the test
        // holds when offers are added or moved.
        Assert.Equal(StoreViewWrapper.Arrange(App.Store.StoreItems).First(item => item.Type == type).Id, Middle.Item.Id);
    }

    [Fact]
    public void A_closed_offer_marks_its_own_category()
    {
        Visit("store");
        // Finds the nearest coins to the left of the middle: cards further right get the lowest
        // value and lose. Coins are arranged last, so on a ring without end they come just before
        // the first offer.
        var coins = Seen<StoreCard>().Where(card => card.Item.IsCoins).MaxBy(card => card.Index < Middle.Index ? card.Index : int.MinValue)!;
        Loop.Pointer.Tap(coins);
        Loop.Step(2);
        Press("back");
        Loop.Step(2);
        Assert.Equal((coins, ItemType.HardCoin), (Middle, Seen<TabStrip<ItemType>>().Single().Selected));
    }

    [Fact]
    public void Coins_that_were_taken_are_grey_until_the_next_day()
    {
        Visit("store/1001/detail");
        Press("Take them");
        Loop.Step(4);
        Assert.True(IsGrey());
        // Each frame lasts an hour, so a whole day passes in 24 frames.
        Loop.Step(24 * 3600, frame: 3600);
        Assert.False(IsGrey());

        bool IsGrey() => Middle.Object.FindNamed("shade")!.Active;
    }

    [Fact]
    public void An_offer_that_comes_back_while_its_picture_is_on_the_way_shows_it_once()
    {
        Start("Rowan");
        using var scope = DI.StartScope("art");
        // Replaces the loader only until the scope is disposed at the end of the test.
        DI.Register<IAvatarLoader>(new SlowArt(), scope);
        var card = StoreCard.Make();
        card.Object.Parent = Loop.Scene.Root;
        var data = new StoreCard.Data(Offer("face", ItemType.Avatar, 0, InventoryItemType.Avatar), new HashSet<long>());
        card.SetData(data);
        Loop.Step(0.5);
        // The card is emptied and filled again while the first picture is still loading. Both
        // loads have ended after the next two seconds, and only one of them may leave a picture on
        // the card.
        card.Clear();
        card.SetData(data);
        Loop.Step(2);
        Assert.Single(card.Picture.Children);
    }

    [Fact]
    public void An_offer_that_is_pressed_while_the_ring_turns_is_the_one_that_opens()
    {
        Visit("store");
        Press("Coins");
        Loop.Step(0.4);
        // After 0.4 seconds the ring is still on its way to the coins, and the card in the middle
        // is one that only passes by.
        var pressed = Middle.Item.Name;
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(3);
        // Makes sure that the ring was indeed still turning, since "Small Change" is where it was
        // heading.
        Assert.NotEqual("Small Change", pressed);
        Assert.Equal(pressed, Middle.Item.Name);
        Press("back");
        Loop.Step(2);
        Assert.Equal(pressed, Middle.Item.Name);
    }

    [Fact]
    public void Offers_stand_by_category_and_only_faces_come_in_packs()
    {
        // Within a category the index decides, so the pack with 8 stands between the faces with 7
        // and 9. Left out are the pack that mixes a face with a table, the pack of card fronts and
        // the offer of unknown type.
        Assert.Equal("front back1 back2 face1 pack face2 coins", string.Join(' ', StoreViewWrapper.Arrange(
        [
            Offer("coins", ItemType.HardCoin, 0), Offer("face2", ItemType.Avatar, 9), Offer("pack", ItemType.Pack, 8, InventoryItemType.Avatar),
            Offer("face1", ItemType.Avatar, 7), Offer("mixed", ItemType.Pack, 0, InventoryItemType.Avatar, InventoryItemType.Table),
            Offer("decks", ItemType.Pack, 0, InventoryItemType.CardFront), Offer("back2", ItemType.Back, 2), Offer("back1", ItemType.Back, 1),
            Offer("other", ItemType.Unknown, 0), Offer("front", ItemType.Front, 5),
        ]).Select(item => item.Id)));
    }

    [Fact]
    public void A_bought_item_can_be_put_on_at_once()
    {
        Visit("store/8/detail");
        Press("Buy");
        Loop.Step(0.5);
        Press("Don’t buy it");
        Loop.Step(0.5);
        // Turning down the question must not send anything to the backend.
        Assert.DoesNotContain(Buying, Network.Requests);
        Buy();
        Assert.Contains("All yours!", Texts);
        Loop.Step(3);
        // The user starts with 250 coins and this card back costs 80.
        Assert.Equal(("Ruby", 170), (Middle.Item.Name, Coins));
        Assert.Contains("Store", Texts);

        Press("Use it now");
        Loop.Step(1);
        Assert.Equal("Back_Ruby", App.Inventory.GetEquipedCardBackAssetId());
        Assert.Equal("In use", Middle.Item.Cost.Display);
        Assert.Single(Network.Requests, Buying);
    }

    [Fact]
    public void A_user_with_an_account_confirms_the_price_and_a_guest_is_offered_an_account()
    {
        var visit = Visit("store/14/detail");
        Press("Buy");
        Loop.Step(0.5);
        Press("Create an account");
        Loop.Step(1);
        Assert.Single(Seen<RegisterView>());
        // Going back from the registration must lead to the store and not out of it.
        BackHandler.KeyReleased();
        Loop.Step(3);
        Assert.False(visit.IsCompleted);
        Assert.Contains("Store", Texts);

        // From here on the user has an account, so the same button asks about the price instead of
        // offering an account.
        Run(Users.UpgradeGuestUser(new("rowan@example.org", "secret", false, null), default));
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(3);
        Press("Buy");
        Loop.Step(0.5);
        Assert.Contains("It costs 150 coins, and is yours for good.", Texts);
        Press("Yes");
        Loop.Step(1);
        // 250 coins less the price of 150.
        Assert.Equal(100, Coins);
    }

    [Theory]
    [InlineData(0, "Take them")]
    [InlineData(5, "Buy")]
    public void Coins_are_taken_at_once_unless_they_have_a_price(int price, string button)
    {
        Start("Rowan");
        // The wrapper is used without StoreFlow, so that the offer can have any price and the
        // choice itself can be watched.
        var view = new StoreViewWrapper(App, Open<StoreView>(), Header);
        view.SetData([Offer("coins", ItemType.HardCoin, 0, InventoryItemType.HardCoin) with { Price = CostGenerator.CreateHardCoin(1, price) }]);
        var choice = view.SelectBuy("coins", default);
        Loop.Step(3);
        Press(button);
        Loop.Step(1);
        // Without a price the choice is made by the press alone. With one it stays open, because
        // the guest is first asked about an account.
        Assert.Equal((price == 0, price > 0), (choice.IsCompleted, Texts.Contains("Keep what you buy")));
    }

    [Fact]
    public void A_user_with_too_few_coins_is_led_to_free_coins_and_back_to_the_offer()
    {
        Visit("store/21/detail");
        Buy();
        Assert.Contains("You need more coins for this. You win them when you play, and some are free every day.", Texts);
        Loop.Step(3);
        Assert.Equal("Small Change", Middle.Item.Name);

        // The reward for joining is 50 coins.
        Run(App.Events.ClaimReward(
            Loop.RunUntilEnd(App.Events.GetAchievements(Users.UserProfile!.UserId, default)).First().Reward, default));
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(2);
        Press("Take them");
        Loop.Step(8);
        // 250 at the start, 50 for joining and 3 from the free offer. The ring has then gone back
        // by itself to the table, which costs 300.
        Assert.Equal(303, Coins);
        Assert.Contains("Walnut", Texts);
        Buy();
        Loop.Step(4);
        Assert.Equal(3, Coins);
        // The wallet in the header has to follow the purchase, too.
        Assert.Equal("3", StoreWalletComponent.Instance!.Object.Find<Label>()!.Text);
    }

    [Fact]
    public void The_keys_go_along_to_the_free_coins()
    {
        Visit("store/20");
        Type(Key.Right);
        Type(Key.Enter);
        Loop.Step(1);
        Buy();
        for (var frame = 0; frame < 200; frame++)
        {
            // Goes frame by frame, because the focus could be left on a passing card for a moment
            // only while the ring turns.
            Loop.Step();
            Assert.True(Loop.Keys.Focus is null || Loop.Keys.Focus.Object == Middle.Object);
        }
        Type(Key.Enter);
        Loop.Step(1);
        Assert.Contains("Take them", Texts);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_purchase_is_made_once_even_if_the_answer_is_late_or_lost(bool isLost)
    {
        Visit("store/8/detail");
        // Unanswered differs from Lost: the purchase is made and only its answer is missing. The
        // app must then find out that the item is owned without sending the purchase again.
        Network.Unanswered = isLost ? Buying : null;
        Network.Held = isLost ? null : Buying;
        Buy();
        // Even after 20 seconds a held purchase still counts as running, so the loader stays and
        // no error is shown.
        Loop.Step(isLost ? 4 : 20);
        if (!isLost)
        {
            Assert.Single(Seen<LoaderView>());
            // A link would close the store before the user sees the result.
            Assert.Equal(DeepLinkingCts.Control.None, DeepLinkingCts.ControlType);
            Network.LetGo();
            Loop.Step(4);
        }
        Assert.Empty(Seen<ModalScreen>());
        Assert.True(Middle.Item.Owned);
        Assert.Equal(170, Coins);
        Assert.Single(Network.Requests, Buying);
    }

    [Fact]
    public void A_failed_purchase_says_so_and_can_be_tried_again()
    {
        Visit("store/8/detail");
        // Here the purchase itself doesn't reach the backend, so no coins are spent. The 170 at
        // the end show that only the second try was paid.
        Network.Lost = Buying;
        Buy();
        Assert.Contains("The store didn’t answer. You can safely try again: nothing is ever paid twice.", Texts);
        Press("OK");
        Loop.Step(3);
        Network.Lost = null;
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(2);
        Buy();
        Loop.Step(3);
        Assert.Equal(170, Coins);
    }

    [Fact]
    public void Only_offers_added_since_the_last_visit_are_new()
    {
        Visit("store");
        Assert.Empty(New());
        Press("close");
        Loop.Step(1);
        // Pretends that the last visit saw everything but offer 8. The first round then marks it
        // as new and, by showing it, records it as seen, so the second round finds nothing.
        App.SeenOffers.Replace(App.Store.StoreItems.Select(item => item.Id).Where(id => id != "8"));
        foreach (var expected in new[] { new[] { "8" }, [] })
        {
            new StoreFlow(App, Header).Execute(new(), default).Forget();
            Loop.Step(1);
            // Brings offer 8 to the middle, so that there is a card for it to look at.
            Loop.Scene.Root.Find<StoreView>()!.MoveTo("8", default).Forget();
            Loop.Step(2);
            Assert.Equal(expected, New());
            Press("close");
            Loop.Step(1);
        }

        string[] New() => [.. Seen<StoreCard>().Select(card => card.Item).Where(item => item.IsNew).Select(item => item.Id).Distinct()];
    }

    [Fact]
    public void A_store_that_cannot_be_reached_says_so_and_leads_back()
    {
        Network.Lost = "/list_store_items";
        var visit = Visit("store");
        Press("OK");
        Loop.Step(1);
        // A failed load ends the flow with a way to the games, not with an exception.
        Assert.Equal(new(new Link.Games()), visit.Result);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_store_that_still_loads_can_be_left_and_opened_again(bool byMouse)
    {
        // Set before Visit, so the store is still waiting for its offers when the user leaves it.
        Network.Held = "/list_store_items";
        var visit = Visit("store");
        Assert.Single(Seen<LoaderView>());
        Loop.Step(1);
        if (byMouse)
            Press("Cancel");
        else
            Escape();
        Loop.Step(1);
        Assert.True(visit.IsCompletedSuccessfully);
        Assert.Empty(Seen<LoaderView>());

        // The second store opens while the first request is still held. The late answers must fill
        // this one and not bring back the one that was left.
        new StoreFlow(App, Header).Execute(new(), default).Forget();
        Loop.Step(1);
        Network.LetGo();
        Loop.Step(2);
        Assert.Single(Seen<StoreView>());
        Assert.NotEmpty(Seen<StoreCard>());
    }

    [Fact]
    public void A_user_who_leaves_while_paying_gets_the_item()
    {
        using var tab = new CancellationTokenSource();
        var visit = Visit("store/8/detail", tab.Token);
        Network.Held = Buying;
        Buy();
        // Ends the flow while the purchase is under way. The views go at once, but the purchase
        // runs to its end and the inventory and coins are updated.
        tab.Cancel();
        Loop.Step(1);
        Assert.True(visit.IsCanceled);
        Assert.Empty(Seen<StoreView>());
        Assert.Empty(Seen<LoaderView>());
        Network.LetGo();
        Loop.Step(1);
        Assert.Contains(App.Inventory.Items, item => item.InventoryItem!.Name == "Ruby");
        Assert.Equal(170, Coins);
    }

    [Fact]
    public void An_offer_that_ends_while_it_is_looked_at_can_no_longer_be_bought()
    {
        Visit("store/14/detail", flags: FeatureFlagsConstants.StoreFakeLimitedOfferDeals);
        Assert.Contains(Texts, text => text.StartsWith("Only "));
        // Long enough for the offer made by the flag to run out while its details are open.
        Loop.Step(31);
        Assert.Contains("This offer has ended", Texts);
        Assert.False(Seen<Button>().Single(button => button.Object.Name == "view.store.highlight.buy").Interactable);
        Press("back");
        Loop.Step(2);
        // Back on the ring the card is still there but expired, and the store can be closed as
        // usual.
        Assert.True(Middle.Item.IsExpired);
        Press("close");
        Loop.Step(1);
        Assert.Empty(Seen<StoreView>());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_card_of_an_offer_that_ends_fades_unless_the_user_owns_the_item(bool isOwned)
    {
        Start("Rowan");
        var card = StoreCard.Make();
        card.Object.Parent = Loop.Scene.Root;
        // The offer ends three seconds from now by the test's clock, so it is open at the first
        // check and over after the five seconds below.
        var item = Offer("1", ItemType.HardCoin, 0) with { End = Clock.UtcNow.UtcDateTime.AddSeconds(3), Owned = isOwned };
        card.SetData(new(item, new HashSet<long>()));
        var shade = card.Object.FindNamed("shade")!;
        Assert.False(shade.Active);
        Loop.Step(5);
        Assert.Equal(!isOwned, shade.Active);
    }

    [Fact]
    public void An_offer_that_is_closed_while_it_opens_shrinks_from_its_present_size()
    {
        Visit("store/21");
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(0.8);
        var table = Loop.Scene.Root.FindNamed("highlight")!;
        var size = table.Scale.X;
        // Makes sure that the picture is still growing, neither at its first size nor at its last.
        Assert.InRange(size, 0.45f, 0.95f);
        Press("back");
        while (table.Exists())
        {
            // No frame of the closing may be larger than the picture was when "back" was pressed,
            // so it cannot jump to full size first.
            Assert.True(table.Scale.X <= size);
            Loop.Step();
        }
    }

    /// <summary>Card fronts, which are folded to one card before, a card back, a table and coins.</summary>
    [Theory]
    [InlineData(14)]
    [InlineData(8)]
    [InlineData(21)]
    [InlineData(1001)]
    public void The_large_picture_grows_out_of_the_small_one_and_shrinks_back_into_it(int offer)
    {
        Visit($"store/{offer}");
        var small = Middle.HighlightTransform;
        Loop.Pointer.Tap(Middle.Picture);
        SceneObject? large;
        // Stops at the first frame that has the large picture, since only then does it still cover
        // the small one.
        while ((large = Loop.Scene.Root.FindNamed("highlight")) is null)
            Loop.Step();
        AssertSamePlace(large);
        Loop.Step(2);
        Press("back");
        var last = 0f;
        while (large.Exists())
        {
            // Keeps the width of the last frame before the picture is removed, which must be
            // within a tenth of the small one.
            last = large.GetWorldRect().Size.X;
            Loop.Step();
        }
        Assert.Equal(small.GetWorldRect().Size.X, last, 0.1 * last);

        void AssertSamePlace(SceneObject picture)
        {
            var (one, other) = (small.GetWorldRect(), picture.GetWorldRect());
            Assert.Equal(0, small.WorldRotation, 0.1);
            Assert.Equal(one.Size.X, other.Size.X, 0.1 * one.Size.X);
            Assert.True((one.Centre - other.Centre).Length() < 20);
        }
    }

    [Fact]
    public void The_avatars_of_a_pack_leave_together_even_while_they_turn()
    {
        Visit("store/101/detail");
        var ring = Loop.Scene.Root.FindNamed("highlight")!;
        // Tapping the outermost face starts a turn, which is still running when "back" is pressed
        // a moment later.
        Loop.Pointer.Tap(ring.Children.MaxBy(face => face.Offset.X)!);
        Loop.Step(0.1);
        Press("back");
        Loop.Step(0.45);
        // A turn that went on would hold some faces back, so all of them have to be far out at the
        // same time.
        Assert.All(ring.Children, face => Assert.True(face.Offset.Y < -200));
    }

    [Fact]
    public void The_avatars_of_a_pack_can_be_turned_once_they_have_arrived()
    {
        Visit("store/101");
        Loop.Pointer.Tap(Middle.Picture);
        Loop.Step(0.7);
        var ring = Loop.Scene.Root.FindNamed("highlight")!;
        Turn();
        Loop.Step(1);
        // The largest face is the one in front, and after the turn it has to rest near the centre.
        var first = Largest();
        Assert.InRange(first.Offset.X, -50, 50);
        Turn();
        // No step comes before this check, so the wheel has to move the ring at once.
        Assert.NotSame(first, Largest());

        SceneObject Largest() => ring.Children.MaxBy(face => face.Scale.X)!;

        void Turn()
        {
            Loop.Pointer.Move(ring.ToWorld(ring.Area.Centre));
            for (var step = 0; step < 3; step++)
                Loop.Pointer.Wheel(new(0, 1));
        }
    }

    /// <summary>
    /// Makes an offer for 80 coins with its id as its name. The things are the kinds of items it
    /// contains, one of each, and the index is its place within its category.
    /// </summary>
    private static StoreItem Offer(string id, ItemType type, int index, params InventoryItemType[] things) => new(
        id, null, id, type, CostGenerator.CreateHardCoin(1, 80),
        [.. things.Select(kind => new StoreInventoryItemData(new(1, "", "", null, kind), 1))], index);

    /// <summary>A store with ten offers of coins.</summary>
    private StoreView OpenRing()
    {
        Start("Rowan");
        var store = Open<StoreView>();
        // The data is set directly, so that neither the backend nor a link decides what is on the
        // ring, and each id equals its index on the first round.
        store.SetData(new([.. Enumerable.Range(0, 10).Select(i => Offer($"{i}", ItemType.HardCoin, i))], new HashSet<long>()));
        Loop.Step(1);
        return store;
    }

    private Task<LandingSubFlowResult> Visit(string link, CancellationToken ct = default, params string[] flags)
    {
        Start("Rowan");
        // The flags have to be set before the flow starts, with the defaults kept beside those of
        // the test.
        FeatureFlags.SetEnabledFlags([.. FeatureFlagsConstants.DefaultFeatureFlags, .. flags]);
        Header.BindWallet(App.Coins);
        Header.Collapse();
        // Starts from another state than None, so that a test that finds None during a purchase
        // knows that the store has set it.
        DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
        var visit = new StoreFlow(App, Header).Execute((Link.Store)Link.Read($"app/{link}")!, ct);
        // Gives the store time to load and to reach the linked offer. The task is returned
        // unfinished, since it ends only when the store is left.
        Loop.Step(4);
        return visit;
    }

    /// <summary>Buys the open offer as a guest.</summary>
    private void Buy()
    {
        // Needs the details of an offer to be open, and a guest, since a user with an account gets
        // another question.
        Press("Buy");
        Loop.Step(0.5);
        Press("Buy as a guest");
        Loop.Step(0.8);
    }

    private sealed class SlowArt : IAvatarLoader
    {
        public async Task<Artwork> LoadAvatar(string id, CancellationToken ct)
        {
            // Waits before it answers, so that a card can be emptied and filled again in the
            // meantime. Every call returns an artwork of its own, which draws nothing.
            await Clock.FrameDelay(1, ct);
            return new((_, _) => { });
        }
    }
}
