using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Cards;
using static Tavorin.Zorvik.Game.Solitaire.SolitaireRegions;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>A move worth making: to turn up a card where it lies, or to play it somewhere.</summary>
public readonly record struct AiMoveData(bool AnyMoveLeft, Card CardToMove, byte DestinationId)
{
    public static readonly AiMoveData NoAiMoves = new(false, Card.None, Card.NoRegion);

    /// <summary>There may be a move, but the search has failed.</summary>
    public static readonly AiMoveData UnknownAiMove = new(true, Card.None, Card.NoRegion);

    public bool IsFlipCardMove => CardToMove != Card.None && DestinationId == CardToMove.Region;

    public bool IsRegularCardMove => CardToMove != Card.None && DestinationId != CardToMove.Region;

    /// <summary>The turn that makes this move. If the card has yet to be drawn, the turn is not allowed before.</summary>
    public SolitaireTurn Turn => new(IsFlipCardMove ? SolitaireAction.Flip : SolitaireAction.PlayCard, CardToMove.ID, DestinationId);
}

/// <summary>
/// Finds a useful move for hints, and whether there is any. It looks one move ahead, and three where cards are taken back from the
/// foundations. So it may miss a way out, but answers within a small part of a frame, and the same table always gives the same answer.
/// </summary>
public static class SolitaireAi
{
    private const int MostCardsTakenBack = 2;

    /// <summary>
    /// A useful move, if possible one that can be made at once. If the search fails, this says that a move may be left, so that the player
    /// is not told to give up.
    /// </summary>
    public static AiMoveData CheckMovesLeft(SolitaireData data)
    {
        try
        {
            Tell($"Checking for moves left.");
            var moves = UsefulMoves(data).ToList();
            var move = moves.Where(move => move.Turn.IsAllowed(data)).Concat(moves).FirstOrDefault(AiMoveData.NoAiMoves);
            Tell($"{(move.AnyMoveLeft ? "There are still moves left." : "There are no moves left")}");
            return move;
        }
        catch (Exception error)
        {
            Log.Exception(error, "[SOLITAIRE AI] [CheckMovesLeft] error");
            return AiMoveData.UnknownAiMove;
        }
    }

    /// <summary>
    /// The move to suggest. If the best move needs a card that has yet to be drawn, a move that empties a column at once goes first, unless
    /// a column is empty already.
    /// </summary>
    public static AiMoveData GetHint(SolitaireData data)
    {
        var move = CheckMovesLeft(data);
        var hasToDraw = move.CardToMove != Card.None && !move.Turn.IsAllowed(data);
        return hasToDraw && TableauPiles.All(data.Cards.AnyIn) ? MovesOfWholeTableaus(data).FirstOrDefault(move) : move;
    }

    /// <summary>
    /// All moves worth making, the best first. They include those of cards that have yet to be drawn. Only if there are none, cards are
    /// taken back from the foundations. They go up again when that no longer helps.
    /// </summary>
    public static IEnumerable<AiMoveData> UsefulMoves(SolitaireData data) => MovesForward(data).Any()
        ? MovesForward(data)
        : MovesFromFoundations(data, MostCardsTakenBack).Concat(MovesToFoundations(data, areTakenBack: true));

    private static IEnumerable<AiMoveData> MovesForward(SolitaireData data) =>
        MovesOfDrawnCards(data).Concat(MovesToFoundations(data)).Concat(MovesBetweenTableaus(data)).Concat(MovesThatMakeRoom(data));

    /// <summary>
    /// The cards that can come to lie on top of the talon before another one is played: the card there now, those from the rest of the
    /// stock, and those after the stock was turned over.
    /// </summary>
    private static IEnumerable<Card> TalonCards(SolitaireData data)
    {
        var (talon, stock) = (data.Cards.In(TalonPile), data.Cards.In(StockPile));
        return talon.TakeLast(1).Concat(LastOfDraws(stock)).Concat(LastOfDraws([.. talon, .. stock]));

        IEnumerable<Card> LastOfDraws(IEnumerable<Card> pile) => pile.Chunk(data.Config.NextTalonCardsCount).Select(draw => draw[^1]);
    }

    private static IEnumerable<AiMoveData> MovesOfDrawnCards(SolitaireData data)
    {
        foreach (var card in TalonCards(data))
        {
            if (data.CanPlayToAnyFoundation(card) is var foundation and not Card.NoRegion)
                yield return Found(card, foundation, $"Can play TALON CARD {card} to foundation {foundation}.");
            if (data.CanPlayToAnyTableau(card) is var tableau and not Card.NoRegion)
                yield return Found(card, tableau, $"Can play TALON CARD {card} to tableau {tableau}.");
        }
    }

