/*
 * Checks that score and player colours contrast enough with the board's surface and, when they are
 * the background, with the ink on them.
 */
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Boards;

public sealed class BoardColorTests
{
    /// <summary>From this contrast on, most people can read small text without effort.</summary>
    private const double LeastContrast = 4.5;

    [Fact]
    public void Everything_that_is_written_in_colour_on_a_board_can_be_read()
    {
        // Positions count from 1, so these are the colours of all four seats.
        var players = Enumerable.Range(1, 4).Select(position => PlayerColorManager.GetColorFromPosition(position));
        Assert.All([ScoreColors.Gain, ScoreColors.Loss, .. players], color =>
        {
            Assert.True(color.ContrastTo(Theme.Surface) >= LeastContrast, $"{color} on the board");
            Assert.True(color.ContrastTo(Theme.Ink) >= LeastContrast, $"ink on {color}, as for a winner");
        });
    }
}
