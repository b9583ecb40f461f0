using Tavorin.Zorvik.Cards;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The state of a game in which each player in turn plays a card to a trick, and the best card takes it.</summary>
public abstract record TrickGameData : RoundGameData
{
    protected TrickGameData(IEnumerable<uint> players, Deck deck, float timeLimit)
        : base(players, deck, timeLimit)
    {
        PlayedCards = new SeatTable<int>(PlayerIds, Nothing);
        TrickScore = new SeatTable<int>(PlayerIds, 0);
    }

    /// <summary>The player who took the last trick of this round.</summary>
    public uint TrickWinner { get; init; } = NoPlayer;

    /// <summary>The id of each player's card in the current trick.</summary>
    public SeatTable<int> PlayedCards { get; init; }

    /// <summary>What each player's tricks of this round are worth.</summary>
    public SeatTable<int> TrickScore { get; init; }

    /// <summary>The player who leads: the winner of the last trick; in a new round the player after the dealer.</summary>
    public virtual uint FirstToPlay => TrickWinner != NoPlayer ? TrickWinner : GetNextPlayerId(DealerId);

    /// <summary>The cards of the current trick in the order in which they were played.</summary>
    public List<Card> Trick => [.. Cards.In(Regions.PlayPile)];

    /// <summary>The suit to follow; none before the first card.</summary>
    public CardSuit LedSuit => Cards.In(Regions.PlayPile) is [var led, ..] ? SuitOf(led) : CardSuit.DEFAULT;

    /// <summary>The suit that a card belongs to, which need not be the one printed on it.</summary>
    public virtual CardSuit SuitOf(Card card) => card.Suit;

    /// <summary>Whether a player plays no cards in this round.</summary>
    public virtual bool SitsOut(uint player) => false;

    /// <summary>Where two and two play together, partners sit opposite each other.</summary>
    public uint GetPartnerPlayerId(uint player) => GetNextPlayerId(GetNextPlayerId(player));

    public uint[] GetOpponentPlayerIds(uint player) => [GetNextPlayerId(player), GetPartnerPlayerId(GetNextPlayerId(player))];

    public bool HasPlayedCard(uint player) => PlayedCards[player] != Nothing;

    /// <summary>Whether each player has played a card to the current trick.</summary>
    public bool IsTrickFull => PlayerIds.All(player => HasPlayedCard(player) || SitsOut(player));
}

/// <summary>What all trick games do with their cards.</summary>
public static class TrickGame
{
    /// <summary>The move that puts a card into the trick.</summary>
    /// <param name="choice">The cards that a player may play.</param>
    /// <param name="played">What else a card changes for the rest of the round.</param>
    public static Move<TData, int> PlayCard<TData>(Func<TData, uint, CardChoice> choice, Func<TData, Card, TData> played)
        where TData : TrickGameData => new(
            Read: (answer, player) => answer.PlayedCards[player],
            IsAllowed: (data, player, cardId) => choice(data, player).Cards.Exists(card => card.ID == cardId),
            Apply: (data, player, cardId) =>
            {
                var card = data.Cards.GetCard(cardId);
                return played(data, card) with
                {
                    Cards = data.Cards.Move(card, Regions.PlayPile, faceUp: true),
                    PlayedCards = data.PlayedCards.With(player, cardId),
                };
            })
        {
            WhyNot = (data, player, _) => choice(data, player).Rule,
        };

    /// <summary>The player of the strongest card in the trick.</summary>
    public static uint StrongestPlayer(this TrickGameData data, Func<Card, int> strength)
    {
        var best = data.Trick.MaxBy(strength).ID;
        return data.PlayedCards.First(played => played.Value == best).Key;
    }

    /// <summary>Gives the trick to its winner, who leads the next one.</summary>
    public static TData CollectTrick<TData>(this TData data, uint winner, int worth)
        where TData : TrickGameData => data with
        {
            Cards = data.Cards.Move(data.Trick, Regions.Tricks(data.SeatOf(winner)), faceUp: false),
            TrickWinner = winner,
            TrickScore = data.TrickScore.With(winner, data.TrickScore[winner] + worth),
            PlayedCards = data.PlayedCards.WithAll(GameData.Nothing),
        };

    /// <summary>Takes all cards back for a new round.</summary>
    public static TData CollectCards<TData>(this TData data)
        where TData : TrickGameData
    {
        var seats = Enumerable.Range(0, data.PlayerIds.Length);
        var cards = data.Trick.Concat(seats.SelectMany(seat =>
            data.Cards.In(Regions.Hand(seat)).Concat(data.Cards.In(Regions.Tricks(seat)))));
        return data with
        {
            Cards = data.Cards.Move(cards, Regions.DrawPile, faceUp: false),
            TrickWinner = GameData.NoPlayer,
            PlayedCards = data.PlayedCards.WithAll(GameData.Nothing),
            TrickScore = data.TrickScore.WithAll(0),
        };
    }

    /// <summary>Whether no player has a card left, except one who sits out.</summary>
    public static bool HandsAreEmpty(this TrickGameData data) =>
        !data.PlayerIds.Any(player => !data.SitsOut(player) && data.Cards.AnyIn(Regions.Hand(data.SeatOf(player))));
}
