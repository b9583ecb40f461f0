/*
 * Checks that states and rankings survive the trip between server and device, and that messages
 * keep the size and layout other programs rely on. One test plays whole games and sends each state
 * through both ends of the format; the others look at single messages from the Spades, Hearts and
 * rankings serializers.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

public class StateFormatTests : LoopTest
{
    [Theory]
    [ClassData(typeof(AllGames))]
    public void Every_state_of_a_game_arrives_as_it_was_sent(GameMode game) => Games.Of(game).Accept(new ThereAndBack(Loop));

    [Fact]
    public void A_message_has_the_size_that_other_programs_expect()
    {
        var spades = new SpadesDefinition().NewGame([1, 2, 3, 4], 30);
        var round = spades with { PlayerRoundResults = [.. spades.PlayerIds.Select(player => new SpadesPlayerRoundResult(player, 1, 1, 3, 4))] };
        var hearts = new HeartsDefinition().NewGame([7, 3, 9, 1], 30);
        var chosen = hearts with { ToPassCards = hearts.ToPassCards.WithAll([1, 2, 3]) };
        var passed = hearts with { ToPassCards = new([]), PassCardsLockedIn = new([]) };

        // Each round result takes 20 bytes, five numbers of four bytes, so four of them add 80 to
        // 887.
        Assert.Equal([887, 967], new[] { spades, round }.Select(data => new SpadesSerializer().Serialize(data).Length));
        // Three cards for each of four players add 48 bytes. Without the two tables 52 bytes go:
        // eight per player for an empty card list and its key, five per player for a flag and its
        // key.
        Assert.Equal([911, 959, 859], new[] { hearts, chosen, passed }.Select(data => new HeartsSerializer().Serialize(data).Length));
        Assert.Equal([6, 4, 0, 0, 0], new SpadesSerializer().Serialize(spades)[..5]);
        // After the first byte comes the number of players, then the players in the order of their
        // seats, 7 before 3.
        Assert.Equal([3, 4, 0, 0, 0, 7, 0, 0, 0, 3], new HeartsSerializer().Serialize(hearts)[..10]);
    }

    [Fact]
    public void A_game_of_Spades_may_last_for_any_number_of_rounds()
    {
        var (game, serializer) = (new SpadesDefinition().NewGame([1, 2, 3, 4], 30), new SpadesSerializer());
        // Four players and 300 rounds give 1200 results, more than one byte could count or number.
        var last = game with
        {
            PlayerRoundResults = [.. from round in Enumerable.Range(1, 300) from player in game.PlayerIds
                select new SpadesPlayerRoundResult(player, game.GetPlayerTeamId(player), round, 3, 4)],
        };

        Assert.Equal(last.PlayerRoundResults, serializer.Deserialize(serializer.Serialize(last)).PlayerRoundResults);
    }

    [Fact]
    public void Rankings_have_their_place_on_the_wire()
    {
        var message = new RankingsSerializer().Serialize([new RankingData("42", -2, 12.5, 3, ShowRating: true)]);

        // After the leading 00 come the count 1, the length 2 and the text "42" as 3432, then -2
        // as FEFFFFFF, 12.5 as an eight-byte double, 3, and 01 for ShowRating.
        Assert.Equal("0001000000023432FEFFFFFF000000000000294003000000" + "01", Convert.ToHexString(message));
        Assert.Equal(new RankingData("42", -2, 12.5, 3, true), Assert.Single(new RankingsSerializer().Deserialize(message)));
    }

    [Fact]
    public void A_wrong_message_is_told_apart_from_a_fault_of_the_program()
    {
        // The index below skips the first byte, 20 bytes of players, the card count, 52 cards of
        // 12 bytes, the result count and two numbers of the result.
        var message = new SpadesSerializer().Serialize(new SpadesDefinition().NewGame([1, 2, 3, 4], 30) with
        {
            PlayerRoundResults = [new SpadesPlayerRoundResult(1, 1, 1, 3, 4)],
        });
        // The number of the round in the result. Rounds count from 1.
        message[1 + 20 + 4 + (52 * 12) + 4 + 8] = 0;

        Assert.Throws<InvalidDataException>(() => new SpadesSerializer().Deserialize(message));
    }

    /// <summary>Plays a game, and sends each of its states from one end to the other.</summary>
    private sealed class ThereAndBack(GameLoop loop) : IGameVisitor<bool>
    {
        public bool Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            var states = WholeGame.Play(game, loop);
            var (server, device) = (game.CreateFormat([], isOnServer: true), game.CreateFormat([], isOnServer: false));
            // Guards against a game that stops early, which would leave little to compare.
            Assert.True(states.Count > 100);
            foreach (var state in states)
            {
                var sent = server.Write(state).ToList();
                // The same device reads all states one after another, so nothing of one state may
                // remain for the next. Until the last message of a state is read, Read gives null.
                var arrived = sent.Select(device.Read).ToList();
                Assert.All(arrived.SkipLast(1), Assert.Null);
                Assert.Equal(WholeState.Fields(state), WholeState.Fields(arrived[^1]!));
            }
            return true;
        }
    }
}
