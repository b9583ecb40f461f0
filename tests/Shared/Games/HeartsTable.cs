using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Tables in the middle of a game.</summary>
internal static class HeartsTable
{
    public static readonly uint[] Players = [7, 3, 9, 1];

    /// <summary>The first player deals. Hands are given in seat order; the other cards stay in the draw pile.</summary>
    public static HeartsData With(HeartsPhase phase, params string[] hands)
    {
        var data = new HeartsData(Players, CardUtils.GenerateDeck()) { Phase = phase, DealerId = Players[0] };
        foreach (var (seat, hand) in hands.Index())
            data = data.Put(hand, Regions.Hand(seat));
        return data;
    }

    /// <summary>One number per seat, such as "30 12 30 50".</summary>
    public static SeatTable<int> Numbers(string numbers) => new(Players.Zip(numbers.Split(' ').Select(int.Parse), KeyValuePair.Create));

    public static HeartsData WithTrick(this HeartsData data, string cards) => data.Put(cards, Regions.PlayPile);

    /// <summary>Puts cards into a region, one after the other.</summary>
    public static HeartsData Put(this HeartsData data, string cards, byte region) =>
        data with { Cards = data.Cards.Move(CardNames.Ids(cards).Select(data.Cards.GetCard), region, faceUp: true) };
}
