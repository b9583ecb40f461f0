namespace Tavorin.Nimbrel.Engine.Sound;

/// <summary>Sound that is made while it plays, such as somebody's voice.</summary>
public interface ISoundStream
{
    /// <summary>
    /// Adds the next samples to a buffer, left and right in turn, <see cref="Clip.SampleRate"/> of each a second. The sound
    /// device's thread calls this, and does not survive a failure.
    /// </summary>
    void AddTo(Span<float> stereo);
}

/// <summary>An open microphone. Disposing it closes it.</summary>
public interface IRecording : IDisposable
{
    /// <summary>Whether it was unplugged: then there is nothing but silence.</summary>
    bool IsGone => false;

    /// <summary>Takes what has been recorded since, <see cref="Clip.SampleRate"/> samples a second, and tells how many samples that were.</summary>
    int Read(Span<float> samples);
}
