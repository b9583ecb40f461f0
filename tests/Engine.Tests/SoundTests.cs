/*
 * Checks the mixer and the built-in tones by reading the mixed samples instead of playing them.
 * Tests start clips with `mixer.Play` and pull the output with `Read`; the mixer's time moves only
 * through these reads, so the results don't depend on a real clock.
 */
using Tavorin.Nimbrel.Engine.Sound;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class SoundTests
{
    private readonly Mixer mixer = new();

    public static IEnumerable<TheoryDataRow<Clip>> AllTones =>
        new[] { Tones.Press, Tones.Win, Tones.Lose, Tones.Message, Tones.Coin }
            .Concat(Tones.CardSlide).Concat(Tones.CardSnap).Concat(Tones.Deal)
            .Select(clip => new TheoryDataRow<Clip>(clip) { TestDisplayName = clip.Name });

    [Theory]
    [MemberData(nameof(AllTones), DisableDiscoveryEnumeration = true)]
    public void Tones_are_heard_and_neither_crack_nor_clip(Clip clip)
    {
        mixer.Play(clip);
        var heard = Read(clip.Length + 0.01);
        Assert.InRange(heard.Max(MathF.Abs), 0.2f, 0.6f);
        Assert.InRange(MathF.Abs(heard[0]), 0, 0.01f);
        // The last 960 values are 480 pairs of left and right. They must be nearly silent, as a
        // clip that ends on a loud sample cracks.
        Assert.All(heard.TakeLast(960), sample => Assert.InRange(MathF.Abs(sample), 0, 0.001f));
        Assert.Equal(0, mixer.VoiceCount);
    }

    [Fact]
    public void A_deal_of_fifty_cards_stays_below_the_limit()
    {
        // The fixed seed gives the same pitches, from 0.9 to 1.1, in each run.
        var random = new Random(1);
        var peak = 0f;
        for (var card = 0; card < 52; card++)
        {
            mixer.Play(Tones.Deal[card % 3], volume: 1, pitch: 0.9f + (random.NextSingle() * 0.2f));
            mixer.Play(Tones.Win, volume: 2);
            peak = MathF.Max(peak, Read(0.04).Max(MathF.Abs));
            Assert.InRange(mixer.VoiceCount, 1, Mixer.VoiceLimit);
        }
        // The lower bound proves that the sound was loud enough to reach the limiter, the upper
        // one that it held.
        Assert.InRange(peak, 0.9f, 1f);
    }

    [Fact]
    public void A_clip_started_twice_at_once_sounds_once()
    {
        var first = mixer.Play(Tones.Press);
        Assert.Same(first, mixer.Play(Tones.Press));
        // A little over 10 milliseconds later the same clip counts as a new start and gets its own
        // voice.
        Read(0.011);
        var second = mixer.Play(Tones.Press);
        Assert.NotSame(first, second);
        second.Stop();
        Assert.NotSame(second, mixer.Play(Tones.Press));
    }

    [Fact]
    public void The_pitch_changes_the_length_and_a_stop_ends_a_voice_softly()
    {
        var clip = new Clip("one", [.. Enumerable.Repeat(0.5f, Clip.SampleRate)]);
        mixer.Play(clip, pitch: 2);
        // At double pitch one second of clip lasts half a second. The count is halved because each
        // sample comes out left and right.
        Assert.Equal(Clip.SampleRate / 2, Read(1).Count(sample => sample != 0) / 2);

        var voice = mixer.Play(clip);
        Read(0.1);
        voice.Stop();
        Assert.False(voice.IsPlaying);
        // Keeps the left channel only. The voice must fall from 0.5 to silence within 200 to 300
        // samples, never rising and without a step above 0.01; over 250 samples a step is about
        // 0.002.
        var end = Read(0.1).Where((_, i) => i % 2 == 0).ToArray();
        Assert.InRange(end.Count(sample => sample != 0), 200, 300);
        Assert.All(end.Zip(end.Skip(1)), pair => Assert.InRange(pair.First - pair.Second, 0, 0.01f));
    }

    private float[] Read(double seconds)
    {
        // Two values, left and right, for each sample of time.
        var stereo = new float[(int)Math.Round(seconds * Clip.SampleRate) * 2];
        mixer.Read(stereo);
        return stereo;
    }
}
