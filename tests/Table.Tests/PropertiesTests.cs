/*
 * Checks how properties turn text into numbers, flags and enum values, and that unreadable text
 * gives the caller's fallback.
 */
namespace Tavorin.Zorvik.Table.Tests;

public sealed class PropertiesTests
{
    /// <summary>
    /// A comma separates thousands and is skipped, so "0,5" is 5. "2.0" is a whole number, but
    /// "2.5" is not, so GetInt returns its fallback 7.
    /// </summary>
    [Theory]
    [InlineData(" 0.5 ", 0.5f, 7, false)]
    [InlineData("0,5", 5, 5, false)]
    [InlineData("2.0", 2, 2, false)]
    [InlineData("2.5", 2.5f, 7, false)]
    [InlineData("TRUE", 0.2f, 7, true)]
    [InlineData("yes", 0.2f, 7, false)]
    [InlineData("", 0.2f, 7, false)]
    public void What_cannot_be_read_leaves_the_fallback(string text, float number, int whole, bool flag)
    {
        var properties = new Properties { ["key"] = text };

        Assert.Equal((number, whole, flag), (properties.GetFloat("key", 0.2f), properties.GetInt("key", 7), properties.GetBool("key", false)));
    }

    [Fact]
    public void Names_are_read_in_any_case() =>
        Assert.Equal(Direction.Left, new Properties { ["direction"] = "left" }.GetEnum("direction", Direction.Up));
}
