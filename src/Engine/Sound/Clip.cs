namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>A short sound in memory: samples from -1 to 1, one channel.</summary>
public sealed class Clip(string name, float[] samples)
{
    /// <summary>Samples a second, of every clip and of what the <see cref="Mixer"/> gives.</summary>
    public const int SampleRate = 48000;

    public string Name { get; } = name;

    /// <summary>In seconds, at its own pitch.</summary>
    public float Length => (float)Samples.Length / SampleRate;

    internal float[] Samples { get; } = samples;
}
