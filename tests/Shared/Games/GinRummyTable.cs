using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.GinRummy;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Tables in the middle of a round, which the first player has dealt and in which he is in turn.</summary>
internal static class GinRummyTable
{
    public static readonly uint[] Players = [7, 3];

    /// <summary>Hands are given in seat order. The other cards are the stock, or out of play when it is to be smaller.</summary>
    public static GinRummyData With(GinRummyPhase phase, string hand, string otherHand = "", string open = "", int stock = 31, uint[]? players = null)
    {
        players ??= Players;
        var data = new GinRummyData(players, CardUtils.GenerateDeck()) { Phase = phase, DealerId = players[0], InTurnId = players[0] };
        var cards = data.Cards;
        Put(hand, GinRummyRegions.Hand(0));
        Put(otherHand, GinRummyRegions.Hand(1));
        Put(open, GinRummyRegions.PlayPile);
        cards = cards.Move(cards.In(GinRummyRegions.DrawPile).Skip(stock).ToList(), Card.NoRegion);
        data = data with { Cards = cards };
        return data with
        {
            Melds = new(players.Select(player => KeyValuePair.Create(player, GinRummyRules.GetBestMelds(data.GetPlayerHand(player))))),
        };

        void Put(string names, byte region) =>
            cards = cards.Move(CardNames.Ids(names).Select(cards.GetCard).ToList(), region, faceUp: true);
    }
}