    /// <summary>Moves of the last card of a tableau, which is turned up if necessary.</summary>
    /// <param name="data">The table.</param>
    /// <param name="areTakenBack">Whether to move the cards that were taken back from the foundations, or all others.</param>
    private static IEnumerable<AiMoveData> MovesToFoundations(SolitaireData data, bool areTakenBack = false)
    {
        var takenBack = TakenBack(data);
        foreach (var card in TableauPiles.Select(data.Cards.In).Where(pile => pile.Length > 0).Select(pile => pile[^1]))
        {
            if (!card.IsKnown)
                yield return Found(card, card.Region, $"Can flip a card in tableau.");
            else if (takenBack.Contains(card.ID) == areTakenBack && data.CanPlayToAnyFoundation(card) is var foundation and not Card.NoRegion)
                yield return Found(card, foundation, $"Can play TABLEAU CARD {card} to foundation {foundation}.");
        }
    }

    /// <summary>Moves that free a card which can then be turned up or played to a foundation. Other moves between tableaus gain nothing.</summary>
    private static IEnumerable<AiMoveData> MovesBetweenTableaus(SolitaireData data)
    {
        var takenBack = TakenBack(data);
        foreach (var pile in TableauPiles.Select(data.Cards.In))
        {
            foreach (var (below, card) in pile.Zip(pile.Skip(1)))
            {
                if (card.IsKnown
                    && !takenBack.Contains(below.ID)
                    && (!below.IsKnown || FoundationPiles.Any(foundation => data.ContinuesFoundation(foundation, below)))
                    && data.CanPlayToAnyTableau(card) is var tableau and not Card.NoRegion)
                {
                    yield return Found(card, tableau, $"Can play TABLEAU CARD {card} to tableau {tableau}.");
                }
            }
        }
    }

    /// <summary>Moves of a whole tableau onto another one, when a king waits for the room.</summary>
    private static IEnumerable<AiMoveData> MovesThatMakeRoom(SolitaireData data)
    {
        var piles = TableauPiles.Select(data.Cards.In).ToList();
        var coveringCards = piles.SelectMany(pile => pile.Skip(1)).Where(card => card.IsKnown);
        return piles.TrueForAll(pile => pile.Length > 0) && TalonCards(data).Concat(coveringCards).Any(card => card.Face == CardFace.King)
            ? MovesOfWholeTableaus(data)
            : [];
    }

    private static IEnumerable<AiMoveData> MovesOfWholeTableaus(SolitaireData data)
    {
        foreach (var card in TableauPiles.Select(pile => data.Cards.In(pile)[0]))
        {
            if (card.IsKnown && data.CanPlayToAnyTableau(card) is var tableau and not Card.NoRegion)
                yield return Found(card, tableau, $"Can play TABLEAU CARD {card} to tableau {tableau}.");
        }
    }

    /// <summary>
    /// Moves of cards back into the tableaus, where they make room for a move that isn't possible now. Until the player has turned up a card or
    /// played one from the talon, each card is taken back only once. Otherwise the same cards could go to and fro for ever.
    /// </summary>
    /// <param name="data">A table without other useful moves.</param>
    /// <param name="cards">How many cards may be taken back in a row.</param>
    private static IEnumerable<AiMoveData> MovesFromFoundations(SolitaireData data, int cards)
    {
        var takenBack = TakenBack(data);
        foreach (var card in FoundationPiles.Select(data.Cards.In).Where(pile => pile.Length > 0).Select(pile => pile[^1]))
        {
            if (!takenBack.Contains(card.ID)
                && data.CanPlayToAnyTableau(card) is var tableau and not Card.NoRegion
                && data.PlayCard(card.ID, tableau) is var next
                && (MovesForward(next).Any() || (cards > 1 && MovesFromFoundations(next, cards - 1).Any())))
            {
                yield return Found(card, tableau, $"Can take FOUNDATION CARD {card} back to tableau {tableau}.");
            }
        }
    }

    /// <summary>The cards that came from a foundation since the player last turned up a card or played one from the talon.</summary>
    private static HashSet<int> TakenBack(SolitaireData data) => [.. data.MoveHistory.Reverse()
        .TakeWhile(move => move.MoveType != SolitaireMoveType.FlipTableauCard
            && (move.FromRegionId != TalonPile || move.MoveType == SolitaireMoveType.FlipStockToTalon))
        .Where(move => move.MoveType == SolitaireMoveType.PlayedFromFoundation)
        .Select(move => move.CardId)];

    private static AiMoveData Found(Card card, byte destination, FormattableString message)
    {
        Tell(message);
        return new AiMoveData(true, card, destination);
    }

    private static void Tell(FormattableString message)
    {
        if (FeatureFlags.IsInitialized && FeatureFlags.Enabled(FeatureFlagsConstants.SolitaireAILogging))
            Log.Info($"[SOLITAIRE AI] {message}");
    }
}
