/*
 * Plays solitaire on tables written as text and checks scores, undo, the count of idle rounds and
 * the automatic finish. In that text a number names a region and its cards follow, capitals for
 * open cards and small letters for closed ones: 1 is the stock, 2 the talon, 3 to 6 the
 * foundations, 7 to 13 the tableaus. The top card stands last, except in the stock, which is drawn
 * from the front. A move returns new data and leaves the old usable, so a test can try several
 * continuations of one table.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests.Solitaire;

public class SolitaireGameTests : LoopTest
{
    /// <summary>Everything is open but one king, and only the tableaus hold cards.</summary>
    private const string NearlyFinished =
        "7 KS QH JS TH 9S 8H 7S 6H 5S 4H 3S 2H AS, 8 KH QS JH TS 9H 8S 7H 6S 5H 4S 3H 2S AH, "
        + "9 KC QD JC TD 9C 8D 7C 6D 5C 4D 3C 2D AC, 10 QC JD TC 9D 8C 7D 6C 5D 4C 3D 2C AD, 11 kd";

    [Fact]
    public void A_deal_lays_out_one_to_seven_cards_and_opens_the_last_of_each()
    {
        var data = SolitaireTable.Read("").ResetData().Deal(new Random(1));

        foreach (var (covered, region) in SolitaireRegions.TableauPiles.Index())
            Assert.Equal([.. Enumerable.Repeat(false, covered), true], data.Cards.In(region).Select(card => card.IsKnown));
        // The tableaus take 1 + 2 + ... + 7 = 28 cards, so the 24 ids from 28 to 51 must remain in
        // the stock, in rising order.
        Assert.Equal(Enumerable.Range(28, 24), data.Cards.In(SolitaireRegions.StockPile).Select(card => card.ID));
        Assert.Equal(52, data.Cards.Select(card => (card.Face, card.Suit)).Distinct().Count());
    }

    [Theory]
    [InlineData(1)]
    [InlineData(3)]
    public void Undo_restores_the_table_before_every_move(int cardsToFlip)
    {
        var random = new Random(2);
        var data = SolitaireTable.Read("", cardsToFlip).ResetData().Deal(random);
        var before = new Stack<(string Table, int Score)>();
        for (var turn = 0; turn < 400; turn++)
        {
            before.Push((data.Write(), data.CalculateTotalScore()));
            var possible = PossibleTurns(data).ToArray();
            data = possible[random.Next(possible.Length)].Apply(data);
        }
        // Checks the random walk itself: had it met fewer kinds of move, the undo loop below would
        // prove less than it seems to. The fixed seed keeps the walk, and so this count,
        // repeatable.
        Assert.Equal((int)SolitaireMoveType.Size - 1, data.MoveHistory.Select(move => move.MoveType).Distinct().Count());

        // The stack gives back the latest state first, which is the order in which undo reaches
        // them.
        while (before.TryPop(out var last))
        {
            data = data.UndoMove();
            Assert.Equal(last, (data.Write(), data.CalculateTotalScore()));
        }

        Assert.Empty(data.MoveHistory);
        Assert.Same(data, data.UndoMove());
    }

    [Fact]
    public void The_last_draw_may_be_a_small_one()
    {
        var data = SolitaireTable.Read("1 2c 5d 7h 8h 9s").DrawCards().DrawCards();
        Assert.Equal("2 2C 5D 7H 8H 9S", data.Write());

        // Only the two cards of the short second draw go back, not three, so undo depends on how
        // many cards were really drawn.
        Assert.Equal("1 8h 9s, 2 2C 5D 7H", data.UndoMove().Write());
        Assert.Equal("1 2c 5d 7h 8h 9s", data.ResetStock().Write());
    }

    [Theory]
    [InlineData("8 9C 5h", "5H", 8, 5)]
    [InlineData("7 AH", "AH", 3, 10)]
    [InlineData("2 KH", "KH", 7, 5)]
    [InlineData("7 5c KH", "KH", 8, 0)]
    [InlineData("3 AH 2H, 7 3S", "2H", 7, -15)]
    public void Moves_score_and_undo_takes_the_points_back(string table, string card, byte region, int points)
    {
        var data = SolitaireTable.Read(table);
        var id = CardNames.Id(card);
        // A closed card can only be flipped, so the region of such a row is ignored.
        var next = data.Cards.GetCard(id).IsKnown ? data.PlayCard(id, region) : data.Flip(id);

        Assert.Equal(points, next.CalculateTotalScore());
        // Holds for the king that moves between columns too: it earns 0 points but is still
        // counted once.
        Assert.Equal(1, next.ScoreData.Sum(score => score.TimesAchieved));
        Assert.Equal(data.ScoreData, next.UndoMove().ScoreData);
    }

    [Theory]
    [InlineData(3, -20)]
    [InlineData(1, -100)]
    public void Turning_the_stock_costs_more_when_every_card_can_be_drawn(int cardsToFlip, int points) =>
        Assert.Equal(points, SolitaireTable.Read("2 KH", cardsToFlip).ResetStock().CalculateTotalScore());

    [Fact]
    public void Only_talon_plays_flips_and_undone_moves_keep_a_player_from_being_stuck()
    {
        var data = SolitaireTable.Read("2 9C 8H, 7 7S, 8 8D, 9 AH, 10 5c, 11 9S");
        // Neither a move between columns nor an ace going from a column to a foundation counts as
        // playing a card here, so the round still ends as an idle one.
        var idle = data.PlayCard(CardNames.Id("7S"), 8).PlayCard(CardNames.Id("AH"), 3).ResetStock();
        Assert.Equal(1, idle.RoundsWithoutPlayedCards);
        idle = idle.DrawCards().ResetStock();
        Assert.True(idle.HasPlayedNoCards());

        // PlayCard does not check the rules: region 12 is empty and the nine is no king, yet the
        // move is carried out. Callers that need a legal move ask first.
        SolitaireData[] active =
            [idle.Flip(CardNames.Id("5C")), idle.DrawCards().UndoMove(), idle.DrawCards().PlayCard(CardNames.Id("9C"), 12)];
        Assert.All(active, next => Assert.Equal(0, next.ResetStock().RoundsWithoutPlayedCards));
    }

    [Fact]
    public void The_last_hidden_card_opens_the_automatic_finish()
    {
        var data = SolitaireTable.Read(NearlyFinished);
        Assert.False((data with { Config = new SolitaireRuleConfig(EnableTools: false) }).Flip(CardNames.Id("KD")).CanAutoComplete);
        var ready = data.Flip(CardNames.Id("KD"));
        Assert.True(ready.CanAutoComplete);

        var finished = ready.AutoComplete();

        Assert.True(finished.HasWon());
        // The flip of the last king earns 5 points and each of the 52 cards 10 on its foundation.
        // The finish adds no move of its own, so the history holds just the flip.
        Assert.Equal(5 + (52 * 10), finished.CalculateTotalScore());
        Assert.Single(finished.MoveHistory);
        Assert.Empty(Logged);
    }

    [Fact]
    public void The_automatic_finish_waits_while_an_undone_move_has_brought_cards_back()
    {
        var ready = SolitaireTable.Read(NearlyFinished).Flip(CardNames.Id("KD")).PlayCard(CardNames.Id("AS"), SolitaireRegions.FoundationPiles[0]);
        var finish = new SolitaireTurn(SolitaireAction.AutoComplete);

        Assert.True(finish.IsAllowed(ready.UndoMove()));
        // The second undo closes the king of diamonds again, and one closed card is enough to
        // forbid the finish. The first undo only brought back an open ace.
        Assert.False(finish.IsAllowed(ready.UndoMove().UndoMove()));
        Assert.True(finish.IsAllowed(ready.UndoMove().UndoMove().Flip(CardNames.Id("KD"))));
    }

    [Fact]
    public void Cards_that_cannot_be_played_are_put_on_the_foundations_suit_by_suit()
    {
        var finished = SolitaireTable.Read("3 AC, 7 2H 5S").AutoComplete();

        Assert.True(finished.HasWon());
        Assert.All(finished.Cards, card => Assert.True(card.IsKnown));
        // The table names no diamond, yet diamonds fill the first foundation: cards missing from
        // the text are still in the data. Clubs end on the last foundation although their ace
        // began on the first.
        Assert.Equal(
            [CardSuit.Diamonds, CardSuit.Hearts, CardSuit.Spades, CardSuit.Clubs],
            SolitaireRegions.FoundationPiles.Select(region => finished.Cards.In(region).Select(card => card.Suit).Distinct().Single()));
        Assert.Single(Logged);
    }

    /// <summary>
    /// Tries 52 cards on 11 piles, a flip for each card, a draw and a turn of the stock, 52 * 12 +
    /// 2 = 626 candidates, and leaves the choice to IsAllowed.
    /// </summary>
    private static IEnumerable<SolitaireTurn> PossibleTurns(SolitaireData data) =>
        data.Cards
            .SelectMany(card => SolitaireRegions.FoundationPiles.Concat(SolitaireRegions.TableauPiles)
                .Select(region => new SolitaireTurn(SolitaireAction.PlayCard, card.ID, region))
                .Append(new SolitaireTurn(SolitaireAction.Flip, card.ID)))
            .Append(new SolitaireTurn(SolitaireAction.DrawCards))
            .Append(new SolitaireTurn(SolitaireAction.ResetStock))
            .Where(turn => turn.IsAllowed(data));
}
