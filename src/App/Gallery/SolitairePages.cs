/*
 * Shows moments of a Solitaire game, from positions that are either played out by the hints or
 * laid by hand. Open puts a position on a table without a running flow and asks player 1 for a
 * move. Press builds on Open and clicks a button, and Win builds on Press and plays the ending.
 * The deals have fixed seeds, so the same position comes back each time.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Solitaire;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.App.Gallery;

/// <summary>The moments of a game of Solitaire.</summary>
internal sealed class SolitairePages : IGalleryPages
{
    /// <summary>
    /// Has to stay above LongColumns, because static fields are initialized in the order of the
    /// text and LongColumns deals from this one. The cards are not dealt yet. Stuck spreads them
    /// over seven piles as they lie, and the last seven of 52, with indexes 45 to 51, become the
    /// open cards on top.
    /// </summary>
    private static readonly SolitaireData Start = new SolitaireDefinition().NewGame([1], Clock.NoLimit) with { Phase = SolitairePhase.Play };

    /// <summary>The longest column that there can be, from king to ace on six hidden cards, and the other cards beside it.</summary>
    private static readonly SolitaireData LongColumns = Enumerable.Range(0, 13).Aggregate(
        Start.Deal(new Random(6)), (data, i) => data with
        {
            Cards = data.Cards.Move(
                data.Cards.First(card => card.Face == CardOrders.AceLow[12 - i] && card.Suit == (i % 2 == 0 ? CardSuit.Spades : CardSuit.Hearts)),
                TableauPiles[6],
                faceUp: true),
        });

    /// <summary>
    /// Finish, win and end all run Win and differ only in Seconds. Win waits 1.2 + 3 = 4.2 before
    /// it pushes the end, and solitaire/finish has just 2.4.
    /// </summary>
    public IEnumerable<GalleryPage> Pages =>
    [
        new("solitaire/middle", _ => Open(Play(60))) { Seconds = 2 },
        new("solitaire/long-columns", _ => Open(LongColumns)) { Seconds = 2 },
        new("solitaire/long-columns-in-large-print", _ => Open(LongColumns, "Front_LargeClassic")) { Seconds = 2 },
        new("solitaire/drag", async _ =>
        {
            var view = await Open(LongColumns);
            await Clock.FrameDelay(1.5);
            // The column ends in four, three, two and ace, so the fourth card from the end is the
            // four of hearts, and three cards lie on it.
            var card = view.Object.Find<Visualizer>()!.GetCardByID(LongColumns.Cards.In(TableauPiles[6])[^4].ID)!;
            // A point 6 units inside the card's edge, on the strip that the next card leaves free.
            // It is worked out after the wait, from where the card is by then.
            var edge = card.Object.WorldPosition + new Vector2(0, (card.Size.Y / 2) - 6);
            GameLoop.Current.Pointer.Press(edge);
            // The pointer is never released, so the cards stay in the middle of the drag.
            GameLoop.Current.Pointer.Move(edge + new Vector2(-360, 60));
        }) { Seconds = 2 },
        new("solitaire/hint", _ => Press(Play(3), "view.maingame.solitaire.hint")) { Seconds = 2 },
        new("solitaire/no-hint", _ => Press(Stuck, "view.maingame.solitaire.hint")) { Seconds = 3 },
        new("solitaire/empty-stock", _ => Open(Drawn(Play(40)))) { Seconds = 2 },
        new("solitaire/stuck", _ => Open(Stuck with { RoundsWithoutPlayedCards = 2 })) { Seconds = 2 },
        new("solitaire/complete", _ => Open(Finished with { CanAutoComplete = true })) { Seconds = 2 },
        new("solitaire/menu", _ => Press(Play(60), "menu")) { Seconds = 2.5 },
        new("solitaire/finish", _ => Win()) { Seconds = 2.4 },
        new("solitaire/win", _ => Win()) { Seconds = 6 },
        new("solitaire/end", _ => Win()) { Seconds = 9 },
        new("solitaire/end-on-a-server", async _ =>
        {
            // The rankings come after the end has been pushed, as an addition to a result that is
            // already there.
            var view = await Win();
            view.UpdateRankings([new RankingData("You", 0, 0, -1, false)]);
        }) { Seconds = 9 },
    ];

    /// <summary>A game that is nearly won, with all cards open in four columns.</summary>
    private static SolitaireData Finished => CardOrders.AceLow.Reverse().Index().Aggregate(Play(20), (data, next) => data with
    {
        Cards = Enumerable.Range(0, 4).Aggregate(data.Cards, (cards, column) => cards.Move(
            cards.First(card => card.Face == next.Item && card.Suit == Suits[(column + (next.Index % 2 * 2)) % 4]),
            TableauPiles[column],
            faceUp: true)),
    });

    /// <summary>
    /// The order matters to Finished, which steps two places on for every other rank to change the
    /// colour. Column 0 gets the king of spades, Suits[0], then the queen of hearts, Suits[2];
    /// column 3 gets the king of diamonds, then the queen of clubs, since (3 + 2) % 4 = 1.
    /// </summary>
    private static CardSuit[] Suits => [CardSuit.Spades, CardSuit.Clubs, CardSuit.Hearts, CardSuit.Diamonds];

    /// <summary>A game that is stuck: nothing can be drawn, and no open card fits anywhere.</summary>
    private static SolitaireData Stuck => Start with
    {
        ScoreData = [new(SolitaireMoveType.ResetStock, 70, -1400)],
        MoveHistory = [SolitaireMove.Draw],
        Cards = Start.Cards.Index().Aggregate(Start.Cards, (cards, next) =>
            cards.Move(next.Item, TableauPiles[next.Index % 7], faceUp: next.Index >= 45)),
    };

    /// <summary>Plays some moves of Solitaire from a fixed deal, as the hints advise.</summary>
    private static SolitaireData Play(int moves)
    {
        var data = Start.Deal(new Random(5));
        for (var i = 0; i < moves && !data.HasWon(); i++)
        {
            // The advised moves come first, then drawing, then resetting the stock, and the first
            // allowed one is played. Draws and resets count as moves too. First throws if none is
            // allowed.
            var wishes = SolitaireAi.UsefulMoves(data).Select(move => move.Turn);
            data = wishes.Append(new(SolitaireAction.DrawCards)).Append(new(SolitaireAction.ResetStock))
                .First(turn => turn.IsAllowed(data)).Apply(data);
        }
        // Finished replaces only the cards of this result, so it keeps the cleared flag and the
        // score of its 20 moves.
        return data with { HasPlayed = false };
    }

    private static SolitaireData Drawn(SolitaireData data)
    {
        // Ends only because each draw takes cards from the stock; a stock that is already empty is
        // left alone.
        while (data.Cards.AnyIn(StockPile))
            data = data.DrawCards();
        return data;
    }

    private static async Task<SolitaireView> Open(SolitaireData data, string? fronts = null)
    {
        var view = await GamePages.Start<SolitaireView>(GameMode.Solitaire, play: false, fronts: fronts);
        // No flow runs, so the start, the game and the question are sent from here, in this order.
        // The question stays open while the caller goes on.
        view.PushAction(GameActions.StartGame);
        view.PushGame(data);
        view.Ask(data, 1, view.Lifetime).Forget();
        return view;
    }

    /// <summary>Presses the button with a name or a text.</summary>
    private static async Task<SolitaireView> Press(SolitaireData data, string name)
    {
        var view = await Open(data);
        await Clock.FrameDelay(1.2);
        // Matches the object's name or the label's text, so a new wording on a button can break a
        // page. First throws if no button matches.
        view.Object.FindAll<Button>().First(button => button.Object.Name == name || button.Object.Find<Label>()?.Text == name).Click();
        return view;
    }

    private static async Task<SolitaireView> Win()
    {
        var view = await Press(Finished with { CanAutoComplete = true }, "Automatic");
        await Clock.FrameDelay(3);
        // Finished is worked out a second time, but its fixed seed leads to the same position as
        // the one on the table. The final state comes from AutoComplete, because nothing here
        // reads the answer to the question that Open asked.
        view.PushGame(Finished.AutoComplete() with { Phase = SolitairePhase.End });
        view.PushAction(GameActions.EndGame);
        return view;
    }
}
