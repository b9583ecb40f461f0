/*
 * Tests the table on which users see and choose their card backs, card faces and tables, along
 * with the layouts and the store preview that go with it. Most tests call Visit, which puts a
 * known background in place, buys an item if asked and opens the flow; they then press buttons,
 * step the loop and compare the background with the packaged tables. The task from Visit ends when
 * the user leaves, and its result tells where to go next. Some tests hold back or lose the
 * "activate" request to see what happens between a choice and its answer.
 */
using System.Globalization;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Wardrobe;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class WardrobeTests : LobbyTest
{
    /// <summary>
    /// Draws nothing. It is only recognised by reference, to see whether the background from before
    /// has come back.
    /// </summary>
    private static readonly Artwork Night = new((_, _) => { });

    private Inventory Inventory => App.Inventory;

    private Artwork? Background => App.Screens.OpenBackground().Artwork;

    /// <summary>
    /// Neighbouring cards are 15 degrees apart and the fan is centred on 0: four cards span 45
    /// degrees, from 22.5 to -22.5. From the centre, the outermost cards come first and the middle
    /// comes last, so five cards end with 0.
    /// </summary>
    [Theory]
    [InlineData(3, false, "15 0 -15")]
    [InlineData(4, false, "22.5 7.5 -7.5 -22.5")]
    [InlineData(3, true, "-15 15 0")]
    [InlineData(4, true, "22.5 -22.5 7.5 -7.5")]
    [InlineData(5, true, "-30 30 -15 15 0")]
    [InlineData(6, true, "37.5 -37.5 22.5 -22.5 7.5 -7.5")]
    public void A_pile_fans_out_evenly_with_the_last_card_or_the_middle_one_on_top(int count, bool startFromCenter, string turns)
    {
        var pile = new SceneObject("pile", Loop.Scene.Root);
        for (var number = 0; number < count; number++)
            _ = new SceneObject("card", pile);
        pile.Add(new PileLayout { Radius = 100, StartFromCenter = startFromCenter });
        Assert.Equal(turns, string.Join(' ', pile.Children.Select(card => MathF.Round(card.Rotation, 2).ToString(CultureInfo.InvariantCulture))));
        // The cards lie on a circle around the point (0, -100), so each one is a radius away from
        // it.
        Assert.All(pile.Children, card => Assert.Equal(100, (card.Position + new System.Numerics.Vector2(0, 100)).Length(), 0.01));
    }

    /// <summary>
    /// With 13 cards, six steps lie to the left of the middle card: 6 * 66 = 396. With four, the
    /// distance equals two steps and one width: 2 * 66 + 100 = 232.
    /// </summary>
    [Theory]
    [InlineData(13, -396)]
    [InlineData(4, -232)]
    public void A_row_begins_to_the_left_of_its_middle(int count, float first) =>
        Assert.Equal(first, CardDisplay.FirstPlace(count, step: 66, width: 100));

    [Theory]
    [InlineData(1, 52, 3)]
    [InlineData(4, 52, 4)]
    [InlineData(1, 2, 2)]
    [InlineData(0, 0, 0)]
    public void Decks_that_are_not_owned_show_a_card_each_and_three_at_least(int decks, int cards, int shown)
    {
        // The first argument is the least number of pictures. One deck of 52 gives three cards,
        // four decks give one each, and a deck of two can't give more than two. Each picture is an
        // object of its own, so Distinct finds any card that is shown twice.
        var pictures = Loop.RunUntilEnd(InventoryFlow.GetItemSprites(
            3,
            [.. Enumerable.Range(0, decks).Select(deck => $"{deck}")],
            (_, _) => Task.FromResult<IReadOnlyList<Artwork>>([.. Enumerable.Range(0, cards).Select(_ => new Artwork((_, _) => { }))]),
            default));
        Assert.Equal(shown, pictures.Distinct().Count());
    }

    [Fact]
    public void A_chosen_table_is_shown_at_once_and_the_usual_background_comes_back_at_the_end()
    {
        var visit = Visit("Blue Felt");
        // Nothing has been chosen yet, so the first packaged table is shown instead of Night.
        Assert.Same(PackagedContent.Tables.Values.First(), Background);
        var hand = Seen<CardDisplay>().Last().Object.FindAll<Sprite>().Select(card => card.Artwork).ToList();
        Assert.Equal((CardDisplay.Count, CardDisplay.Count), (hand.Count, hand.Distinct().Count()));
        Press("Table");
        Loop.Step(1);
        // Visit bought only Blue Felt. A press on Green Felt, which was not bought, leaves the
        // window open and chooses nothing.
        PressItem("Green Felt");
        Loop.Step(1);
        Assert.Single(Seen<ModalScreen>());
        PressItem("Blue Felt");
        Loop.Step(1);
        Assert.Empty(Seen<ModalScreen>());
        Assert.Same(PackagedContent.Tables["Table_Blue"], Background);

        Press("close");
        Loop.Step(2);
        Assert.Equal(new(new Link.Games()), visit.Result);
        // The chosen table belongs to this visit only; closing must bring back what Visit had set.
        Assert.Same(Night, Background);
    }

    [Fact]
    public void An_item_counts_as_seen_once_the_user_has_pointed_at_it()
    {
        Visit("Blue Felt");
        Press("Table");
        Loop.Step(1);
        Assert.True(IsNew());
        // The pointer only moves here. No press is needed for the item to lose its mark.
        Loop.Pointer.Move(Item("Blue Felt").Object.WorldPosition);
        Loop.Step(0.1);
        Assert.False(IsNew());

        bool IsNew() => Inventory.Items.Single(item => item.InventoryItem!.Name == "Blue Felt").IsNew;
    }

    [Fact]
    public void A_failed_choice_says_so_and_can_be_made_again()
    {
        Visit("Blue Felt");
        Press("Table");
        Loop.Step(1);
        Network.Lost = "activate";
        PressItem("Blue Felt");
        Loop.Step(1);
        // The message lies on top of the window, which stays open, so there are two.
        Assert.Equal(2, Seen<ModalScreen>().Count());
        Press("OK");
        Loop.Step(1);
        Assert.True(Item("Blue Felt").Object.Find<ClickZone>()!.CanBePressed);

        Network.Lost = null;
        PressItem("Blue Felt");
        Loop.Step(1);
        Assert.Same(PackagedContent.Tables["Table_Blue"], Background);
    }

    [Fact]
    public void A_choice_is_shown_even_if_the_user_closes_the_window_before_the_answer()
    {
        Visit("Blue Felt");
        Press("Table");
        Loop.Step(1);
        Network.Held = "activate";
        PressItem("Blue Felt");
        Loop.Step(0.5);
        // The first choice is still waiting for its answer. This second press must not take its
        // place, as the check at the end shows.
        PressItem("Green Felt");
        Escape();
        Assert.Empty(Seen<ModalScreen>());
        // The background changes only with the answer, not with the press.
        Assert.Same(PackagedContent.Tables.Values.First(), Background);

        Network.LetGo();
        Loop.Step(1);
        Assert.Same(PackagedContent.Tables["Table_Blue"], Background);
    }

    [Theory]
    [InlineData("Card backs", ItemType.Back)]
    [InlineData("Card faces", ItemType.Front)]
    [InlineData("Table", ItemType.Table)]
    public void Each_window_leads_to_its_category_in_the_store(string tag, ItemType heading)
    {
        var visit = Visit();
        Press(tag);
        Loop.Step(1);
        // Enter closes the window without following the link to the store. The visit goes on, so
        // the same window can be opened again.
        Type(Key.Enter);
        Assert.Empty(Seen<ModalScreen>());
        Press(tag);
        Loop.Step(1);
        Press("Have a look");
        Loop.Step(2);
        Assert.Equal(new(new Link.Store(heading)), visit.Result);
    }

    [Fact]
    public void Items_that_the_user_owns_or_cannot_buy_any_more_are_not_advertised()
    {
        Start("Rowan");
        var backs = Inventory.GetCardBacks();
        StoreItem[] offers =
        [
            Offer(ItemType.Back, 99, backs[0].InventoryItem!.Name), Offer(ItemType.Front, 98, "Others"),
            Offer(ItemType.Front, 97, "Ended") with { End = Clock.UtcNow.UtcDateTime.AddDays(-1) },
        ];
        Assert.Empty(InventoryFlow.GetUnownedItemsOfType(offers, ItemType.Back, backs));
        // Of the two card faces on offer, 97 ended a day ago, which leaves 98. The answer holds
        // the content ids of the items, not their names.
        Assert.Equal(["art 98"], InventoryFlow.GetUnownedItemsOfType(offers, ItemType.Front, Inventory.GetCardFronts()));
    }

    [Fact]
    public void A_preview_shows_an_offer_on_a_table_and_then_the_page_before_and_hides_no_notice()
    {
        Start("Rowan");
        var screens = App.Screens;
        screens.OpenBackground().SetSprite(Night);
        var page = Open<StorePage>();
        var preview = new PreviewFlow(App, Header);
        // Coins have no look that could be shown on a table, so the preview refuses them.
        Assert.Throws<InvalidDataException>(() => Loop.RunUntilEnd(preview.Execute(Offer(ItemType.HardCoin, 1, "Coins"), null, default)));

        var pack = new StoreItem("1", null, "Two tables", ItemType.Pack, CostGenerator.CreateHardCoin(1, 10),
            [new(new(17, "Blue", "", "Table_Blue", InventoryItemType.Table), 1), new(new(18, "Red", "", "Table_Burgundy", InventoryItemType.Table), 1)]);
        // The notice lasts longer than the three seconds below, so only the preview could make it
        // disappear.
        AchievementsNotifications.Inform("Marlowe invites you", "", seconds: 10);
        // The pack lists the blue table first, but with 18 as the second argument the burgundy one
        // is shown.
        var visit = preview.Execute(pack, [18], default);
        Loop.Step(3);
        Assert.Contains("Marlowe invites you", Texts);
        Assert.Same(PackagedContent.Tables["Table_Burgundy"], Background);
        Assert.False(page.IsActive);
        Assert.Null(FindButton("Table"));

        Press("back");
        Loop.Step(2);
        Assert.True(visit.IsCompletedSuccessfully);
        Assert.True(page.IsActive);
        Assert.Same(Night, Background);
    }

    /// <summary>
    /// The content is a card back whatever the type, so a filter by type has to go by the offer
    /// itself.
    /// </summary>
    private static StoreItem Offer(ItemType type, long id, string name) => new(
        $"{id}", null, name, type, CostGenerator.CreateHardCoin(id, 10), [new(new(id, name, "", $"art {id}", InventoryItemType.CardBack), 1)]);

    /// <summary>Opens the table with the user's items, and waits until the cards are dealt.</summary>
    /// <param name="bought">The name of an item that the user buys before.</param>
    private Task<LandingSubFlowResult> Visit(string? bought = null)
    {
        Start("Rowan");
        App.Screens.OpenBackground().SetSprite(Night);
        // The purchase comes before the flow is opened, so the item is already owned when the
        // table appears.
        if (bought is not null)
        {
            Run(App.Store.Initialize(default));
            Run(App.Checkout.Buy(App.Store.StoreItems.First(item => item.Name == bought), default));
        }
        var visit = new InventoryFlow(App, Header).Execute(default);
        Loop.Step(4);
        return visit;
    }

    private InventoryItemUi Item(string name) => Seen<InventoryItemUi>().First(item => item.Object.Find<Label>()!.Text == name);

    private void PressItem(string name) => Loop.Pointer.Tap(Item(name));

    /// <summary>
    /// An empty page that only serves to show whether the preview hides the page below it and
    /// brings it back.
    /// </summary>
    private sealed class StorePage : LobbyPage
    {
        protected override SceneObject BuildPage() => new("page");
    }
}
