using System.Diagnostics;
using System.Globalization;
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Lobby.Tour;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Widgets;

namespace Tavorin.Zorvik.Client;

/// <summary>Tells what the app costs the machine: a table should rest quietly and move smoothly, without a graphics card too.</summary>
internal static class Measurement
{
    private const int RestSeconds = 15;

    public static async Task Run()
    {
        // Compiling and the first frames are no part of anything, and neither is the way in: there, Enter goes on from page to page, and Escape
        // past the tour.
        var root = GameLoop.Current.Scene.Root;
        while (root.Find<GameCard>() is null)
        {
            await Clock.Delay(1);
            if (root.Find<StartTutorialDialogView>() is null)
                GameLoop.Current.Keys.Press(Key.Enter);
            else
                BackHandler.KeyReleased();
        }
        await Clock.Delay(3);
        await Rest("Choosing a game");
        await MeasureStore();
        await Press<GameCard>();
        await Press<GameSettingsView>();
        await Clock.NextFrameWhen(() => GameLoop.Current.Scene.Root.Find<CardVisual>() is not null);
        PrintFrames("Dealing", await TimeFrames(150));
        await Clock.NextFrameWhen(() => GameLoop.Current.Scene.Root.Find<BidButton>() is not null);
        await Clock.Delay(3);
        await Rest("A table that waits for a bid");
        GameLoop.Current.Quit();
    }

    private static async Task MeasureStore()
    {
        var root = GameLoop.Current.Scene.Root;
        root.FindNamed("view.landing.label.store")!.Get<Button>()!.Click();
        await Clock.NextFrameWhen(() => root.Find<StoreCard>() is not null);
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

    /// <summary>Waits for something with a button to play, and presses that.</summary>
    private static async Task Press<T>()
        where T : Component
    {
        await Clock.NextFrameWhen(() => GameLoop.Current.Scene.Root.Find<T>() is not null);
        // Nobody listens before the page stands.
        await Clock.Delay(1);
        GameLoop.Current.Scene.Root.Find<T>()!.Object.FindNamed("view.games.play")!.Get<Button>()!.Click();
    }

    private static async Task Rest(string where)
    {
        var before = Process.GetCurrentProcess().TotalProcessorTime;
        await Clock.Delay(RestSeconds);
        var used = Process.GetCurrentProcess().TotalProcessorTime - before;
        Print(where, used.TotalSeconds / RestSeconds * 100, "% of one processor");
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
