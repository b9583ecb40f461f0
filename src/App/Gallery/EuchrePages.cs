/*
 * Sets up fixed moments of a Euchre round and shows each on a gallery page. A page builds its
 * table by chaining helpers: Dealt deals, Named adds the trump, and Alone, TakeUpCard or Played go
 * on from there, each returning changed data. Ask then shows the table at a given phase, while End
 * plays out scores and announces a result. Cards are hidden only as the last step before showing,
 * since the helpers need the real ones.
 */
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Euchre;
using static Tavorin.Zorvik.Game.Euchre.EuchrePhase;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>The moments of a round of Euchre. The local player is 1, and the partner 3.</summary>
internal sealed class EuchrePages : IGalleryPages
{
    private static readonly EuchreDefinition Game = new();

    public IEnumerable<GalleryPage> Pages =>
    [
        new("euchre/deal", _ => GamePages.Start<EuchreView>(GameMode.Euchre)) { Seconds = 2 },
        new("euchre/up-card-as-dealer", _ => Ask(Dealt(dealer: 1), PickUpCardTrump)) { Seconds = 2 },
        new("euchre/up-card-as-partner", _ => Ask(Dealt(dealer: 3), PickUpCardTrump)) { Seconds = 2 },
        new("euchre/up-card-as-opponent", _ => Ask(Dealt(dealer: 4), PickUpCardTrump)) { Seconds = 2 },
        new("euchre/up-card-of-another", _ => Ask(Dealt(dealer: 4), PickUpCardTrump, player: 2)) { Seconds = 2 },
        new("euchre/name-a-suit", _ => Ask(Dealt(dealer: 4), PickAnyTrump)) { Seconds = 2 },
        new("euchre/stuck-dealer", _ => Ask(Dealt(dealer: 1), StickTheDealer)) { Seconds = 2 },
        new("euchre/alone", _ => Ask(Named(dealer: 4, maker: 1), AskPlayAlone)) { Seconds = 2 },
        new("euchre/partner-alone", _ => Ask(Named(dealer: 4, maker: 3), AskPartnerPlayAlone)) { Seconds = 2 },
        new("euchre/discard", _ => Ask(TakeUpCard(Named(dealer: 1, maker: 2)), DiscardCard)) { Seconds = 2 },
        new("euchre/trick", _ => Ask(Played(Named(dealer: 1, maker: 1), 2), PlayCard)) { Seconds = 2 },
        new("euchre/trick-against-lone-hand", _ => Ask(Played(Alone(Named(dealer: 4, maker: 2)), 2), PlayCard)) { Seconds = 2 },
        new("euchre/partner-plays-alone", _ => Ask(Played(Alone(Named(dealer: 1, maker: 3)), 2), PlayCard, player: 3)) { Seconds = 2 },
        new("euchre/in-words", _ =>
        {
            // This page doesn't go through Ask, so it sets the player in turn and hides the cards
            // itself.
            var data = Played(Named(dealer: 1, maker: 1), 2) with { InTurnId = 1 };
            new EuchreTextView(ViewController.Create(), localPlayerId: 1)
                .PushGame(data with { Cards = data.Cards.Hide(Game.GetHiddenRegions(0).AsSpan()) });
        }),
        new("euchre/round", _ => End(GameActions.EndRound, 1)) { Seconds = 4 },
        new("euchre/round-flair", _ => End(GameActions.EndRound, 1)) { Seconds = 1.5 },
        new("euchre/end", _ => End(GameActions.EndGame, 5)) { Seconds = 4 },
    ];

    /// <summary>
    /// The fixed seed gives the same cards each time, so pages with the same dealer start from the
    /// same deal.
    /// </summary>
    private static EuchreData Dealt(uint dealer) =>
        (Game.NewGame([1, 2, 3, 4], Clock.NoLimit) with { DealerId = dealer }).StartRound().Deal(new Random(11));

    /// <summary>
    /// Makes the up card's suit trump, named by the maker. The card stays on the play pile, where
    /// TakeUpCard or Played picks it up.
    /// </summary>
    private static EuchreData Named(uint dealer, uint maker)
    {
        var data = Dealt(dealer);
        return data with { Trump = new(data.TopPlayPileCard.Suit, maker) };
    }

    /// <summary>
    /// Takes the lone player from the trump's maker, so the data must come from Named.
    /// </summary>
    private static EuchreData Alone(EuchreData data) => data with { Alone = new(true, true, data.Trump.PlayerId) };

    private static EuchreData TakeUpCard(EuchreData data) =>
        data with { Cards = data.Cards.Move(data.TopPlayPileCard, Regions.Hand(data.SeatOf(data.DealerId))) };

    /// <summary>Removes the up card, and lets some players play the first card that is allowed.</summary>
    private static EuchreData Played(EuchreData data, int cards)
    {
        data = data with { Cards = data.Cards.Move(data.TopPlayPileCard, Regions.DrawPile, faceUp: false), Phase = PlayCard };
        // Those who sit out are dropped before the count, so 2 means two cards really played. Each
        // player chooses from the table that the one before has left, so the second card is picked
        // with the first already played.
        return data.PlayersFrom(data.FirstToPlay).Where(player => !data.SitsOut(player)).Take(cards).Aggregate(
            data, (table, player) => EuchreRules.PlayCard.Apply(table, player, table.GetPlayableCards(player)[0].ID));
    }

    private static async Task Ask(EuchreData data, EuchrePhase phase, uint player = 1)
    {
        var view = await GamePages.Start<EuchreView>(GameMode.Euchre, play: false);
        // The hidden regions are those for 0 whoever is in turn, so the view keeps the same side
        // when player 2 or 3 acts.
        data = data with { Phase = phase, InTurnId = player, Cards = data.Cards.Hide(Game.GetHiddenRegions(0).AsSpan()) };
        view.PushGame(data);
        // Only the local player gets the question; for others the page shows the table while they
        // are in turn. The question isn't awaited, as it may stay open as long as the view.
        if (player == 1)
            view.Ask(data, player, view.Lifetime).Forget();
    }

    private static async Task End(string action, int rounds)
    {
        var view = await GamePages.Start<EuchreView>(GameMode.Euchre, play: false, longNames: true);
        var data = Named(dealer: 4, maker: 1).CollectCards();
        for (var round = 0; round < rounds; round++)
        {
            // Player 1 has 3 in each round, and player 3 has 2 in rounds 0, 2 and 4 but -1 in
            // rounds 1 and 3. A single round thus gives 3 + 2 = 5, all the tricks.
            data = data with { TrickScore = new([new(1, 3), new(2, 0), new(3, round % 2 == 0 ? 2 : -1), new(4, 0)]) };
            // The result feeds the next pass, so scores build up over the rounds. The phase is set
            // last, over whatever EndRound leaves.
            data = data.AwardRound().EndRound() with { Phase = EndPlayedRound };
            view.PushGame(data);
        }
        // Comes after the last round was pushed, so the view already has the final scores.
        view.PushAction(action);
    }
}
