/*
 * Prints the processor time and memory that the app takes at rest, and how long its frames take
 * while things move. Run drives the real app by clicks and Autopilot: through the lobby's pages
 * and the store, then to a table, which at last gets four cameras. Each stage starts from the
 * screen that the one before has left, so their order matters. Rest measures quiet stretches,
 * while TimeFrames collects the durations that PrintFrames and the page visits report.
 */
using System.Diagnostics;
using System.Globalization;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Store;
using Tavorin.Zorvik.Net.LiveChat;
using Tavorin.Zorvik.Net.Transport.Links;
using Tavorin.Zorvik.Table.Seats;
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
        // Lets what entering the lobby has set off die down, so that it doesn't count as rest.
        await Clock.Delay(3);
        await Rest("Choosing a game");
        await MeasureVisits();
        await MeasureStore();
        await Autopilot.StartGame();
        PrintFrames("Dealing", await TimeFrames(150));
        // The bid button marks the point where the table waits for the player. Measuring before it
        // would count the dealing as rest.
        await Autopilot.Find<BidButton>();
        await Clock.Delay(3);
        await Rest("A table that waits for a bid");
        await SeeFourPlayers();
        await Rest("The same table with four cameras");
        PrintFrames("Its pictures", await TimeFrames(600));
        GameLoop.Current.Quit();
    }

    /// <summary>
    /// Goes from page to page and back to the games.
    /// The first visit draws much that later ones only copy, so the second one counts.
    /// </summary>
    private static async Task MeasureVisits()
    {
        foreach (var isSecond in new[] { false, true })
        {
            foreach (var page in new[] { "social", "store", "inventory" })
            {
                await See(page, $"view.landing.label.{page}");
                await See($"the games, after {page}", Icons.Close.Name);
            }

            async Task See(string page, string button)
            {
                GameLoop.Current.Scene.Root.FindNamed(button)!.Get<Button>()!.Click();
                // Timing starts right after the click, without a wait, so that the change of page
                // itself falls within the 120 frames.
                var frames = await TimeFrames(120);
                if (isSecond)
                    Print($"The slowest frame on the way to {page}", frames.Max(), "ms");
            }
        }
    }

    private static async Task MeasureStore()
    {
        var root = GameLoop.Current.Scene.Root;
        root.FindNamed("view.landing.label.store")!.Get<Button>()!.Click();
        await Autopilot.Find<StoreCard>();
        await Clock.Delay(3);
        await Rest("The store");
        var (store, place) = (root.Find<StoreView>()!, 0f);
        // The tween runs on while the frames are timed. The variable holds the progress because
        // the tween has to read back what it last set. At 60 frames a second, 150 frames take 2.5
        // of its 10 seconds, so the ring is still turning at the end.
        Tween.To(store, _ => place, (_, to) => store.UpdateProgress(place = to), 20, seconds: 10);
        PrintFrames("Turning the ring of offers", await TimeFrames(150));
        root.FindNamed(Icons.Close.Name)!.Get<Button>()!.Click();
    }

    /// <summary>Has four users at the table who see each other. This app does the work of all four.</summary>
    private static async Task SeeFourPlayers()
    {
        const ushort Port = 17778;
        const int Rate = 600;
        const string Place = "measured";
        FeatureFlags.SetEnabledFlags([]);
        // The relay has to be there before the chats below connect to its port on this machine.
        new SceneObject("relay", GameLoop.Current.Scene.Root).Add(new VoiceRelay(Port, Place, new UdpNetwork()));
        SeatVoice? shown = null;
        foreach (var seat in GameLoop.Current.Scene.Root.FindAll<PlayerUI>().ToList())
        {
            var chat = LiveChatManager.Create();
            chat.Load($"udp://127.0.0.1:{Port}");
            chat.JoinChannel(new RoomChannelDTO
            {
                ChannelName = Place,
                ChannelToken = VoiceToken.Create(Place, Place, seat.PlayerID, Clock.UtcNow, Rate),
                Uuid = (int)seat.PlayerID,
                StreamingStartState = LiveStreamStartStateEnumDTO.Videoandvoicestartmuted,
                StreamingQuality = new(liveBitrate: Rate) { Dimensions = new LiveStreamQualityDimensionsDTO() },
            });
            // The channel is joined with picture and sound muted, so without this no pictures
            // would flow and the measurement would miss their cost.
            chat.MuteVideo(false);
            // Has to be read before the next line fills the variable. The first seat is the local
            // one and its chat feeds the only SeatVoice; later seats are added to that same one,
            // so the table is seen through the first user's eyes.
            var isLocal = shown is null;
            (shown ??= new SeatVoice(chat)).SetUserID(seat, seat.PlayerID, isLocal);
        }
        await Clock.Delay(3);
    }

    private static void PrintFrames(string what, double[] frames)
    {
        // Sorts the caller's array in place. Of 150 frames, the middle one is at index 75, and the
        // slowest reported is at 148: the second slowest, so that a single outlier doesn't decide.
        // There must be at least two frames.
        Array.Sort(frames);
        Print(what, frames[frames.Length / 2], "ms a frame");
        Print("The slowest of them", frames[^2], "ms");
    }

    private static async Task Rest(string where)
    {
        // The process is fetched anew for each reading, since a Process object keeps the values it
        // has read. The time covers all threads: 3 seconds used in 15 give 20 percent, and several
        // busy processors can give more than 100.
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
        // If a frame ends before Begin has ever run, its time is counted from 0 and means nothing.
        // That can only be the first entry, which is dropped below.
        var start = 0L;
        loop.Receiving += Begin;
        loop.FrameEnded += End;
        // Waits for one more than asked because the first is dropped: 151 entries leave 150.
        await Clock.NextFrameWhen(() => times.Count > count);
        // Without this, the handlers of each measurement would go on adding times to a list that
        // nobody reads.
        loop.Receiving -= Begin;
        loop.FrameEnded -= End;
        // The first frame had already begun.
        return [.. times.Skip(1)];

        // The time runs from Receiving to FrameEnded, so whatever the loop waits between two
        // frames isn't counted.
        void Begin() => start = Stopwatch.GetTimestamp();
        void End() => times.Add(Stopwatch.GetElapsedTime(start).TotalMilliseconds);
    }

    /// <summary>
    /// The invariant culture keeps the decimal point the same on every machine, as in 16.70 for
    /// 16.7.
    /// </summary>
    private static void Print(string what, double value, string unit) =>
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{what}: {value:0.00} {unit}"));
}
