/*
 * Feeds series of pings to the connection check, one every two seconds of loop time, and compares
 * its reports with the times at which they came. Short spikes must stay silent, and a lasting
 * change is reported once.
 */
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Tests.Rooms;

public sealed class ConnectionCheckingTests : LoopTest
{
    /// <summary>Pings in milliseconds, one every two seconds; "x" repeats the last one.</summary>
    [Theory]
    [InlineData("400 x5", "HighLatency at 10")]
    [InlineData("400 100 x9", "")]
    [InlineData("400 500 450 440 430 500 x3", "HighLatency at 16")]
    [InlineData("400 x5 100 x5", "HighLatency at 10, LatencyNormalised at 22")]
    [InlineData("400 x5 100 400 100 x3", "HighLatency at 10")]
    [InlineData("100 350 x1 100 350 100 350 100 350 100", "")]
    [InlineData("100 350 x1 100 350 100 350 100 350 100 350 100 350 100 x31", "LatencyVariation at 20, LatencyVariationFixed at 88")]
    [InlineData("350 100 350 100 350 100 350 100 x151 350 100", "")]
    public void A_change_is_reported_once_when_it_has_lasted(string pings, string reports)
    {
        // Rounds to the two-second grid on which the pings come.
        using var check = new ConnectionCheckingHelper(issue => Told.Add($"{issue} at {Math.Round(Clock.Time / 2) * 2}"));
        var ping = 0;
        foreach (var sample in pings.Split(' '))
        {
            // A number is one ping and "x5" adds five more. In "400 x5 100 x5" the high pings come
            // at 0 to 10 and the low ones at 12 to 22, so each report falls on the sixth ping of
            // its kind.
            var repeats = sample[0] == 'x' ? int.Parse(sample[1..]) : 1;
            ping = sample[0] == 'x' ? ping : int.Parse(sample);
            for (; repeats > 0; repeats--)
            {
                check.CheckPingTick(ping);
                Loop.Step(2);
            }
        }
        Assert.Equal(reports, string.Join(", ", Told));
    }
}
