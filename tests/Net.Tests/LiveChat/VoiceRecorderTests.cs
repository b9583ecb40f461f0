using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

public sealed class VoiceRecorderTests : IRecording
{
    private readonly Random noise = new(1);
    private readonly VoiceRecorder recorder;

    /// <summary>The loudness of the samples that the microphone has not handed on yet, from 0 to 1.</summary>
    private readonly Queue<float> loudness = new();

    public VoiceRecorderTests() => recorder = new VoiceRecorder(this);

    /// <summary>A room is never quite silent.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.0005)]
    [InlineData(0.004)]
    public void Only_speech_is_sent_from_just_before_its_beginning(float room)
    {
        Assert.Equal(0, Hear(seconds: 5, room));
        Assert.Equal(VoiceQueue.Lead, Hear(seconds: 0.02, 0.1f));
        Assert.Equal(50, Hear(seconds: 1, 0.1f));
        // A breath between two words.
        Assert.Equal(10, Hear(seconds: 0.2, room));
        Assert.Equal(50, Hear(seconds: 1, 0.1f));
        Assert.InRange(Hear(seconds: 60, room), 20, 30);
        Assert.Equal(VoiceQueue.Lead, Hear(seconds: 0.02, 0.1f));
    }

    [Fact]
    public void A_long_note_is_never_taken_for_the_noise_of_the_room() => Assert.Equal(50 * 60, Hear(seconds: 60, 0.03f));

    public int Read(Span<float> samples)
    {
        var count = 0;
        while (count < samples.Length && loudness.TryDequeue(out var level))
            samples[count++] = level * ((noise.NextSingle() * 2) - 1);
        return count;
    }

    public void Dispose()
    {
    }

    /// <summary>Records this sound, and counts the frames that are sent.</summary>
    private int Hear(double seconds, float level)
    {
        var frames = 0;
        for (var left = (int)Math.Round(seconds * Clip.SampleRate); left > 0; left--)
            loudness.Enqueue(level);
        recorder.Read(_ => frames++);
        return frames;
    }
}
