/*
 * Checks the rules of Euchre by building one game state, making one move or query on it and
 * comparing the outcome. With and New set up a table of the players 11 to 14, where 11 and 13 play
 * against 12 and 14. Tricks, scores and places are written as short texts whose numbers follow the
 * order of the seats. A changed state is a copy made by a rule or by a with expression, so a test
 * can vary its setup without touching the shared start.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using static Tavorin.Zorvik.Game.Tests.EuchreTable;

namespace Tavorin.Zorvik.Game.Tests.Euchre;

public class EuchreRulesTests
{
    /// <summary>
    /// The left bower, the jack of the other suit in trump's colour, counts as trump and not as its
    /// printed suit. With hearts as trump, JD must answer 9H, but on 9D a hand of JD and AC is void
    /// in diamonds and may play both.
    /// </summary>
    [Theory]
    [InlineData("follow suit", CardSuit.Spades, "KH", "9H AH TC AS", "9H AH")]
    [InlineData("void: anything", CardSuit.Spades, "KH", "TC AS", "TC AS")]
    [InlineData("who leads is free", CardSuit.Spades, "", "TC AS", "TC AS")]
    [InlineData("the left bower follows trump", CardSuit.Hearts, "9H", "JD AD", "JD")]
    [InlineData("but not its own suit", CardSuit.Hearts, "9D", "JD AC", "JD AC")]
    [InlineData("led, it asks for trump", CardSuit.Spades, "JC", "AC 9S", "9S")]
    public void A_player_may_play(string rule, CardSuit trump, string trick, string hand, string playable)
    {
        var data = With(EuchrePhase.PlayCard, trump, maker: 11).WithHand(12, hand).WithTrick(trick);

        Assert.True(playable == CardNames.Names(data.GetPlayableCards(12)), rule);
    }

    /// <summary>
    /// Players 11 to 14 lay the cards in this order. In the last case spades are trump, so JD is a
    /// plain diamond: AC is off suit and cannot win, and KD takes the trick for 14. With hearts as
    /// trump the same JD beats AH but loses to JH.
    /// </summary>
    [Theory]
    [InlineData(CardSuit.Spades, "9C AD TC 9H", 13)]
    [InlineData(CardSuit.Spades, "AC 9S KC AH", 12)]
    [InlineData(CardSuit.Hearts, "AH JD KH 9H", 12)]
    [InlineData(CardSuit.Hearts, "JD AH JH 9H", 13)]
    [InlineData(CardSuit.Spades, "JD QD AC KD", 14)]
    public void A_trick_goes_to_the_highest_trump_or_else_to_the_highest_card_of_the_led_suit(CardSuit trump, string trick, uint winner)
    {
        var data = With(EuchrePhase.PlayCard, trump, maker: 11).WithTrick(trick).AwardTrick();

        // The winner leads the next trick, so FirstToPlay names the winner as well.
        Assert.Equal(winner, data.FirstToPlay);
        Assert.Equal(1, data.TrickScore[winner]);
    }

    [Fact]
    public void The_bowers_are_the_highest_trumps()
    {
        var data = With(EuchrePhase.PlayCard, CardSuit.Hearts, maker: 11);

        // JD joins the six hearts, which makes seven trumps.
        Assert.Equal("9H TH QH KH AH JD JH", CardNames.Names(data.Cards.Where(data.IsTrump).OrderBy(data.GetFaceScore)));
        // JC is no bower while hearts are trump and stays between ten and queen.
        var clubs = data.Cards.Where(card => card.Suit == CardSuit.Clubs);
        Assert.Equal("9C TC JC QC KC AC", CardNames.Names(clubs.OrderBy(data.GetFaceScore)));
        // Sorting alone would hide equal scores or gaps, so the numbers are compared too.
        Assert.Equal([1, 2, 3, 4, 5, 6, 7], data.Cards.Where(data.IsTrump).Select(data.GetFaceScore).Order());
    }

    /// <summary>
    /// TC is turned up: first clubs alone can be named, later the three other suits. A stuck dealer
    /// may name clubs as well if StickDealerOneRound is set.
    /// </summary>
    [Theory]
    [InlineData(EuchrePhase.PickUpCardTrump, false, "Clubs")]
    [InlineData(EuchrePhase.PickAnyTrump, false, "Spades Diamonds Hearts")]
    [InlineData(EuchrePhase.StickTheDealer, false, "Spades Diamonds Hearts")]
    [InlineData(EuchrePhase.StickTheDealer, true, "Spades Diamonds Clubs Hearts")]
    public void Some_suits_can_be_named(EuchrePhase phase, bool isOneRound, string suits)
    {
        var data = With(phase).WithUpCard("TC") with { Config = new EuchreGameConfig { StickDealerOneRound = isOneRound } };

        Assert.Equal(suits, string.Join(' ', data.GetValidTrumpSuits()));
        // DEFAULT names no suit, so it is refused to a stuck dealer, who has to choose one.
        Assert.Equal(phase != EuchrePhase.StickTheDealer, EuchreRules.MakeTrump.IsAllowed(data, 14, CardSuit.DEFAULT));
        Assert.False(EuchreRules.MakeTrump.IsAllowed(data, 14, CardSuit.SIZE));
    }

    [Fact]
    public void The_dealers_partner_gets_the_first_card_and_the_last_one_is_turned_up()
    {
        var data = New.StartRound().Deal(new Random(1));

        // The order number grows with each card dealt, so 1 marks the first card and the highest
        // number the last.
        Assert.Equal(1, data.GetPlayerHand(12)[0].LastPlayedOrder);
        Assert.All(data.PlayerIds, player => Assert.Equal(5, data.GetPlayerHand(player).Count(card => card.IsKnown)));
        // Twenty cards in the hands, these three and the one turned up make the 24 of the deck.
        Assert.Equal([false, false, false], data.Cards.Where(card => card.Region == Regions.DrawPile).Select(card => card.IsKnown));
        Assert.True(data.TopPlayPileCard.IsKnown);
        Assert.Equal(data.Cards.MaxBy(card => card.LastPlayedOrder), data.TopPlayPileCard);
    }

    /// <summary>
    /// Tricks count per side, and both partners get the full points. In "3 0 0 2" the makers 11 and
    /// 13 have three of five tricks, which brings 1 point; in "1 3 1 0" they have two, so they are
    /// euchred and the others get 2.
    /// </summary>
    [Theory]
    [InlineData("3 0 0 2", false, "", "1 0 1 0", RoundResultInfo.None)]
    [InlineData("2 0 3 0", false, "", "2 0 2 0", RoundResultInfo.March)]
    [InlineData("3 1 0 1", true, "", "1 0 1 0", RoundResultInfo.Lone)]
    [InlineData("5 0 0 0", true, "", "4 0 4 0", RoundResultInfo.LoneMarch)]
    [InlineData("1 3 1 0", false, "", "0 2 0 2", RoundResultInfo.Euchred)]
    [InlineData("2 3 0 0", true, "", "0 2 0 2", RoundResultInfo.Euchred)]
    [InlineData("3 0 0 2", false, "quick_games", "5 0 5 0", RoundResultInfo.None)]
    [InlineData("1 3 1 0", false, "quick_games", "0 5 0 5", RoundResultInfo.Euchred)]
    public void A_round_brings_points_to_one_side(string tricks, bool isAlone, string rule, string points, RoundResultInfo result)
    {
        var data = With(EuchrePhase.AwardTrick, CardSuit.Hearts, maker: 11) with
        {
            TrickScore = Numbers(tricks),
            Config = EuchreGameConfig.Read([new(rule, "true")]),
        };

        // The lone hand has to be set before the scoring, since it raises five tricks from 2
        // points to 4.
        data = (isAlone ? data.WithLoneHand(11) : data).AwardRound();

        Assert.Equal(Numbers(points).Values, data.RoundScore.Values);
        Assert.Equal(result, data.LatestRoundInfo);
    }

    /// <summary>
    /// The makers win 1 point here. If the new totals were used, "8 2 8 2" would become 9 against 2
    /// and count as the bridge, and "9 2 9 2" would no longer do so.
    /// </summary>
    [Theory]
    [InlineData("9 2 9 2", RoundResultInfo.AtTheBridge)]
    [InlineData("9 3 9 3", RoundResultInfo.None)]
    [InlineData("8 2 8 2", RoundResultInfo.None)]
    public void The_score_before_the_round_decides_who_is_at_the_bridge(string totals, RoundResultInfo result)
    {
        var data = With(EuchrePhase.AwardTrick, CardSuit.Hearts, maker: 11) with
        {
            TrickScore = Numbers("3 0 0 2"),
            RoundScore = Numbers(totals),
        };

        Assert.Equal(result, data.AwardRound().LatestRoundInfo);
    }

    /// <summary>
    /// In the second round of naming, those who still have their turn ahead count as passed too,
    /// because they passed in the first: with 12 in turn, 13 and 14 are listed beside 11.
    /// </summary>
    [Theory]
    [InlineData(EuchrePhase.PickUpCardTrump, 11, "")]
    [InlineData(EuchrePhase.PickUpCardTrump, 13, "11 12")]
    [InlineData(EuchrePhase.PickAnyTrump, 12, "11 13 14")]
    [InlineData(EuchrePhase.StickTheDealer, 14, "11 12 13")]
    [InlineData(EuchrePhase.AskPlayAlone, 12, "")]
    public void The_players_who_have_passed_are_known_until_trump_is_made(EuchrePhase phase, uint inTurn, string passed)
    {
        var data = New with { Phase = phase, InTurnId = inTurn };

        Assert.Equal(passed, string.Join(' ', data.PlayerIds.Where(data.HasPassed)));
    }

    /// <summary>
    /// Without the cap 10 points end the game, however many rounds were played. With it the fourth
    /// round does, so 12 points after three rounds are not enough. Places start at 0 and are shared
    /// on a tie.
    /// </summary>
    [Theory]
    [InlineData("10 6 10 6", 3, false, true, "0 1 0 1")]
    [InlineData("6 9 6 9", 9, false, false, "1 0 1 0")]
    [InlineData("4 4 4 4", 4, true, true, "0 0 0 0")]
    [InlineData("12 4 12 4", 3, true, false, "0 1 0 1")]
    public void A_game_ends_at_ten_points_or_after_four_rounds(string totals, int rounds, bool isCapped, bool hasEnded, string positions)
    {
        var data = New with
        {
            RoundScore = Numbers(totals),
            PlayedRounds = rounds,
            Config = new EuchreGameConfig { Length = new GameLength(4, 10, isCapped) },
        };

        Assert.Equal(hasEnded, data.HasEnded());
        Assert.Equal(Numbers(positions).Values, data.GetScorePositions().Values);
        var tied = data with { Config = new EuchreGameConfig { AlwaysTie = true } };
        Assert.All(tied.GetScorePositions().Values, place => Assert.Equal(0, place));
    }

    /// <summary>
    /// Values are read in any case, names are not: "Stick_The_Dealer" changes nothing. A value such
    /// as "maybe" counts as false, which turns off the sticking that is on by default.
    /// </summary>
    [Theory]
    [InlineData("", true, 1)]
    [InlineData("stick_the_dealer=False quick_games=TRUE", false, 5)]
    [InlineData("stick_the_dealer=maybe quick_games=maybe", false, 1)]
    [InlineData("Stick_The_Dealer=False Quick_Games=True", true, 1)]
    [InlineData("stick_the_dealer=False stick_the_dealer=true quick_games=True quick_games=False", true, 5)]
    public void The_last_choice_of_a_host_counts_but_a_quick_game_stays_quick(string settings, bool isStuck, int points)
    {
        // Splitting an empty text still gives one part, and [^1] then takes the name as the value,
        // where [1] would throw.
        var rules = settings.Split(' ')
            .Select(setting => setting.Split('='))
            .Select(setting => new GameRuleSetting(setting[0], setting[^1]));

        var config = EuchreGameConfig.Read([.. rules]);

        Assert.Equal((isStuck, points), (config.StickTheDealer, config.Points.Picker));
    }
}
