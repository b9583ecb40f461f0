using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

/// <summary>Tables in the middle of a game.</summary>
internal static class HeartsTable
{
    public static readonly uint[] Players = [7, 3, 9, 1];

    /// <summary>The first player deals. Hands are given in seat order; the other cards stay in the draw pile.</summary>
    public static HeartsData With(HeartsPhase phase, params string[] hands)
    {
        var data = new HeartsData(Players, CardUtils.GenerateDeck()) { Phase = phase, DealerId = Players[0] };
        foreach (var (seat, hand) in hands.Index())
            data = data with { Cards = data.Cards.Put(hand, TrickGameData.HandRegion(seat)) };
        return data;
    }

    /// <summary>One number per seat, such as "30 12 30 50".</summary>
    public static SeatTable<int> Numbers(string numbers) => new(Players.Zip(numbers.Split(' ').Select(int.Parse), KeyValuePair.Create));

    public static HeartsData WithTrick(this HeartsData data, string cards) =>
        data with { Cards = data.Cards.Put(cards, TrickGameData.PlayPile) };
}
