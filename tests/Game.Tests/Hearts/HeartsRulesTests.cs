/*
 * Applies the Hearts rules directly to prepared states, without a flow or computer players. With
 * deals the hands in seat order, and the tests then play, pass or lock in cards and look at the
 * state that each step returns. They have to go on with that returned state, because the one
 * before keeps its values.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using static Tavorin.Zorvik.Game.Tests.HeartsTable;

namespace Tavorin.Zorvik.Game.Tests.Hearts;

public class HeartsRulesTests
{
    /// <summary>
    /// 2C has to lead when it is in the hand. In the trick that it leads, a hand without clubs
    /// keeps back hearts and QS unless it has nothing else; after 4C the same hand is free. Hearts
    /// may be led once they are broken, or when the hand has only hearts.
    /// </summary>
    [Theory]
    [InlineData("5C 2C AH", "", false, "2C")]
    [InlineData("5C 3D KC", "2C AC", false, "5C KC")]
    [InlineData("5H QS 3D", "2C", false, "3D")]
    [InlineData("5H QS", "2C", false, "5H QS")]
    [InlineData("5H QS 3D", "4C", false, "5H QS 3D")]
    [InlineData("5H QS 3D", "", false, "QS 3D")]
    [InlineData("5H QS 3D", "", true, "5H QS 3D")]
    [InlineData("5H 9H", "", false, "5H 9H")]
    public void Some_cards_of_a_hand_may_be_played(string hand, string trick, bool isHeartsBroken, string playable)
    {
        var data = With(HeartsPhase.Play, hand).WithTrick(trick) with { IsHeartsBroken = isHeartsBroken };

        Assert.Equal(playable, CardNames.Names(data.GetPlayableCards(Players[0])));
    }

    [Fact]
    public void The_queen_of_spades_breaks_hearts_and_goes_to_the_highest_card_of_the_led_suit()
    {
        var data = With(HeartsPhase.Play, "9C", "QS", "KC", "AH") with { TrickWinner = Players[0] };

        data = Play(data, 0);
        Assert.False(data.IsHeartsBroken);
        data = Play(data, 1);
        Assert.True(data.IsHeartsBroken);
        data = Play(Play(data, 2), 3).AwardTrick();

        // AH has the higher face but not the led suit, so KC wins. The trick costs 13 for QS and 1
        // for AH, together 14.
        Assert.Equal(Players[2], data.FirstToPlay);
        Assert.Equal("9C QS KC AH", CardNames.Names(data.GetPlayerTricks(Players[2])));
        Assert.Equal([0, 0, 14, 0], data.TrickScore.Values);
    }

    [Fact]
    public void The_two_of_clubs_leads_the_round_also_after_it_was_played()
    {
        var data = With(HeartsPhase.Play, "3C", "4C", "2C", "5C");
        Assert.Equal(Players[2], data.FirstToPlay);
        Assert.Equal(Players[2], Play(data, 2).FirstToPlay);

        // The dealer can't see where 2C is. The state then names the player after the dealer, here
        // the second, though the third really holds the card.
        var seenByDealer = data with { Cards = data.Cards.Hide([.. Regions.OtherHands(0)]) };
        Assert.Equal(Players[1], seenByDealer.FirstToPlay);
    }

    /// <summary>
    /// Seat 0 passes to 1, 3 and 2 in the first three rounds, and seat 3 to 0, 2 and 1. Round 4
    /// passes like round 0, since the directions repeat after four rounds.
    /// </summary>
    [Theory]
    [InlineData(0, 1, 0)]
    [InlineData(1, 3, 2)]
    [InlineData(2, 2, 1)]
    [InlineData(4, 1, 0)]
    public void Cards_are_passed_left_right_and_across(int round, int toFromFirst, int toFromLast)
    {
        var data = With(HeartsPhase.PassCards, "2C 3C 4C 5C", "2D 3D 4D 5D", "2H 3H 4H 5H", "2S 3S 4S 5S") with { PlayedRounds = round };
        foreach (var player in Players)
        {
            // No card is passable once three are chosen, so the loop ends with the fourth card
            // still in the hand.
            while (data.GetPassableCards(player) is [var card, ..])
                data = data.AddToPassPile(player, card);
            data = data.LockIn(player);
        }

        data = data.PassCards();

        // The space at the front requires another card before the three, so received cards have to
        // come after the player's own.
        Assert.EndsWith(" 2C 3C 4C", CardNames.Names(data.GetPlayerHand(Players[toFromFirst])));
        Assert.EndsWith(" 2S 3S 4S", CardNames.Names(data.GetPlayerHand(Players[toFromLast])));
        Assert.Empty(data.ToPassCards);
        Assert.False(data.HasLockedIn(Players[0]));
        Assert.Equal(Players, data.StartRound().ToPassCards.Select(choice => choice.Key));
    }

    [Fact]
    public void A_choice_can_be_changed_until_it_is_locked_in()
    {
        var player = Players[0];
        var data = With(HeartsPhase.PassCards, "2C 3C 4C 5C");
        if (data.GetPlayerHand(player) is not [var two, var three, var four, var five])
            throw new InvalidOperationException("Four cards were dealt.");

        data = data.AddToPassPile(player, two).AddToPassPile(player, three);
        // Locking in two cards changes nothing, and the choice stays open.
        Assert.False(data.LockIn(player).HasLockedIn(player));

        // 5C was never chosen, so removing it has no effect. 2C returns to the end of the hand,
        // which gives "5C 2C" below.
        data = data.RemoveFromPassPile(player, two).RemoveFromPassPile(player, five).AddToPassPile(player, four);
        Assert.Equal("5C 2C", CardNames.Names(data.GetPassableCards(player)));
        Assert.Equal(1, data.CardsToPass(player));

        data = data.AddToPassPile(player, five);
        Assert.Empty(data.GetPassableCards(player));
        Assert.True(data.LockIn(player).HasLockedIn(player));
        Assert.Equal("3C 4C 5C", CardNames.Names(data.GetPlayerPassCards(player)));
    }

    /// <summary>
    /// Plays the first card of the hand, so a seat with several cards needs the wanted one in
    /// front.
    /// </summary>
    private static HeartsData Play(HeartsData data, int seat) =>
        HeartsRules.PlayCard.Apply(data, Players[seat], data.GetPlayerHand(Players[seat])[0].ID);
}
