/*
 * Drives a real SDL window that stays invisible, and checks how it passes input, drawing, sound
 * and devices on to a GameLoop. Happen and Mouse push an SDL event and run one frame, in which the
 * window hands it to the loop; the assertions then look at the loop. Loop time only moves when a
 * test calls Pass, while sound devices run in real time, so HappensSoon runs frames until a
 * condition holds. The small classes at the end count taps, drawings and requests for sound. Hints
 * and audio state belong to the whole process, so a test that sets them affects what is opened
 * afterwards.
 */
using System.Diagnostics;
using System.Globalization;
using System.Numerics;
using System.Text;
using SDL;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Engine.Text;
using static SDL.SDL3;

namespace Tavorin.Nimbrel.Engine.Desktop.Tests;

/// <summary>Sends events of the machine to an invisible window.</summary>
public sealed unsafe class DesktopWindowTests : IDisposable
{
    /// <summary>
    /// Its time moves only when a test says so, which makes waits of half a minute cheap and exact.
    /// </summary>
    private readonly GameLoop loop = new(new ManualTime());
    private readonly DesktopWindow window;

    private static SDL_Window* Shown
    {
        // Takes the first window SDL lists, so it relies on a single one being open. SDL allocates
        // the list for the caller, who has to free it; the window itself lives on.
        get
        {
            int count;
            var windows = SDL_GetWindows(&count);
            var shown = windows[0];
            SDL_free(windows);
            return shown;
        }
    }

    /// <summary>
    /// xUnit makes a new instance for each test, so each one begins with its own window and loop.
    /// The first frame gives the scene its size before a test sends anything.
    /// </summary>
    public DesktopWindowTests()
    {
        window = new DesktopWindow(loop, "test", (canvas, _) => canvas.Clear(), unseen: true);
        loop.RunFrame();
    }

    /// <summary>
    /// The window goes first because it still works with the loop.
    /// </summary>
    public void Dispose()
    {
        window.Dispose();
        loop.Dispose();
    }

