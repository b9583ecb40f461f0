/*
 * Builds euchre states for tests by chaining copies. With sets phase and trump on the shared New,
 * and the extensions then move named cards into a hand or the play pile, or play them as a trick
 * through the real PlayCard rule. Names are looked up by Find in the table's own deck, so tests
 * need no card IDs.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Tables in the middle of a round. The players are 11 to 14, and 14 has dealt.</summary>
internal static class EuchreTable
{
    public static readonly EuchreData New = new EuchreDefinition().NewGame([11, 12, 13, 14], 30) with { DealerId = 14 };

    public static EuchreData With(EuchrePhase phase, CardSuit trump = CardSuit.SIZE, uint maker = GameData.NoPlayer) =>
        New with { Phase = phase, Trump = new TrumpData(trump, maker) };

    /// <summary>
    /// Takes a player ID such as 12, not a seat; SeatOf turns it into the seat whose region gets
    /// the cards.
    /// </summary>
    public static EuchreData WithHand(this EuchreData data, uint player, string cards) =>
        data.Put(cards, Regions.Hand(data.SeatOf(player)));

    public static EuchreData WithUpCard(this EuchreData data, string card) => data.Put(card, Regions.PlayPile);

    /// <summary>A trick, led by 11 unless told otherwise.</summary>
    public static EuchreData WithTrick(this EuchreData data, string cards, uint leader = 11) => data
        .PlayersFrom(leader)
        .Where(player => !data.SitsOut(player))
        .Zip(data.Find(cards))
        .Aggregate(data, (table, play) => EuchreRules.PlayCard.Apply(table, play.First, play.Second.ID));

    public static EuchreData WithLoneHand(this EuchreData data, uint player) => data with { Alone = new AloneData(true, true, player) };

    /// <summary>One number per seat.</summary>
    public static SeatTable<int> Numbers(string numbers) =>
        new(New.PlayerIds.Zip(numbers.Split(' ').Select(int.Parse), KeyValuePair.Create));

    private static EuchreData Put(this EuchreData data, string cards, byte region) =>
        data with { Cards = data.Cards.Move(data.Find(cards), region, faceUp: true) };

    /// <summary>
    /// Keeps the order of the names, so the first card of a trick goes to its leader. Single throws
    /// if no card or several have the name.
    /// </summary>
    private static IEnumerable<Card> Find(this EuchreData data, string cards) => cards
        .Split(' ', StringSplitOptions.RemoveEmptyEntries)
        .Select(name => data.Cards.Single(card => CardNames.Name(card) == name));
}
