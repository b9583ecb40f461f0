using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>A computer player. Each game adds what it remembers and how it chooses.</summary>
public abstract class ComputerPlayer<TData>(IDelay delay) : IGameListener<TData>, IAsyncInput<TData>
    where TData : GameData
{
    /// <summary>The state that was answered last. If the flow asks again in the same state, it has refused the answer.</summary>
    private TData? answered;

    public event Action<string>? OnAction;

    public virtual void PushGame(TData data)
    {
        if (!data.Equals(answered))
            answered = null;
    }

    /// <summary>Says at once that it has seen the score, of a round or of the game.</summary>
    public virtual void PushAction(string action)
    {
        answered = null;
        if (action is GameActions.EndRound or GameActions.EndGame)
            Act(GameActions.EndRound);
    }

    /// <summary>Always answers, because the table waits for it. Without a good move, it makes the simplest one.</summary>
    public async Task<TData> Ask(TData data, uint player, CancellationToken ct)
    {
        var (next, seconds) = Think(data, player);
        await delay.Delay(seconds, ct);
        answered = data;
        return next;
    }

    protected void Act(string action) => OnAction?.Invoke(action);

    /// <summary>The state after the chosen move, and how many seconds the choice should seem to take.</summary>
    protected abstract (TData Next, double Seconds) Choose(TData data, uint player);

    /// <summary>The state after a move that is allowed in any case and needs no thought.</summary>
    protected abstract TData MakeSimplestMove(TData data, uint player);

    private (TData Next, double Seconds) Think(TData data, uint player)
    {
        if (data.Equals(answered))
        {
            Log.Error($"{GetType().Name} has made a move that is not allowed, and makes the simplest one.");
            return (MakeSimplestMove(data, player), 0);
        }
        try
        {
            return Choose(data, player);
        }
        catch (Exception error)
        {
            Failures.Report(new InvalidOperationException($"{typeof(TData).Name.Replace("Data", "")} AI died... due to {error.Message}", error));
            return (MakeSimplestMove(data, player), 0);
        }
    }
}

/// <summary>A computer player that remembers the cards of a round, and what they tell about the rest of each hand.</summary>
public abstract class TrickComputerPlayer<TData>(IDelay delay) : ComputerPlayer<TData>(delay)
    where TData : TrickGameData
{
    private readonly Dictionary<uint, PlayerMoves> memory = [];

    protected IReadOnlyDictionary<uint, PlayerMoves> Memory => memory;

    public override void PushGame(TData data)
    {
        base.PushGame(data);
        foreach (var player in data.PlayerIds.Where(data.HasPlayedCard))
        {
            var card = data.Cards.GetCard(data.PlayedCards[player]);
            MovesOf(player).Remember(card, data.SuitOf(card), data.LedSuit, GetTrump(data));
        }
    }

    public override void PushAction(string action)
    {
        if (action == GameActions.EndRound)
            memory.Clear();
        base.PushAction(action);
    }

    protected abstract CardSuit GetTrump(TData data);

    protected PlayerMoves MovesOf(uint player) => memory.TryGetValue(player, out var moves) ? moves : memory[player] = new PlayerMoves();
}

/// <summary>What a computer player remembers of another player during a round.</summary>
public sealed class PlayerMoves
{
    public List<CardSuitFaceData> PlayedCardsInOrder { get; } = [];

    public List<CardSuit> MissingSuitsInHand { get; } = [];

    /// <summary>False once the player is known to hold no trump.</summary>
    public bool HasTrump { get; private set; } = true;

    /// <summary>Remembers a card of a trick, and what it tells about the rest of the hand.</summary>
    /// <param name="card">What was played.</param>
    /// <param name="suit">The suit it belongs to, which need not be the one printed on it.</param>
    /// <param name="ledSuit">The suit that was to be followed.</param>
    /// <param name="trump">The suit that beats all others.</param>
    public void Remember(Card card, CardSuit suit, CardSuit ledSuit, CardSuit trump)
    {
        AddCardToMemory(new CardSuitFaceData(card.Face, card.Suit));
        if (suit == ledSuit)
            return;
        MarkAsNoSuitInHand(ledSuit);
        if (ledSuit == trump)
            MarkAsNoTrump();
    }

    public void AddCardToMemory(CardSuitFaceData card)
    {
        if (!ContainsCard(card))
            PlayedCardsInOrder.Add(card);
    }

    public bool ContainsCard(CardSuitFaceData card) => PlayedCardsInOrder.Contains(card);

    public void MarkAsNoSuitInHand(CardSuit suit)
    {
        if (HasSuitInHand(suit))
            MissingSuitsInHand.Add(suit);
    }

    public bool HasSuitInHand(CardSuit suit) => !MissingSuitsInHand.Contains(suit);

    public void MarkAsNoTrump() => HasTrump = false;
}

public static class AiHelpers
{
    /// <summary>The strongest card that does not beat the given strength; of equal ones the last. None when all do.</summary>
    public static Card HighestLosingCard(IEnumerable<Card> cards, int highestPlayed, Func<Card, int> strength) =>
        cards.Where(card => strength(card) <= highestPlayed).LastMaxBy(strength);

    /// <summary>The card of the highest value; of equal ones the last. None when there are no cards.</summary>
    public static Card LastMaxBy(this IEnumerable<Card> cards, Func<Card, int> value) =>
        cards.Aggregate(Card.None, (best, card) => best == Card.None || value(card) >= value(best) ? card : best);

    /// <summary>The card of the lowest value; of equal ones the last. None when there are no cards.</summary>
    public static Card LastMinBy(this IEnumerable<Card> cards, Func<Card, int> value) => cards.LastMaxBy(card => -value(card));
}
