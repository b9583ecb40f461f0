/*
 * Tests how one seat shows the state of its player: the mark for connection trouble, the pulsing
 * ring of the player in turn, and the colours by position. The seats come from Sit without online
 * services, so the tests call the methods of PlayerUI directly and step the loop before they look.
 */
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Seats;

public sealed class PlayerUITests : SeatsTest
{
    [Fact]
    public void The_away_mark_hides_the_mark_for_a_bad_connection_until_the_player_is_back()
    {
        var seat = Sit()[2];
        Assert.Equal(SeatTrouble.HighPing, After(() => seat.ShowHighPingIcon(true)));
        // The seat is that of player 2, so a report about player 3 must leave its mark alone.
        Assert.Equal(SeatTrouble.HighPing, After(() => seat.OnPlayerAfk(true, playerID: 3, 1)));
        Assert.Equal(SeatTrouble.Away, After(() => seat.OnPlayerAfk(true, playerID: 2, 1)));
        Assert.Equal(SeatTrouble.Away, After(() => seat.ShowPingSpikeIcon(true)));
        // The spikes reported during the absence were kept, and together with the high ping they
        // give the combined mark once the player is back.
        Assert.Equal(SeatTrouble.HighPingWithSpikes, After(() => seat.OnPlayerAfk(false, playerID: 2, 0)));
        Assert.Equal(SeatTrouble.None, After(() =>
        {
            seat.ShowHighPingIcon(false);
            seat.ShowPingSpikeIcon(false);
        }));

        SeatTrouble After(Action change)
        {
            change();
            Loop.Step(1);
            return seat.Object.Find<SeatMark>()!.Shown;
        }
    }

    [Fact]
    public void The_player_in_turn_pulses_until_the_turn_ends()
    {
        var seat = Sit()[1];
        var ring = seat.Object.FindNamed("ring")!;
        seat.StartPulsing();
        // A second start must not disturb the running pulse, which peaks near 1.15 after 1.5
        // seconds and is back near 1 after 3.
        seat.StartPulsing();
        Loop.Step(1.5);
        Assert.InRange(ring.Scale.X, 1.14f, 1.15f);
        Loop.Step(1.5);
        Assert.InRange(ring.Scale.X, 1, 1.02f);
        Loop.Step(1);
        seat.EndPulsing();
        Loop.Step(1);
        Assert.Equal(1, ring.Scale.X);
    }

    [Theory]
    [InlineData(0, 5)]
    [InlineData(-1, 7)]
    public void Only_four_seats_have_a_colour_of_their_own(long one, long other)
    {
        Assert.Equal(PlayerColorManager.GetColorFromPosition(one), PlayerColorManager.GetColorFromPosition(other));
        // Positions 1 to 4 differ from each other and from the shared colour of positions outside
        // that range: 4 + 1 = 5.
        Assert.Equal(5, new[] { one, 1, 2, 3, 4 }.Select(PlayerColorManager.GetColorFromPosition).Distinct().Count());
    }
}
