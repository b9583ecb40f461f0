using System.Diagnostics;
using System.Globalization;
using Tavorin.Nimbrel.Engine;

namespace Tavorin.Zorvik.Client;

/// <summary>Tells what the app costs the machine: a table should rest quietly and move smoothly, without a graphics card too.</summary>
internal static class Measurement
{
    private const int RestSeconds = 20;

    public static async Task Run(HandFan hand)
    {
        // Compiling and the first frames are no part of either.
        await Clock.Delay(3);
        var before = Process.GetCurrentProcess().TotalProcessorTime;
        await Clock.Delay(RestSeconds);
        var used = Process.GetCurrentProcess().TotalProcessorTime - before;
        Print("At rest", used.TotalSeconds / RestSeconds * 100, "% of one processor");

        hand.Waving = true;
        await Clock.Delay(2);
        var frames = await TimeFrames(300);
        Array.Sort(frames);
        Print("All cards moving", frames[frames.Length / 2], "ms a frame");
        Print("The slowest of a hundred", frames[^(frames.Length / 100)], "ms");
        GameLoop.Current.Quit();
    }

    private static async Task<double[]> TimeFrames(int count)
    {
        var times = new List<double>();
        var loop = GameLoop.Current;
        var start = 0L;
        loop.Receiving += Begin;
        loop.FrameEnded += End;
        await Clock.NextFrameWhen(() => times.Count > count);
        loop.Receiving -= Begin;
        loop.FrameEnded -= End;
        // The first one was under way already.
        return [.. times.Skip(1)];

        void Begin() => start = Stopwatch.GetTimestamp();
        void End() => times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    private static void Print(string what, double value, string unit) =>
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{what}: {value:0.00} {unit}"));
}
