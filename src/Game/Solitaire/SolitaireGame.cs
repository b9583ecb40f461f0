using Tavorin.Zorvik.Cards;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>What players do with the cards. <see cref="SolitaireRules"/> tells whether they may.</summary>
public static class SolitaireGame
{
    /// <summary>After so many turns of the stock without a useful move, the player may be stuck.</summary>
    public const int CheckForStuckAfterInactiveRoundsCount = 2;

    /// <summary>Takes all cards back, and sets the moves and points to nothing.</summary>
    public static SolitaireData ResetData(this SolitaireData data) =>
        new(data.PlayerId, data.Cards.Move(data.Cards, DealPile, faceUp: false)) { Config = data.Config, PlayedRounds = data.PlayedRounds };

    /// <summary>Shuffles and deals one to seven cards to the tableaus, the last of each open, and the rest to the stock.</summary>
    public static SolitaireData Deal(this SolitaireData data, Random random)
    {
        var deck = data.Cards.Shuffle(random);
        var dealt = 0;
        foreach (var (covered, tableau) in TableauPiles.Index())
        {
            deck = deck.Move(deck.Skip(dealt).Take(covered + 1), tableau, faceUp: false);
            dealt += covered + 1;
            deck = deck.Turn(deck[dealt - 1], faceUp: true);
        }
        return data with { Cards = deck.Move(deck.Skip(dealt), StockPile, faceUp: false) };
    }

    /// <summary>Plays a card and all cards that lie on it.</summary>
    public static SolitaireData PlayCard(this SolitaireData data, int cardId, byte toRegion)
    {
        var card = data.Cards.GetCard(cardId);
        var next = data.MoveCard(card, toRegion).Record(new SolitaireMove(GetMoveType(card.Region, toRegion), cardId, card.Region, toRegion));
        return card.Region == TalonPile ? next.GotAnywhere() : next;
    }

    public static SolitaireData Flip(this SolitaireData data, int cardId) =>
        (data with { Cards = data.Cards.Turn(data.Cards.GetCard(cardId), faceUp: true) })
        .Record(SolitaireMove.Flip(cardId))
        .GotAnywhere();

    /// <summary>Draws the next cards; the last one may then be played.</summary>
    public static SolitaireData DrawCards(this SolitaireData data) =>
        (data with { Cards = data.Cards.Move(data.GetNextTalonCards(), TalonPile, faceUp: true) }).Record(SolitaireMove.Draw);

    public static IEnumerable<Card> GetNextTalonCards(this SolitaireData data) =>
        data.Cards.In(StockPile).Take(data.Config.NextTalonCardsCount);

    /// <summary>Turns the whole talon over; its cards will be drawn in the same order again.</summary>
    public static SolitaireData ResetStock(this SolitaireData data) =>
        (data with
        {
            Cards = data.Cards.MoveToFront(data.Cards.In(TalonPile), StockPile, faceUp: false),
            RoundsWithoutPlayedCards = data.HasPlayedThisRound ? 0 : data.RoundsWithoutPlayedCards + 1,
            HasPlayedThisRound = false,
        }).Record(SolitaireMove.ResetStock);

    /// <summary>Takes back the latest move and its points. This counts as a useful move.</summary>
    public static SolitaireData UndoMove(this SolitaireData data)
    {
        if (data.MoveHistory is not [.., var last])
            return data;

        var next = (data with { MoveHistory = data.MoveHistory[..^1] }).Score(last.MoveType, -1);
        next = last.MoveType switch
        {
            SolitaireMoveType.FlipTableauCard => next with { Cards = data.Cards.Turn(data.Cards.GetCard(last.CardId), faceUp: false) },
            SolitaireMoveType.FlipStockToTalon => next with
            {
                Cards = data.Cards.MoveToFront(data.Cards.In(TalonPile).TakeLast(data.CountLastDraw()), StockPile, faceUp: false),
            },
            SolitaireMoveType.ResetStock => next with { Cards = data.Cards.Move(data.Cards.In(StockPile), TalonPile, faceUp: true) },
            _ => next.MoveCard(data.Cards.GetCard(last.CardId), last.FromRegionId),
        };
        return next.GotAnywhere();
    }

    /// <summary>
    /// Plays all cards to the foundations. If the rules don't allow that after all, it logs an error and puts them there suit by suit.
    /// </summary>
    public static SolitaireData AutoComplete(this SolitaireData data)
    {
        if (data.PlayAllToFoundations() is { } finished)
            return finished;

        Log.Error("Solitaire automove has failed with exception, will move all cards to foundation regardless.");
        return data.Cards.Aggregate(data, (next, card) => next.PlayToFoundation(card, card.Suit switch
        {
            CardSuit.Diamonds => FoundationPiles[0],
            CardSuit.Hearts => FoundationPiles[1],
            CardSuit.Spades => FoundationPiles[2],
            _ => FoundationPiles[3],
        }));
    }

