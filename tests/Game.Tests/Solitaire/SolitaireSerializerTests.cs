/*
 * Pins down the byte format of a solitaire game and the order of its move history between a
 * player's seat and the server. A seat writes the oldest move first but reverses the list on
 * reading, while the server reads it as it stands and reverses it on writing. Messages between the
 * two therefore keep their order, and a seat that reads its own message gets the history
 * backwards.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Game.Tests.Solitaire;

public class SolitaireSerializerTests
{
    private static readonly SolitaireRuleConfig Config = new(NextTalonCardsCount: 1);
    private static readonly SolitaireSerializer Seat = new(Config);
    private static readonly SolitaireSerializer Server = new(Config, isOnServer: true);

    private static readonly SolitaireData Dealt =
        (new SolitaireData(258, CardUtils.GenerateDeck()) { Config = Config }).ResetData().Deal(new Random(1));

    /// <summary>
    /// The four moves give the history a visible direction, because the last one differs from the
    /// three draws. The round count is set by hand so that a value other than zero has to survive
    /// the trip.
    /// </summary>
    private static readonly SolitaireData Played =
        Dealt.DrawCards().DrawCards().DrawCards().PlayCard(Dealt.Cards.In(7)[0].ID, 8) with { RoundsWithoutPlayedCards = 3 };

    [Fact]
    public void A_new_deal_takes_1139_bytes()
    {
        var message = Seat.Serialize(Dealt);

        Assert.Equal(1139, message.Length);
        // Numbers are written lowest byte first: the game id 258 is 2 + 1 * 256, followed by the
        // 52 cards.
        Assert.Equal([7, 2, 1, 0, 0, 52, 0, 0, 0], message[..9]);
        // The first card is alone on its pile, open, and was moved 53rd.
        Assert.Equal([255, 255, 255, 127, 255, 255, 255, 127, 0, 0, 0, 0, 7, 1], message[9..23]);
        Assert.Equal([53, 0, 0, 0], message[25..29]);
    }

    [Fact]
    public void The_history_is_turned_round_on_the_way_to_a_seat_and_again_on_the_way_back()
    {
        var message = Seat.Serialize(Played);
        var once = Seat.Deserialize(message);
        var twice = Seat.Deserialize(Seat.Serialize(once));

        Assert.Equal(1139 + (7 * 4), message.Length);
        // The first move written is a draw, not the later play, so the oldest comes first. A draw
        // names no single card and carries int.MaxValue as its id.
        Assert.Equal([5, 255, 255, 255, 127, 2, 1], message[1064..1071]);
        Assert.Equal(Played.MoveHistory.Reverse(), once.MoveHistory);
        Assert.Equal(message, Seat.Serialize(twice));
    }

    /// <summary>A player may go through the stock for hours, but nobody has thousands of cards.</summary>
    [Fact]
    public void Only_the_history_may_be_long()
    {
        var patient = Dealt with { MoveHistory = [.. Enumerable.Repeat(SolitaireMove.Draw, 5000)] };
        Assert.Equal(5000, Server.Deserialize(Seat.Serialize(patient)).MoveHistory.Length);
        var cheat = new SolitaireData(258, new Deck(Enumerable.Range(0, 256).Select(id => new Card(id))));
        Assert.Throws<InvalidDataException>(() => Server.Deserialize(Seat.Serialize(cheat)));
    }

    [Fact]
    public void Seat_and_server_both_keep_the_latest_move_last()
    {
        var onServer = Server.Deserialize(Seat.Serialize(Played));
        var onSeat = Seat.Deserialize(Server.Serialize(onServer));

        Assert.Equal(Played.MoveHistory, onServer.MoveHistory);
        Assert.Equal(Played.MoveHistory, onSeat.MoveHistory);
        Assert.Equal(Played.ToString(), onSeat.ToString());
        Assert.Equal(Played.ScoreData, onSeat.ScoreData);
        Assert.Equal((3, Config), (onSeat.RoundsWithoutPlayedCards, onSeat.Config));
    }
}