    /// <summary>
    /// SDL counts y from the top: 20 below the upper edge of a window 720 high is 700 from below.
    /// </summary>
    [Fact]
    public void The_mouse_is_counted_from_the_lower_left_corner()
    {
        Assert.Equal(new Vector2(1280, 720), loop.Scene.Root.Size);
        Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, 100, 20);
        Assert.True(loop.Pointer.IsDown);
        Assert.Equal(new Vector2(100, 700), loop.Pointer.Position);
    }

    /// <summary>
    /// SDL_TOUCH_MOUSEID marks mouse events that SDL makes from a touch. A mouse would still be
    /// over the target after the button goes up, but a finger is gone. The tap has to count all the
    /// same.
    /// </summary>
    [Fact]
    public void A_lifted_finger_hovers_over_nothing()
    {
        var everywhere = new SceneObject("target", loop.Scene.Root).Fill().Add<Target>();
        Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, 100, 20, SDL_TOUCH_MOUSEID);
        Assert.Same(everywhere, loop.Pointer.Hovered);
        Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, 100, 20, SDL_TOUCH_MOUSEID);
        Assert.Null(loop.Pointer.Hovered);
        Assert.Equal(1, everywhere.Taps);
    }

    [Theory]
    [InlineData(SDL_Keycode.SDLK_Z, Key.Z, 3)]
    [InlineData(SDL_Keycode.SDLK_9, Key.D9, 3)]
    [InlineData(SDL_Keycode.SDLK_F12, Key.F12, 3)]
    [InlineData(SDL_Keycode.SDLK_LEFT, Key.Left, 3)]
    [InlineData(SDL_Keycode.SDLK_KP_ENTER, Key.Enter, 1)]
    [InlineData(SDL_Keycode.SDLK_ESCAPE, Key.Escape, 1)]
    public void A_held_key_goes_on_but_confirms_and_closes_once(SDL_Keycode code, Key key, int times)
    {
        var pressed = new List<(Key, Modifiers)>();
        loop.Keys.Unused += (key, modifiers) => pressed.Add((key, modifiers));
        // One press and two repeats. Letters, digits, F keys and arrows arrive three times, Enter
        // and Escape once, so that a held key can't confirm one dialog after another.
        for (var i = 0; i < 3; i++)
        {
            Happen(new SDL_Event
            {
                key = new SDL_KeyboardEvent
                {
                    type = SDL_EventType.SDL_EVENT_KEY_DOWN,
                    key = code,
                    mod = SDL_Keymod.SDL_KMOD_LSHIFT,
                    down = true,
                    repeat = i > 0,
                },
            });
        }
        Assert.Equal(Enumerable.Repeat((key, Modifiers.Shift), times), pressed);
    }

    /// <summary>
    /// The state of SDL follows the focus only when a frame runs, hence a frame after each change.
    /// </summary>
    [Fact]
    public void Text_input_is_on_only_while_a_text_field_has_the_focus()
    {
        var field = new SceneObject("field", loop.Scene.Root) { Size = new(200, 40) }.Add<TextField>();
        Assert.False(SDL_TextInputActive(Shown));
        loop.Keys.SetFocus(field);
        loop.RunFrame();
        Assert.True(SDL_TextInputActive(Shown));
        // SDL hands over text as UTF-8 that ends with a zero byte. The bytes must stay pinned
        // until Happen returns, because the event carries only their address and the frame reads
        // them.
        fixed (byte* text = Encoding.UTF8.GetBytes("Zoë\0"))
            Happen(new SDL_Event { text = new SDL_TextInputEvent { type = SDL_EventType.SDL_EVENT_TEXT_INPUT, text = text } });
        Assert.Equal("Zoë", field.Text);
        // The focused field is destroyed without giving up the focus first, and input must end
        // even so.
        field.Destroy();
        loop.RunFrame();
        Assert.False(SDL_TextInputActive(Shown));
    }

    /// <summary>On X11, a tap of less than 2 ms arrives twice within a few milliseconds.</summary>
    [Theory]
    [InlineData(10, 1)]
    [InlineData(80, 2)]
    public void A_tap_counts_once_however_often_the_system_reports_it(ulong milliseconds, int taps)
    {
        var target = new SceneObject("target", loop.Scene.Root).Fill().Add<Target>();
        // Each tap lasts 1 ms. The second begins 9 ms after the first has ended, which is taken
        // for an echo, or 79 ms after it, which is a tap of its own.
        foreach (var time in new ulong[] { 1000, 1000 + milliseconds })
        {
            Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, 100, 20, time: time);
            Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP, 100, 20, time: time + 1);
        }
        Assert.Equal(taps, target.Taps);
    }

    /// <summary>
    /// Being covered by other windows has the same effect as being minimized, and each has its own
    /// event for the way back.
    /// </summary>
    [Theory]
    [InlineData(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED, SDL_EventType.SDL_EVENT_WINDOW_RESTORED)]
    [InlineData(SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED, SDL_EventType.SDL_EVENT_WINDOW_EXPOSED)]
    public void A_window_that_cannot_be_seen_pauses_and_lets_the_screen_sleep(SDL_EventType gone, SDL_EventType back)
    {
        var target = new SceneObject("target", loop.Scene.Root).Add<Target>();
        Happen(new SDL_Event { window = new SDL_WindowEvent { type = gone } });
        Assert.True(target.Paused);
        Assert.True(SDL_ScreenSaverEnabled());
        Happen(new SDL_Event { window = new SDL_WindowEvent { type = back } });
        Assert.False(target.Paused);
        Assert.False(SDL_ScreenSaverEnabled());
    }

    [Fact]
    public void A_window_that_is_closed_quits()
    {
        Assert.False(loop.Quitting);
        Happen(new SDL_Event { quit = new SDL_QuitEvent { type = SDL_EventType.SDL_EVENT_QUIT } });
        Assert.True(loop.Quitting);
    }

    [Fact]
    public void An_app_that_starts_anew_takes_over_the_open_window_with_all_that_the_user_does_meanwhile()
    {
        // The loop is told to quit beforehand, so that Run comes back; staysOpen then keeps the
        // window on the screen for the next loop.
        loop.Quit();
        window.Run(staysOpen: () => true);
        Assert.False(SDL_GetWindowFlags(Shown).HasFlag(SDL_WindowFlags.SDL_WINDOW_HIDDEN));
        // Both events come between two loops. The old loop must not take them, as the check of its
        // pointer shows.
        Mouse(SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN, 100, 20);
        Happen(new SDL_Event { quit = new SDL_QuitEvent { type = SDL_EventType.SDL_EVENT_QUIT } });
        Assert.False(loop.Pointer.IsDown);

        using var next = new GameLoop(new ManualTime());
        var drawn = new SceneObject("drawn", next.Scene.Root) { Size = new(100) }.Add<Counter>();
        // From here on events and drawing go to the next loop. Its first frame receives the press
        // and the quit that were kept, and draws its own scene.
        window.Show(next);
        next.RunFrame();
        Assert.Equal((true, true, 1), (next.Pointer.IsDown, next.Quitting, drawn.Times));
        // The sound can still start anew, which ends it first.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        // SDL counts how often a subsystem was started. One call ends the sound only if the change
        // of loops hasn't started it a second time.
        Assert.False(SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO).HasFlag(SDL_InitFlags.SDL_INIT_AUDIO));
    }

    [Fact]
    public void An_element_of_the_next_loop_is_hovered_though_the_mouse_rests()
    {
        // Mouse fills in a button event, which also works for a motion because SDL keeps x and y
        // at the same place in both.
        Mouse(SDL_EventType.SDL_EVENT_MOUSE_MOTION, 100, 20);
        using var next = new GameLoop(new ManualTime());
        var target = new SceneObject("target", next.Scene.Root).Fill().Add<Target>();
        window.Show(next);
        // No event comes after the change of loops, so the position must be carried over from the
        // old one. Two frames are allowed until the target counts as hovered.
        next.RunFrame();
        next.RunFrame();
        Assert.Same(target, next.Pointer.Hovered);
    }

    /// <summary>Otherwise the memory would grow by 12 MB each time that a user goes to another server and comes back.</summary>
    [Fact]
    public void The_next_loop_begins_without_the_pictures_of_the_one_before()
    {
        // Counts how often the artwork is really drawn. Both loops show the same object, so a
        // picture kept from the first loop would leave this at 1.
        var drawn = 0;
        var artwork = new Artwork((_, _) => drawn++);
        Show(loop);
        using var next = new GameLoop(new ManualTime());
        window.Show(next);
        Show(next);
        Assert.Equal(2, drawn);

        void Show(GameLoop shown)
        {
            new SceneObject("picture", shown.Scene.Root) { Size = new(100) }.Add(new Sprite { Artwork = artwork });
            shown.RunFrame();
        }
    }

    /// <summary>On Windows, SDL tells only its watchers that the window is to be drawn while the user holds it.</summary>
    [Theory]
    [InlineData(1, 1)]
    [InlineData(0, 0)]
    public void The_frames_go_on_while_the_user_holds_the_window(int isHeld, int frames)
    {
        // Frames are counted by difference because the counter has been running since before the
        // test.
        var before = Clock.Frame;
        var exposed = new SDL_Event
        {
            window = new SDL_WindowEvent { type = SDL_EventType.SDL_EVENT_WINDOW_EXPOSED, data1 = isHeld },
        };
        // SDL calls its watchers from within this push, so a frame can run before it returns.
        // Happen would be no use here, as it runs a frame itself and would spoil the count.
        SDL_PushEvent(&exposed);
        Assert.Equal(frames, Clock.Frame - before);
    }

    /// <summary>
    /// Five frames without a change draw the element once. The rotation makes it stale, and the
    /// next frame draws it a second time.
    /// </summary>
    [Fact]
    public void Only_what_changed_is_drawn_again()
    {
        var drawn = new SceneObject("drawn", loop.Scene.Root).Add<Counter>();
        for (var i = 0; i < 5; i++)
            loop.RunFrame();
        Assert.Equal(1, drawn.Times);
        drawn.Object.Rotation = 10;
        loop.RunFrame();
        Assert.Equal(2, drawn.Times);
    }

    /// <summary>On displays of 1920 x 1080 with a bar of 40 at the bottom, at 100, 150 and 200 %; and on one beside another.</summary>
    [Theory]
    [InlineData(0, 1280, 720, 320, 174, 1280, 720)]
    [InlineData(0, 1920, 1080, 1, 30, 1918, 1009)]
    [InlineData(0, 2560, 1440, 1, 30, 1918, 1009)]
    [InlineData(1920, 960, 540, 2400, 264, 960, 540)]
    public void A_window_stands_in_the_middle_of_the_room_there_is(
        int display, float width, float height, int left, int top, int across, int down) =>
        Assert.Equal(
            SKRectI.Create(left, top, across, down),
            DesktopWindow.Fit(SKRectI.Create(display, 0, 1920, 1040), new(1, 30, 1, 1), width, height));

    /// <summary>A window that grows where it stands: in the open, and in two corners, from where it moves no further than it has to.</summary>
    [Theory]
    [InlineData(900, 500, 260, 140)]
    [InlineData(300, 200, 1, 30)]
    [InlineData(1800, 1000, 639, 319)]
    public void A_window_that_gets_another_size_stays_where_it_is(int x, int y, int left, int top) =>
        Assert.Equal(
            SKRectI.Create(left, top, 1280, 720),
            DesktopWindow.Fit(SKRectI.Create(0, 0, 1920, 1040), new(1, 30, 1, 1), 1280, 720, new(x, y)));

    /// <summary>The last of these settings has lost its end, and one in the other byte order comes from another machine.</summary>
    [Theory]
    [InlineData("Gdk/WindowScalingFactor\0\a\0\0\0\u0002\0\0\0\0\0\a\0Xft/DPI", 2)]
    [InlineData("Gdk/WindowScalingFactor\0\a\0\0\0\u0001\0\0\0", null)]
    [InlineData("Gdk/WindowScalingFactor\0\0\0\0\a\0\0\0\u0002", null)]
    [InlineData("Xft/DPI\0\a\0\0\0\u0002\0\0\0", null)]
    [InlineData("Gdk/WindowScalingFactor\0\a\0\0\0\u0002", null)]
    public void The_desktops_scale_is_found_among_its_settings(string settings, int? scale) =>
        Assert.Equal(scale, DesktopScale.Find(Encoding.ASCII.GetBytes(settings)));

    [Fact]
    public void A_large_window_is_in_memory_once()
    {
        const int Size = 4000;
        // Fills the window, so that the new size has to be drawn in full.
        new SceneObject("page", loop.Scene.Root).Fill().Add(new Box());
        loop.RunFrame();
        // Measured after a frame, so that what the first drawing needs isn't counted.
        var before = Environment.WorkingSet;
        SDL_SetWindowSize(Shown, Size, Size);
        loop.RunFrame();
        loop.RunFrame();
        Assert.Equal(new Vector2(Size), loop.Scene.Root.Size);
        // A pixel takes 4 bytes, so one picture of this size is 64 MB. The growth is given in such
        // pictures, and a second copy would bring it near 2.
        Assert.InRange((double)(Environment.WorkingSet - before) / (4 * Size * Size), 0.9, 1.5);
    }

    [Fact]
    public void Soft_shadows_that_move_use_the_same_memory_again_and_again()
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Only Linux tells how often memory was new to a process.");
        var pill = new SceneObject("pill", loop.Scene.Root) { Size = new(400), Scale = new(2) };
        pill.Add(new Box { Radius = 200, Shadow = Shadow.High });
        // The first frames may take new memory for buffers that are used again later, so they run
        // before the count begins.
        Move(10);
        var before = NewPages();
        Move(30);
        // New memory for the shadow alone would be 600 pages a frame.
        Assert.InRange((NewPages() - before) / 30, 0, 300);

        // The pill moves by one unit each frame, otherwise nothing would be drawn again and the
        // test would prove nothing.
        void Move(int frames)
        {
            for (var i = 0; i < frames; i++)
            {
                pill.Offset += Vector2.One;
                loop.RunFrame();
            }
        }

        // The name of the process stands in brackets and may contain spaces, so the text is cut
        // after it. The eighth value from there is the number of minor page faults, each of which
        // stands for a page that was new to the process.
        static long NewPages() => long.Parse(File.ReadAllText("/proc/self/stat").Split(") ")[1].Split(' ')[7], CultureInfo.InvariantCulture);
    }

    /// <summary>
    /// Local files, a program, a script and another scheme are all refused. Only refusals are
    /// tested, so nothing opens while the tests run.
    /// </summary>
    [Theory]
    [InlineData("file:///etc/passwd")]
    [InlineData("/usr/bin/env")]
    [InlineData("javascript:alert(1)")]
    [InlineData("zorvik://join")]
    public void Links_open_only_web_pages_and_letters(string link) => Assert.False(loop.Machine.OpenLink(link));

    [Fact]
    public void A_microphone_records_until_the_recording_is_disposed()
    {
        Assert.True(loop.Machine.HasMicrophone);
        var opening = loop.Machine.Record();
        // Opening needs the loop, so waiting for the result without running frames could block the
        // test.
        while (!opening.IsCompleted)
            loop.RunFrame();
        using var microphone = opening.Result!;
        // Each read overwrites the buffer from its start; only the number of samples matters here.
        var samples = new float[Clip.SampleRate];
        var count = 0;
        // Reads until a tenth of the sample rate has come in. The limit of ten seconds makes a
        // silent device fail the check below instead of hanging the test.
        for (var start = Stopwatch.StartNew(); count < Clip.SampleRate / 10 && start.Elapsed.TotalSeconds < 10;)
            count += microphone.Read(samples);
        Assert.InRange(count, Clip.SampleRate / 10, Clip.SampleRate);

        var closed = loop.Machine.Record().Result!;
        closed.Dispose();
        // The device closes some time after Dispose has returned, so this has to be waited for.
        Assert.True(HappensSoon(() => closed.IsGone));

        // A recording that is still open when the app ends gives silence, and no other begins.
        ((IDisposable)loop.Machine).Dispose();
        Assert.Equal(0, microphone.Read(samples));
        Assert.Null(loop.Machine.Record().Result);
    }

    /// <summary>
    /// The made-up camera is set after the first questions, which shows that the machine looks for
    /// it each time and not just at the start.
    /// </summary>
    [Fact]
    public void A_machine_without_a_camera_says_so_and_a_made_up_one_takes_its_place()
    {
        Assert.False(loop.Machine.HasCamera);
        Assert.Null(loop.Machine.OpenCamera().Result);
        window.MadeUpCamera = () => new BallCamera(SKColors.Red);
        Assert.True(loop.Machine.HasCamera);
        using var seen = loop.Machine.OpenCamera().Result!.Read(64, 48)!;
        Assert.Equal((64, 48), (seen.Width, seen.Height));
    }

    [Fact]
    public void The_loudspeaker_plays_what_the_mixer_has_and_sleeps_after_half_a_minute_of_silence()
    {
        loop.Sound.Play(Tones.Press);
        // A voice only ends when its samples have been taken, so this shows that the loudspeaker
        // runs.
        Assert.True(HappensSoon(() => loop.Sound.VoiceCount == 0));

        var friend = new Friend();
        loop.Sound.Add(friend);
        // 29 seconds are short of the half minute, and two more go past it. The friend has no
        // sound yet, but a loudspeaker that is awake still asks it for samples.
        Pass(29);
        Assert.True(HappensSoon(friend.IsPlayed));
        Pass(2);
        Assert.True(HappensSoon(() => !friend.IsPlayed()));
        // Sound from a stream that was there all along must wake the loudspeaker, without a new
        // call of Add.
        friend.HasSound = true;
        Assert.True(HappensSoon(friend.IsPlayed));
    }

    [Fact]
    public void A_sound_server_that_starts_after_the_app_is_found()
    {
        // The hint for the driver is read when the sound starts, so it has to end first. No driver
        // is called "none", and so each start fails until the hint changes.
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "none"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        // Sounds that can't be heard now aren't played later.
        loop.Sound.Play(Tones.Press);
        // The voice runs out although no device takes its samples.
        Assert.True(HappensSoon(() => loop.Sound.VoiceCount == 0));

        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "dummy"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        var friend = new Friend { HasSound = true };
        loop.Sound.Add(friend);
        // The driver could be found now, but the app looks for it only as loop time passes. One
        // second is enough.
        Assert.False(friend.IsPlayed());
        Pass(1);
        Assert.True(HappensSoon(friend.IsPlayed));
        Assert.True(loop.Machine.HasMicrophone);
    }

    [Fact]
    public void When_the_sound_server_restarts_the_loudspeaker_opens_anew_and_the_microphone_closes()
    {
        // As after the end of a sound server, this loudspeaker asks for hardly any samples.
        SDL_SetHint(SDL_HINT_AUDIO_DUMMY_TIMESCALE, "100"u8);
        // Has sound from the beginning, so the loudspeaker has a reason to be open.
        var friend = new Friend { HasSound = true };
        loop.Sound.Add(friend);
        Assert.True(HappensSoon(friend.IsPlayed));
        using var microphone = loop.Machine.Record().Result!;
        // Devices read this hint when they open: the one in use stays slow, and the next one runs
        // at normal speed.
        SDL_ResetHint(SDL_HINT_AUDIO_DUMMY_TIMESCALE);
        Assert.False(microphone.IsGone);
        // Each try lets one second pass for the loop, since the loudspeaker is only looked at from
        // time to time and must be found stalled before it is replaced.
        Assert.True(HappensSoon(() =>
        {
            Pass(1);
            return microphone.IsGone;
        }));
        // The new loudspeaker asks the same friend for samples, so streams outlive the device.
        Assert.True(HappensSoon(friend.IsPlayed));
    }

    /// <summary>The loudspeaker was only open for the sake of the microphone.</summary>
    [Fact]
    public void When_the_sound_server_restarts_in_the_middle_of_a_talk_the_new_one_is_found()
    {
        SDL_SetHint(SDL_HINT_AUDIO_DUMMY_TIMESCALE, "100"u8);
        // A friend without sound doesn't wake the loudspeaker, so only the open recording does.
        var friend = new Friend();
        loop.Sound.Add(friend);
        using (loop.Machine.Record().Result)
        {
            Pass(1);
            Assert.True(HappensSoon(friend.IsPlayed));
            SDL_ResetHint(SDL_HINT_AUDIO_DUMMY_TIMESCALE);
            // Two looks, with real time between them in which a healthy device would have asked
            // for samples.
            for (var looks = 0; looks < 2; looks++)
            {
                Pass(1);
                Thread.Sleep(200);
            }
        }
        Thread.Sleep(200);
        // Makes the outcome visible: the app can only lose its microphone if it starts the sound
        // anew and meets this hint on the way. If it went on with the old server, the microphone
        // would still be there.
        SDL_SetHintWithPriority(SDL_HINT_AUDIO_DRIVER, "none"u8, SDL_HintPriority.SDL_HINT_OVERRIDE);
        Assert.True(HappensSoon(() =>
        {
            Pass(1);
            return !loop.Machine.HasMicrophone;
        }));
    }

    /// <param name="time">In milliseconds. Now, if it is 0.</param>
    private void Mouse(SDL_EventType type, float x, float y, SDL_MouseID mouse = default, ulong time = 0) => Happen(new SDL_Event
    {
        button = new SDL_MouseButtonEvent
        {
            type = type,
            timestamp = time * SDL_NS_PER_MS,
            which = mouse,
            button = SDL_BUTTON_LEFT,
            x = x,
            y = y,
        },
    });

    /// <summary>
    /// SDL copies the event into its queue, so the address of the parameter need only be valid
    /// during the push. The frame then takes it out.
    /// </summary>
    private void Happen(SDL_Event happened)
    {
        SDL_PushEvent(&happened);
        loop.RunFrame();
    }

    /// <summary>
    /// Moves the time of the loop, not the real one. Devices don't notice it, which is why tests
    /// combine it with HappensSoon.
    /// </summary>
    private void Pass(double seconds) => loop.Step(seconds, seconds);

    /// <summary>Sound devices take real time.</summary>
    private bool HappensSoon(Func<bool> condition)
    {
        // Real time limits the wait to about ten seconds, after which the caller's assertion
        // fails. A condition may itself sleep or let loop time pass, and is tried at least once.
        for (var start = Stopwatch.StartNew(); start.Elapsed.TotalSeconds < 10;)
        {
            // Comes before each try, since changes to devices reach the loop in its frames.
            loop.RunFrame();
            if (condition())
                return true;
        }
        return false;
    }

    /// <summary>
    /// Stands for a stream from outside the mixer, such as the voice of another player. It adds no
    /// samples and only counts how often it is asked for them.
    /// </summary>
    private sealed class Friend : ISoundStream
    {
        /// <summary>
        /// Volatile because the sound is mixed on another thread than the one on which the test
        /// reads it.
        /// </summary>
        private volatile int times;

        public bool HasSound { get; set; }

        public void AddTo(Span<float> stereo) => times++;

        /// <summary>Whether a loudspeaker takes samples in the next tenth of a second.</summary>
        public bool IsPlayed()
        {
            // Compares two moments, so requests from before the call don't count.
            var before = times;
            Thread.Sleep(100);
            return times > before;
        }
    }

    /// <summary>
    /// Records what reaches an element: the number of taps, and the last state it was told of a
    /// pause.
    /// </summary>
    private sealed class Target : PointerTarget
    {
        public int Taps { get; private set; }

        public bool Paused { get; private set; }

        protected override void Tapped(PointerEvent pointer) => Taps++;

        protected override void AppPaused(bool paused) => Paused = paused;
    }

    /// <summary>
    /// Draws nothing and counts how often it is asked to, which shows whether a frame has drawn it
    /// again.
    /// </summary>
    private sealed class Counter : Graphic
    {
        public int Times { get; private set; }

        protected override void Draw(Painter painter, SKRect box) => Times++;
    }
}
