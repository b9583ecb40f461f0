namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>
/// Plays many clips and streams together. The sound device's thread takes the mixed samples with
/// <see cref="Read"/>. Without a device there is silence, and nothing else changes.
/// </summary>
public sealed class Mixer
{
    /// <summary>The most voices at once. Then the one that has played longest ends.</summary>
    public const int VoiceLimit = 32;

    /// <summary>The same clip started twice within 10 ms sounds like one that is too loud.</summary>
    private const long TooClose = Clip.SampleRate / 100;

    /// <summary>Up to here a sum of voices is left as it is; above, it is pressed together to stay below 1.</summary>
    private const float Knee = 0.7f;

    private readonly Lock gate = new();
    private readonly List<Voice> voices = [];
    private readonly List<ISoundStream> streams = [];
    private long played;

    public int VoiceCount
    {
        get
        {
            lock (gate)
                return voices.Count;
        }
    }

    /// <summary>Whether there is anything to hear. If not, the sound device can sleep.</summary>
    public bool HasSound
    {
        get
        {
            lock (gate)
                return voices.Count > 0 || streams.Exists(stream => stream.HasSound);
        }
    }

    /// <summary>Starts a clip. If the same clip has only just started, it goes on alone, and its voice is returned.</summary>
    public Voice Play(Clip clip, float volume = 1, float pitch = 1)
    {
        lock (gate)
        {
            foreach (var other in voices)
            {
                if (other.Clip == clip && other.IsPlaying && played - other.StartedAt < TooClose)
                    return other;
            }
            var voice = new Voice(clip, volume, pitch, played);
            // A muted sound doesn't wake the sound device.
            if (volume <= 0)
                return voice;
            if (voices.Count == VoiceLimit)
                voices.RemoveAt(0);
            voices.Add(voice);
            return voice;
        }
    }

    /// <summary>Plays a stream, beside all clips, until it is removed.</summary>
    public void Add(ISoundStream stream)
    {
        lock (gate)
            streams.Add(stream);
    }

    public void Remove(ISoundStream stream)
    {
        lock (gate)
            streams.Remove(stream);
    }

    /// <summary>Ends all clips. Streams go on.</summary>
    public void Clear()
    {
        lock (gate)
            voices.Clear();
    }

    /// <summary>Fills a buffer with the next samples, left and right in turn. May be called from any thread.</summary>
    public void Read(Span<float> stereo)
    {
        stereo.Clear();
        lock (gate)
        {
            for (var i = voices.Count - 1; i >= 0; i--)
            {
                if (!voices[i].AddTo(stereo))
                    voices.RemoveAt(i);
            }
            foreach (var stream in streams)
                stream.AddTo(stereo);
            played += stereo.Length / 2;
        }
        foreach (ref var sample in stereo)
            sample = Limit(sample);
    }

    private static float Limit(float sample)
    {
        var size = MathF.Abs(sample);
        return size <= Knee ? sample : MathF.CopySign(Knee + ((1 - Knee) * MathF.Tanh((size - Knee) / (1 - Knee))), sample);
    }
}