    public static int CalculateTotalScore(this SolitaireData data) => data.ScoreData.Sum(score => score.TotalScore);

    /// <summary>Whether the player went through the stock so often without a useful move that the game should ask about it.</summary>
    public static bool HasPlayedNoCards(this SolitaireData data) =>
        data.RoundsWithoutPlayedCards >= CheckForStuckAfterInactiveRoundsCount;

    private static SolitaireMoveType GetMoveType(byte from, byte to) =>
        IsFoundation(to) ? SolitaireMoveType.PlayedToFoundation
        : !IsTableau(to) ? SolitaireMoveType.None
        : IsTableau(from) ? SolitaireMoveType.PlayedTableauToTableau
        : IsFoundation(from) ? SolitaireMoveType.PlayedFromFoundation
        : from == TalonPile ? SolitaireMoveType.PlayedTalonToTableau
        : SolitaireMoveType.None;

    private static SolitaireData MoveCard(this SolitaireData data, Card card, byte region) => data with
    {
        Cards = data.Cards.Move([card, .. data.GetAllAttachedToMe(card)], region),
        AttachedToThis = IsTableau(region) && data.Cards.In(region) is [.., { IsKnown: true } below]
            ? data.AttachedToThis.SetItem(card.ID, below.ID)
            : data.AttachedToThis,
    };

    private static SolitaireData PlayToFoundation(this SolitaireData data, Card card, byte foundation) =>
        (data with { Cards = data.Cards.Move(card, foundation, faceUp: true) }).Score(SolitaireMoveType.PlayedToFoundation, 1);

    /// <summary>Plays one card of each tableau in turn until all are gone. Null if some of them can't be played.</summary>
    private static SolitaireData? PlayAllToFoundations(this SolitaireData data)
    {
        while (!data.HasWon())
        {
            var before = data.Cards;
            foreach (var card in TableauPiles.Select(before.In).Where(pile => pile.Length > 0).Select(pile => pile[^1]))
            {
                if (data.CanPlayToAnyFoundation(card) is var foundation and not Card.NoRegion)
                    data = data.PlayToFoundation(card, foundation);
            }
            if (data.Cards == before)
                return null;
        }
        return data;
    }

    /// <summary>
    /// Notes a useful move. Only these moves can change whether the game can finish by itself: a flip, a card from the talon, and an undone move.
    /// </summary>
    private static SolitaireData GotAnywhere(this SolitaireData data) => data with
    {
        HasPlayedThisRound = true,
        CanAutoComplete = data.Config.EnableTools
            && !data.Cards.AnyIn(StockPile) && !data.Cards.AnyIn(TalonPile)
            && data.Cards.All(card => card.IsKnown)
            && data.PlayAllToFoundations() is not null,
    };

    /// <summary>
    /// How many cards the latest draw moved, which the history doesn't say. Only the last draw of a full stock can be smaller than the
    /// others, so the count follows from all cards of stock and talon.
    /// </summary>
    private static int CountLastDraw(this SolitaireData data)
    {
        var round = data.MoveHistory.Reverse().TakeWhile(move => move.MoveType != SolitaireMoveType.ResetStock).ToList();
        var played = round.Count(move => move.FromRegionId == TalonPile && move.MoveType != SolitaireMoveType.FlipStockToTalon);
        var stock = data.Cards.In(StockPile).Length + data.Cards.In(TalonPile).Length + played;
        var drawnBefore = data.Config.NextTalonCardsCount * (round.Count(move => move.MoveType == SolitaireMoveType.FlipStockToTalon) - 1);
        return Math.Min(data.Config.NextTalonCardsCount, stock - drawnBefore);
    }

    private static SolitaireData Record(this SolitaireData data, SolitaireMove move) =>
        (data with { MoveHistory = data.MoveHistory.Add(move) }).Score(move.MoveType, 1);

    private static SolitaireData Score(this SolitaireData data, SolitaireMoveType moveType, int times)
    {
        var before = data.ScoreData.FirstOrDefault(score => score.MoveType == moveType, new SolitaireScoreData(moveType, 0, 0));
        var count = Math.Max(before.TimesAchieved + times, 0);
        var after = new SolitaireScoreData(moveType, count, count * data.Config.GetScoreForMove(moveType));
        return data with { ScoreData = data.ScoreData.Contains(before) ? data.ScoreData.Replace(before, after) : data.ScoreData.Add(after) };
    }
}
