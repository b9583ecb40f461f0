/*
 * Asks the solitaire rules about small tables written as text, without making a move. One table of
 * cases covers whether a given move is legal, the other which region a tap on a card selects.
 */
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests.Solitaire;

public class SolitaireRulesTests
{
    /// <summary>
    /// A run may move between columns as a whole, as 7S with 6D on it does, but a foundation takes
    /// only the top card of a pile: 2H under AS is refused.
    /// </summary>
    [Theory]
    [InlineData("2 KH", "KH", 7, true)]
    [InlineData("2 QH", "QH", 7, false)]
    [InlineData("2 6D, 7 7S", "6D", 7, true)]
    [InlineData("2 6D, 7 7H", "6D", 7, false)]
    [InlineData("2 6D, 7 8S", "6D", 7, false)]
    [InlineData("2 6D, 7 7s", "6D", 7, false)]
    [InlineData("2 6D 9C, 7 7S", "6D", 7, false)]
    [InlineData("7 8H 7S 6D, 8 8D", "7S", 8, true)]
    [InlineData("7 KS QD", "QD", 7, false)]
    [InlineData("7 kh", "KH", 8, false)]
    [InlineData("1 kh", "KH", 8, false)]
    [InlineData("2 AH", "AH", 5, true)]
    [InlineData("2 2H", "2H", 3, false)]
    [InlineData("2 2H, 3 AH", "2H", 3, true)]
    [InlineData("2 2H, 3 AS", "2H", 3, false)]
    [InlineData("2 3H, 3 AH", "3H", 3, false)]
    [InlineData("7 2H AS, 3 AH", "2H", 3, false)]
    [InlineData("3 AH", "AH", 4, false)]
    [InlineData("3 AH 2H, 7 3S", "2H", 7, true)]
    [InlineData("3 AH 2H, 7 2S", "AH", 7, false)]
    [InlineData("2 KH", "KH", 1, false)]
    [InlineData("2 KH", "KH", 255, false)]
    public void A_card_goes_where_it_continues_a_pile(string table, string card, byte region, bool isAllowed) =>
        Assert.Equal(isAllowed, SolitaireTable.Read(table).CanPlayCard(CardNames.Id(card), region));

    /// <summary>
    /// 255 means there is nowhere to go. A closed card on top answers with the talon if it lies in
    /// the stock, or with its own column, where it is flipped. A foundation is preferred to a
    /// column.
    /// </summary>
    [Theory]
    [InlineData("1 5h", "5H", 2)]
    [InlineData("9 KS 5h", "5H", 9)]
    [InlineData("9 5h KS", "5H", 255)]
    [InlineData("2 2H, 4 AH, 7 3S", "2H", 4)]
    [InlineData("2 2H 9C, 4 AH, 7 3S", "2H", 255)]
    [InlineData("7 2H AS, 4 AH, 8 3C, 9 3S", "2H", 8)]
    [InlineData("4 AH 2H, 8 3C", "2H", 8)]
    [InlineData("7 5H", "5H", 255)]
    [InlineData("", "5H", 255)]
    public void A_tap_sends_a_card_where_it_should_go(string table, string card, byte region) =>
        Assert.Equal(region, SolitaireTable.Read(table).GetOptimalMove(CardNames.Id(card)));
}
