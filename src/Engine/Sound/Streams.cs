namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>Sound that is made while it plays, such as a friend's voice.</summary>
public interface ISoundStream
{
    /// <summary>Whether there is anything to hear. May be called from any thread.</summary>
    bool HasSound { get; }

    /// <summary>
    /// Adds the next samples to a buffer, left and right in turn, <see cref="Clip.SampleRate"/> of each a second.
    /// The sound device's thread calls this, and an exception would end it.
    /// </summary>
    void AddTo(Span<float> stereo);
}

/// <summary>An open microphone. Disposing it closes it.</summary>
public interface IRecording : IDisposable
{
    /// <summary>Whether the microphone was unplugged, and only gives silence.</summary>
    bool IsGone => false;

    /// <summary>Takes the samples recorded since the last call, <see cref="Clip.SampleRate"/> a second, and answers how many there are.</summary>
    int Read(Span<float> samples);
}
