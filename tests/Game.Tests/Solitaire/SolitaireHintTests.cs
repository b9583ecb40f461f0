using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests.Solitaire;

public class SolitaireHintTests : LoopTest
{
    [Theory]
    [InlineData("7 9C 5h", "5H 7")]
    [InlineData("2 9C 9S KH, 7 5h", "KH 8")]
    [InlineData("1 9c 9s kh, 7 5H", "KH 8")]
    [InlineData("1 ah 9s 9c, 8 5H", null)] // The ace never comes to the top of the talon by drawing.
    [InlineData("2 9C 9S JH AH, 8 5H", "AH 3")] // The ace is on top, because another card was played.
    [InlineData("1 9c ah 9s 9d, 2 JH, 8 5H", "AH 3")] // The ace comes to the top after the stock was turned.
    [InlineData("7 5c 6D, 8 7S", "6D 8")]
    [InlineData("7 2C 6D 5S, 3 AC, 8 7S", "6D 8")]
    [InlineData("7 7C 6D, 8 7S", null)]
    [InlineData("7 KH QS, 8 5H", null)]
    [InlineData("7 QS, 8 KH", null)]
    [InlineData("7 7C 6D, 8 7S, 9 AH", "AH 3")] // Moving the six to and fro would be no help.
    [InlineData("7 QS, 8 5c KH, 9 KD, 10 KC, 11 2C, 12 3C, 13 4C", "QS 8")] // Makes room for the king on the hidden card.
    [InlineData("2 9C 9S KS, 7 QS, 8 KH, 9 KD, 10 KC, 11 2C, 12 3C, 13 4C", "QS 8")]
    [InlineData("2 9C 9S 9D KS, 7 QS, 8 KH, 9 KD, 10 KC, 11 2C, 12 3C, 13 4C", "QS 8")] // A king also waits at the end of a short draw,
    [InlineData("1 9c 9s 9d ks, 7 QS, 8 KH, 9 KD, 10 KC, 11 2C, 12 3C, 13 4C", "QS 8")] // and of one that has yet to come.
    [InlineData("1 9c 9s 9d ks, 8 5H", "KS 7")] // The king can go to the empty column.
    [InlineData("7 QS, 8 KH, 9 KD, 10 KC, 11 2C, 12 3C, 13 4C", null)] // No king waits for room.
    [InlineData("1 9c 9s kh, 7 5c 6D, 8 7S AH", "AH 3")] // A move that is possible now comes before the draw for the king,
    [InlineData("1 9c 9s kh, 7 5c 6D, 8 7S", "6D 8")]
    [InlineData("2 9C 9S KH 9D, 7 5c 6D, 8 7S", "6D 8")] // and so it does when the king comes only after the stock was turned.
    public void A_hint_names_a_useful_move(string table, string? hint)
    {
        var move = SolitaireAi.CheckMovesLeft(SolitaireTable.Read(table));

        Assert.Equal(hint, move.AnyMoveLeft ? $"{CardNames.Name(move.CardToMove)} {move.DestinationId}" : null);
    }

    [Theory]
    [InlineData("1 9c 9s 5h, 7 6S, 8 QS, 9 KH, 10 2C, 11 3C, 12 4C, 13 5C", "QS 9")]
    [InlineData("1 9c 9s 5h, 7 6S, 9 KH, 10 QS, 11 2C, 12 3C, 13 4C", "5H 7")] // A column is empty already.
    [InlineData("1 9c 9s 5h, 7 6S AH, 8 QS, 9 KH, 10 2C, 11 3C, 12 4C, 13 5C", "AH 3")]
    public void Before_the_stock_a_hint_empties_a_column(string table, string hint) => Assert.Equal(hint, Hint(table));

    [Theory]
    [InlineData("1 9c 9s jh ah, 8 5H", "AH 3")] // The ace comes at the end of a short draw.
    [InlineData("1 9c 9s 5h, 2 AH, 7 6S, 8 QS, 9 KH, 10 2C, 11 3C, 12 4C, 13 5C", "AH 3")] // A possible move comes before a draw.
    [InlineData("2 AH 9S JH 9C, 8 5H", null)]
    public void No_hint_overlooks_the_open_card(string table, string? hint) => Assert.Equal(hint, Hint(table));

    [Theory]
    [InlineData("2 4S, 3 AH 2H 3H 4H 5H, 7 6S", "5H 7, 4S 7")]
    [InlineData("2 3D, 3 AH 2H 3H 4H 5H, 4 AC 2C 3C 4C, 7 6S", "5H 7, 4C 7, 3D 7")]
    [InlineData("2 2S, 3 AH 2H 3H 4H 5H, 7 6S", "")] // The five would be of no use there.
    [InlineData("2 4S, 3 AH 2H 3H 4H 5H, 7 6S, 8 AD", "AD 4, 5H 7, 4S 7")] // A way without it comes first.
    [InlineData("1 9c 9s 4s, 3 AH 2H 3H 4H 5H, 7 6S, 8 QS, 9 KH, 10 2C, 11 3C, 12 7C, 13 8C", "5H 7, QS 9, 4S 7")] // The five waits for the four.
    public void Cards_are_taken_back_from_the_foundations_if_nothing_else_helps(string table, string hints)
    {
        var data = SolitaireTable.Read(table);
        var given = new List<string>();
        while (SolitaireAi.GetHint(data) is { AnyMoveLeft: true } hint && given.Count < 5)
        {
            if (!hint.Turn.IsAllowed(data))
                data = data.DrawCards();
            given.Add($"{CardNames.Name(hint.CardToMove)} {hint.DestinationId}");
            data = hint.Turn.Apply(data);
        }

        Assert.Equal(hints, string.Join(", ", given));
    }

    [Fact]
    public void Every_card_counts_when_one_is_drawn_at_a_time() =>
        Assert.True(SolitaireAi.CheckMovesLeft(SolitaireTable.Read("1 ah 9s 9c, 8 5H", cardsToFlip: 1)).AnyMoveLeft);

    [Fact]
    public void A_search_that_fails_does_not_tell_the_player_to_give_up()
    {
        var move = SolitaireAi.CheckMovesLeft(SolitaireTable.Read("") with { Cards = null! });

        Assert.Equal(AiMoveData.UnknownAiMove, move);
        Assert.Single(Logged);
    }

    [Fact]
    public void The_search_is_logged_only_on_demand()
    {
        var table = SolitaireTable.Read("2 AH", cardsToFlip: 1);
        SolitaireAi.CheckMovesLeft(table);
        Assert.Empty(Logged);

        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.SolitaireAILogging]);
        SolitaireAi.CheckMovesLeft(table);
        Assert.Contains(Logged, line => line.StartsWith("[SOLITAIRE AI] Can play TALON CARD"));
    }

    private static string? Hint(string table)
    {
        var move = SolitaireAi.GetHint(SolitaireTable.Read(table));
        return move.AnyMoveLeft ? $"{CardNames.Name(move.CardToMove)} {move.DestinationId}" : null;
    }
}
