using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Zorvik.Net.LiveChat;

/// <summary>
/// Records and plays some noise, so that this code is compiled. That takes a fifth of a second, which would otherwise be missing of the first word.
/// </summary>
internal sealed class VoiceRehearsal : IRecording
{
    private const int Frames = 10;

    private readonly Random noise = new(1);
    private int left = Frames * VoiceStream.FrameSize;

    public static void Run()
    {
        using var recorder = new VoiceRecorder(new VoiceRehearsal());
        var (voice, number) = (new VoiceStream(), 0);
        recorder.Read(sound =>
        {
            // One frame is lost, and has to be made up for.
            if (++number != Frames / 2)
                voice.Add(number, sound);
        });
        voice.AddTo(new float[2 * Frames * VoiceStream.FrameSize]);
    }

    public int Read(Span<float> samples)
    {
        var count = Math.Min(left, samples.Length);
        for (var i = 0; i < count; i++)
            samples[i] = noise.NextSingle() - 0.5f;
        left -= count;
        return count;
    }

    public void Dispose()
    {
    }
}
