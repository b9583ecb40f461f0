using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Tests.Boards;

public sealed class BoardColorTests
{
    /// <summary>From here on most people can read small text without effort.</summary>
    private const double LeastContrast = 4.5;

    [Fact]
    public void Everything_that_is_written_in_colour_on_a_board_can_be_read()
    {
        var players = Enumerable.Range(1, 4).Select(position => PlayerColorManager.GetColorFromPosition(position));
        Assert.All([ScoreColors.Gain, ScoreColors.Loss, .. players], color =>
        {
            Assert.True(Contrast(color, Theme.Surface) >= LeastContrast, $"{color} on the board");
            Assert.True(Contrast(color, Theme.Ink) >= LeastContrast, $"ink on {color}, as for a winner");
        });
    }

    private static double Contrast(Color one, Color other)
    {
        var (a, b) = (Luminance(one), Luminance(other));
        return (Math.Max(a, b) + 0.05) / (Math.Min(a, b) + 0.05);
    }

    private static double Luminance(Color color) => (0.2126 * Linear(color.R)) + (0.7152 * Linear(color.G)) + (0.0722 * Linear(color.B));

    private static double Linear(double part) => part <= 0.04045 ? part / 12.92 : Math.Pow((part + 0.055) / 1.055, 2.4);
}
