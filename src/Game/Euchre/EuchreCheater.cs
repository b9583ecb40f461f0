using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>Deals the same cards in each round, to try out what they lead to: the dealer holds both black jacks, and a club is turned up.</summary>
public static class EuchreCheater
{
    private const string UpCard = "TC";

    /// <summary>The cards of the dealer and of the players after the dealer. Any others fill up the hands.</summary>
    private static readonly string[][] Hands =
        [["JC", "JS", "AS"], ["KS", "9C", "AH"], ["TD", "9H", "KD", "AC"], ["TH", "9D", "KH", "AD"]];

    public static EuchreData Deal(EuchreData data)
    {
        var cards = data.Cards.ToDictionary(card => new CardSuitFaceData(card.Face, card.Suit).Name);
        var named = Hands.SelectMany(hand => hand).Append(UpCard).ToHashSet();
        var others = new Queue<Card>(cards.Where(card => !named.Contains(card.Key)).Select(card => card.Value));
        var deck = data.Cards;
        foreach (var (hand, player) in Hands.Zip(data.PlayersFrom(data.DealerId)))
        {
            var dealt = hand.Select(name => cards[name]).ToList();
            while (dealt.Count < EuchreRules.CardsToDeal)
                dealt.Add(others.Dequeue());
            deck = deck.Move(dealt, Regions.Hand(data.SeatOf(player)), faceUp: true);
        }
        return data with
        {
            Phase = EuchrePhase.Deal,
            UpCard = UpCardData.Empty,
            Cards = deck.Move(others, Regions.DrawPile, faceUp: false).Move(cards[UpCard], Regions.PlayPile, faceUp: true),
        };
    }
}
