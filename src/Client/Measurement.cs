using System.Diagnostics;
using System.Globalization;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Client;

/// <summary>Measures what the app costs the machine. A table should need little at rest and move smoothly, also without a graphics card.</summary>
internal static class Measurement
{
    private const int RestSeconds = 15;

    public static async Task Run()
    {
        // The way to the lobby isn't measured, and neither are compiling and the first frames.
        await Autopilot.EnterLobby();
        await Clock.Delay(3);
        await Rest("Choosing a game");
        await MeasureStore();
        await Autopilot.StartGame();
        PrintFrames("Dealing", await TimeFrames(150));
        await Autopilot.Find<BidButton>();
        await Clock.Delay(3);
        await Rest("A table that waits for a bid");
        GameLoop.Current.Quit();
    }

    private static async Task MeasureStore()
    {
        var root = GameLoop.Current.Scene.Root;
        root.FindNamed("view.landing.label.store")!.Get<Button>()!.Click();
        await Autopilot.Find<StoreCard>();
        await Clock.Delay(3);
        await Rest("The store");
        var (store, place) = (root.Find<StoreView>()!, 0f);
        Tween.To(store, _ => place, (_, to) => store.UpdateProgress(place = to), 20, seconds: 10);
        PrintFrames("Turning the ring of offers", await TimeFrames(150));
        root.FindNamed(Icons.Close.Name)!.Get<Button>()!.Click();
    }

    private static void PrintFrames(string what, double[] frames)
    {
        Array.Sort(frames);
        Print(what, frames[frames.Length / 2], "ms a frame");
        Print("The slowest of them", frames[^2], "ms");
    }

    private static async Task Rest(string where)
    {
        var before = Process.GetCurrentProcess().TotalProcessorTime;
        await Clock.Delay(RestSeconds);
        var used = Process.GetCurrentProcess().TotalProcessorTime - before;
        Print(where, used.TotalSeconds / RestSeconds * 100, "% of one processor");
        Print("The memory there", Environment.WorkingSet / (1024.0 * 1024), "MB");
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
        // The first frame had already begun.
        return [.. times.Skip(1)];

        void Begin() => start = Stopwatch.GetTimestamp();
        void End() => times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    private static void Print(string what, double value, string unit) =>
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{what}: {value:0.00} {unit}"));
}
