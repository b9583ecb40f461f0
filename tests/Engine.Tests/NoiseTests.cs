/*
 * Samples noise along a diagonal from -500 to 500 in steps of 0.01, and checks its range and that
 * neighbours stay close.
 */
namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class NoiseTests
{
    [Fact]
    public void Noise_wanders_smoothly_between_0_and_1()
    {
        var values = Enumerable.Range(-50_000, 100_000).Select(i => Noise.At(i / 100f, i / 100f)).ToArray();
        Assert.InRange(values.Min(), 0, 0.2);
        Assert.InRange(values.Max(), 0.8, 1);
        Assert.All(values.Zip(values.Skip(1)), pair => Assert.InRange(pair.Second - pair.First, -0.05f, 0.05f));
    }
}
