/*
 * Shows the steps of a Gin Rummy round on two hands that are always the same. Dealt builds the
 * position, and Ask or End opens a table without a running flow and pushes the position to it. Ask
 * stops at one decision, while End goes from a knock to the score. Player 1 sits at seat 0 and
 * player 2 at seat 1.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.GinRummy;
using Tavorin.Zorvik.Table.GinRummy;
using static Tavorin.Zorvik.Cards.CardFace;
using static Tavorin.Zorvik.Cards.CardSuit;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>The moments of a round of Gin Rummy. The local player is 1.</summary>
internal sealed class GinRummyPages : IGalleryPages
{
    /// <summary>
    /// Makes the new games and also tells Ask which regions to hide.
    /// </summary>
    private static readonly GinRummyDefinition Game = new();

    /// <summary>
    /// Hand holds a run of hearts, 7 to 9, and three jacks. Rest fills it up in order: 10 cards
    /// take the three and the four, and 11 also take the queen as a card to discard. The ten and
    /// six of hearts in Other extend the run, so player 2 has something to lay off. No card may
    /// appear twice, because the second Give would take it from the first hand.
    /// </summary>
    private static readonly (CardFace Face, CardSuit Suit)[]
        Hand = [(Seven, Hearts), (Eight, Hearts), (Nine, Hearts), (Jack, Spades), (Jack, Clubs), (Jack, Diamonds), (Ace, Clubs), (Two, Diamonds)],
        Rest = [(Three, Spades), (Four, Clubs), (Queen, Diamonds)],
        Other = [(King, Spades), (King, Hearts), (King, Clubs), (Ten, Hearts), (Six, Hearts), (Five, Spades), (Five, Clubs), (Two, Spades)];

    /// <summary>
    /// The pages from gin/hands to gin/round run the same End and differ only in Seconds, from 4.8
    /// to 15, so a change to End affects them all.
    /// </summary>
    public IEnumerable<GalleryPage> Pages =>
    [
        new("gin/deal", _ => GamePages.Start<GinRummyView>(GameMode.GinRummy)) { Seconds = 1.5 },
        new("gin/up-card", _ => Ask(Dealt(10), GinRummyPhase.TakeUpCard)) { Seconds = 2 },
        new("gin/up-card-in-time", _ => Ask(Dealt(10) with { PlayerTimeLimits = new SeatTable<float>([1, 2], 6) }, GinRummyPhase.TakeUpCard))
        {
            Seconds = 2,
        },
        new("gin/draw", _ => Ask(Dealt(10), GinRummyPhase.DrawCard)) { Seconds = 2 },
        new("gin/other-draws", _ => Ask(Dealt(10), GinRummyPhase.DrawCard, player: 2)) { Seconds = 2 },
        new("gin/discard", _ => Ask(Dealt(11), GinRummyPhase.DiscardCard)) { Seconds = 2 },
        new("gin/knock", _ => Ask(Dealt(11), GinRummyPhase.Knock)) { Seconds = 2 },
        new("gin/hands", _ => End(GameActions.EndRound)) { Seconds = 4.8 },
        new("gin/laid-off", _ => End(GameActions.EndRound)) { Seconds = 7.5 },
        new("gin/deadwood", _ => End(GameActions.EndRound)) { Seconds = 9.5 },
        new("gin/points", _ => End(GameActions.EndRound)) { Seconds = 10.4 },
        new("gin/round", _ => End(GameActions.EndRound)) { Seconds = 15 },
        new("gin/end", _ => End(GameActions.EndGame)) { Seconds = 15 },
    ];

    /// <summary>Deals two fixed hands, with melds and deadwood to look at.</summary>
    private static GinRummyData Dealt(int cards)
    {
        // The seed decides the up card, which is the one card that stays where the deal put it.
        var data = (Game.NewGame([1, 2], Clock.NoLimit) with { DealerId = 1 }).Deal(new Random(3));
        // Returns the dealt hands to the draw pile, so that no random card is left in them.
        var deck = data.Cards.Move(data.Cards.Where(card => card.Region != GinRummyRegions.PlayPile), GinRummyRegions.DrawPile, faceUp: false);
        deck = Give(deck, [.. Hand, .. Rest.Take(cards - Hand.Length)], seat: 0);
        deck = Give(deck, [.. Other, (Nine, Clubs), (Three, Diamonds)], seat: 1);
        // Starts from the data with the new deck, since the melds have to be found in the fixed
        // hands and not in the dealt ones.
        return data.PlayerIds.Aggregate(data with { Cards = deck }, (table, player) => table with
        {
            Melds = table.Melds.With(player, GinRummyRules.GetBestMelds(table.GetPlayerHand(player))),
        });
    }

    /// <summary>
    /// Searches the whole deck, the play pile included, so an up card that is also listed here
    /// would leave the play pile.
    /// </summary>
    private static Deck Give(Deck deck, (CardFace Face, CardSuit Suit)[] cards, int seat) =>
        deck.Move(deck.Where(card => cards.Contains((card.Face, card.Suit))), GinRummyRegions.Hand(seat), faceUp: true);

    private static async Task Ask(GinRummyData data, GinRummyPhase phase, uint player = 1)
    {
        var view = await GamePages.Start<GinRummyView>(GameMode.GinRummy, play: false);
        // Hides what seat 0 may not see. The view is then shown and asked with the same data.
        data = data with { Phase = phase, InTurnId = player, Cards = data.Cards.Hide(Game.GetHiddenRegions(0).AsSpan()) };
        view.PushGame(data);
        // When player 2 is in turn, the table only shows the wait. The question is not awaited, so
        // the page is ready while it is still open.
        if (player == 1)
            view.Ask(data, player, view.Lifetime).Forget();
    }

    /// <summary>Ends a round in which the local player has knocked.</summary>
    private static async Task End(string action)
    {
        var view = await GamePages.Start<GinRummyView>(GameMode.GinRummy, play: false, longNames: true);
        // Nothing is hidden here, so both hands are pushed face up.
        var data = Dealt(11).AcceptKnock(1) with { Phase = GinRummyPhase.Knock };
        view.PushGame(data);
        await Clock.FrameDelay(0.6);
        // The second push follows the knock after a pause, so the view gets two separate states.
        // The phase is set last, on the result of EndRound.
        view.PushGame(data.CalculateScore().EndRound() with { Phase = GinRummyPhase.EndRound });
        view.PushAction(action);
    }
}
