namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>One playing of a clip.</summary>
public sealed class Voice
{
    /// <summary>A stopped voice fades for 5 ms, since a sudden end would crack.</summary>
    private const float FadePerSample = 1f / (0.005f * Clip.SampleRate);

    private readonly float volume;
    private readonly double pitch;
    private double position;
    private float fade = 1;
    private volatile bool stopped;

    internal Voice(Clip clip, float volume, float pitch, long startedAt)
    {
        (Clip, this.volume, this.pitch, StartedAt) = (clip, Math.Max(volume, 0), Math.Clamp(pitch, 0.1f, 10), startedAt);
    }

    public Clip Clip { get; }

    public bool IsPlaying => !stopped && position < Clip.Samples.Length;

    internal long StartedAt { get; }

    public void Stop() => stopped = true;

    /// <summary>Adds the next samples, the same ones left and right. False at the end of the clip.</summary>
    internal bool AddTo(Span<float> stereo)
    {
        var samples = Clip.Samples;
        for (var i = 0; i + 1 < stereo.Length; i += 2)
        {
            var at = (int)position;
            if (at >= samples.Length || fade <= 0)
                return false;
            var next = at + 1 < samples.Length ? samples[at + 1] : 0;
            var sample = float.Lerp(samples[at], next, (float)(position - at)) * volume * fade;
            stereo[i] += sample;
            stereo[i + 1] += sample;
            position += pitch;
            if (stopped)
                fade -= FadePerSample;
        }
        return true;
    }
}
