using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Zorvik.Net.LiveChat;

namespace Tavorin.Zorvik.Net.Tests.LiveChat;

/// <summary>A user speaks without a pause. The frames have numbers, but no sound.</summary>
public sealed class VoiceQueueTests
{
    private const double Frame = 0.02;

    /// <summary>A microphone hands on 10 ms at once, and a loudspeaker takes 21 ms.</summary>
    private const double Recorded = 480.0 / Clip.SampleRate, Played = 1024.0 / Clip.SampleRate;

    /// <summary>How much later the sound is heard: it waits in the loudspeaker, and the codec looks a little ahead.</summary>
    private const double Rest = Played + 0.0065;

    private readonly VoiceQueue queue = new();
    private readonly Random random = new(1);

    [Theory]
    [InlineData(0.001)]
    [InlineData(0)]
    [InlineData(-0.001)]
    public void An_hour_of_speech_with_different_clocks_and_ten_stalls_is_heard_whole_and_in_time(double drift)
    {
        const int Seconds = 3600;
        var arrivals = Enumerable.Range(0, (int)(Seconds / Frame)).Select(number =>
        {
            var recorded = Math.Ceiling((number + 1) * Frame / Recorded) * Recorded * (1 + drift);
            var arrives = recorded + 0.01 + (random.NextDouble() * 0.015);
            // Every six minutes nothing gets through for a while, and then all of it at once.
            return (Number: number, At: arrives % 360 is > 100 and < 100.3 ? Math.Floor(arrives / 360) * 360 + 100.3 : arrives);
        }).ToArray();

        var (heard, late, longestLate) = (0, 0.0, 0.0);
        Play(Seconds, arrivals, (time, number) =>
        {
            heard++;
            late = time - (number * Frame * (1 + drift)) > 0.15 ? late + Frame : 0;
            longestLate = Math.Max(longestLate, late);
        });
        Assert.InRange(heard, 0.99 * arrivals.Length, arrivals.Length);
        Assert.InRange(longestLate, 0, 5);
    }

    [Fact]
    public void Lost_frames_are_repaired_and_late_ones_are_heard_later()
    {
        Add(1, 2, 3);
        Assert.Equal("Jump1 Frame2 Frame3 Invent", Take(4));
        Add(4, 6, 7);
        Assert.Equal("Jump4 Repair6 Frame6 Frame7", Take(4));
        // A longer loss is not made up for.
        Assert.Equal("Invent Invent Invent Invent Fade Pause", Take(6));
        Add(8, 9);
        Assert.Equal("Pause", Take(1));
        Add(10);
        Assert.Equal("Jump8", Take(1));
    }

    [Fact]
    public void After_a_stall_the_newest_frames_are_heard_and_a_network_that_gets_quicker_brings_them_sooner()
    {
        Add(1, 2, 3);
        Take(1);
        Add([.. Enumerable.Range(4, 20)]);
        Assert.Equal("Jump21 Frame22 Frame23", Take(3));

        // From now on four frames always wait, where two are enough.
        Add(24, 25, 26);
        var next = 27;
        var steps = Enumerable.Range(0, 250).Select(_ =>
        {
            Add(next++);
            return Take(1);
        }).ToList();
        Assert.Single(steps, step => step.StartsWith("Jump"));
        Assert.Equal($"Frame{next - 1} Invent", Take(2));
    }

    private void Add(params int[] numbers)
    {
        foreach (var number in numbers)
            queue.Add(number, BitConverter.GetBytes(number));
    }

    /// <summary>Each step, with the number of its frame.</summary>
    private string Take(int count) => string.Join(' ', Enumerable.Range(0, count).Select(_ =>
    {
        var step = queue.Take(out var sound);
        return $"{step}{(sound is null ? "" : BitConverter.ToInt32(sound))}";
    }));

    private void Play(double seconds, (int Number, double At)[] arrivals, Action<double, int> hear)
    {
        var next = 0;
        Array.Sort(arrivals, (one, other) => one.At.CompareTo(other.At));
        for (double time = 0, due = 0; time < seconds; time += Played)
        {
            for (; next < arrivals.Length && arrivals[next].At <= time; next++)
                Add(arrivals[next].Number);
            for (due = Math.Max(due, time); due < time + Played; due += Frame)
            {
                var step = queue.Take(out var sound);
                if (step == VoiceStep.Pause)
                    break;
                if (step is VoiceStep.Frame or VoiceStep.Jump)
                    hear(due + Rest, BitConverter.ToInt32(sound!));
            }
        }
    }
}
