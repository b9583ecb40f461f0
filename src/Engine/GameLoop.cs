using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Layout;
using Tavorin.Nimbrel.Engine.Sound;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine;

/// <summary>
/// The frame loop. All of the app's own code runs on its thread, one frame after the other, each in this order:
/// received messages; input; timers, condition waits and continuations; component updates; tweens; layout;
/// drawing; messages sent; a last step after all updates.
/// It runs with a window, without one (the game server), or stepped by hand (tests and trials).
/// </summary>
public sealed class GameLoop : IDisposable
{
    /// <summary>
    /// The most seconds by which a frame moves frame time on, so that a stalled machine doesn't skip whole
    /// animations. Scheduled calls count the real time, since the other players' time limits go on meanwhile.
    /// </summary>
    private const double LongestFrame = 0.25;

    /// <summary>After so many bytes, the garbage of a loop without a window is collected.</summary>
    private const long MostGarbage = 12 << 20;

    /// <summary>How long it may take until the loop is told the date of another clock.</summary>
    private static readonly TimeSpan LongestWay = TimeSpan.FromSeconds(5);

    [ThreadStatic]
    private static GameLoop? current;

    private readonly SynchronizationContext? outerContext = SynchronizationContext.Current;
    private readonly GameLoop? outerLoop = current;
    private readonly TimeProvider time;

    /// <summary>The date at the wall time 0, by the clock that the loop was told to follow; null if it goes by the device's.</summary>
    private DateTimeOffset? start;
    private long frameStart;
    private bool disposed;

    /// <summary>How many bytes this thread had used when its garbage was last collected.</summary>
    private long collected;

    /// <summary>Set while the app asks the user whether to close the window.</summary>
    private bool isClosing;

    public GameLoop(TimeProvider? time = null)
    {
        this.time = time ?? TimeProvider.System;
        frameStart = this.time.GetTimestamp();
        Delays = new Waits(() => WallTime.TotalSeconds);
        FrameDelays = new Waits(() => FrameTime);
        current = this;
        SynchronizationContext.SetSynchronizationContext(Thread);
        Scene = new Scene();
        Pointer = new PointerInput(Scene);
        Keys = new Keyboard(Scene);
        Pointer.Pressing += target =>
        {
            // An element that is switched off for a moment keeps the focus, such as a field in a dialog that still comes in.
            if (FocusOrder.FindTaker(target) is { } next)
                Keys.SetFocus(next);
            else if (Keys.Focus?.Object.IsReachable != false)
                Keys.SetFocus(null);
        };
    }

    /// <summary>The loop of this thread.</summary>
    public static GameLoop Current =>
        current ?? throw new InvalidOperationException("No game loop runs on this thread. Make one first, and stay on its thread.");

    public Scene Scene { get; }

    public TweenPlayer Tweens { get; } = new();

    public Mixer Sound { get; } = new();

    public PointerInput Pointer { get; }

    public Keyboard Keys { get; }

    /// <summary>The clipboard, links and files; a window brings those of the real machine.</summary>
    public IMachine Machine { get; set; } = new ManualMachine();

    /// <summary>The device whose screen the window imitates.</summary>
    public DeviceProfile Device
    {
        get;
        set
        {
            field = value;
            Raise(DeviceChanged);
        }
    } = new();

    public event Action? DeviceChanged;

    /// <summary>Set when something visible changed; the window draws the next frame only then.</summary>
    public bool NeedsDrawing { get; set; } = true;

    /// <summary>
    /// Whether the last frame moved elements. Then another one may lie under a pointer that stands still, and shadows fall elsewhere.
    /// </summary>
    public bool SceneMoved { get; private set; } = true;

    public bool Quitting { get; private set; }

    /// <summary>Whether the window is minimised.</summary>
    public bool IsPaused { get; private set; }

    /// <summary>The steps that the machine and the network add to a frame.</summary>
    public event Action? Receiving, ReadingInput, Drawing, Sending, FrameEnded;

    /// <summary>Raised when the person closes the window; each of the returned tasks answers whether it may be closed.</summary>
    public event Func<Task<bool>>? Closing;

    /// <summary>Raised once when the app quits, which waits for the returned tasks to say goodbye to the servers.</summary>
    public event Func<Task>? SayingGoodbye;

    /// <summary>The most seconds that quitting waits for goodbyes.</summary>
    public double GoodbyeSeconds { get; init; } = 2;

    /// <summary>The milliseconds between two frames without a window. 16 makes about 60 frames a second.</summary>
    public int Rest { get; set; } = 16;

    internal Timers Timers { get; } = new();

    /// <summary>Waits on the wall clock.</summary>
    internal Waits Delays { get; }

    /// <summary>Waits in frame time.</summary>
    internal Waits FrameDelays { get; }

    internal long Frame { get; private set; }

    internal double FrameTime { get; private set; }

    internal double DeltaTime { get; private set; }

    internal double TimeScale { get; set; } = 1;

    internal bool IsMovedByHand => time is ManualTime;

    internal DateTimeOffset UtcNow => start + WallTime ?? time.GetUtcNow();

    internal TimeSpan WallTime => time.GetElapsedTime(0);

    internal MainThread Thread { get; } = new();

    /// <inheritdoc cref="Clock.Follow"/>
    internal void Follow(DateTimeOffset now)
    {
        // The time was on its way for a moment. So the latest start is the closest, unless the other clock was set back.
        var told = now - WallTime;
        if (start is not { } known || told > known || known - told > LongestWay)
            start = told;
    }

    /// <summary>Runs one frame.</summary>
    public void RunFrame()
    {
        var now = time.GetTimestamp();
        var passed = time.GetElapsedTime(frameStart, now).TotalSeconds;
        frameStart = now;
        DeltaTime = (IsMovedByHand ? passed : Math.Min(passed, LongestFrame)) * TimeScale;
        FrameTime += DeltaTime;
        Frame++;

        Raise(Receiving);
        Raise(ReadingInput);
        if (SceneMoved)
            Guard(Pointer.Hover);
        if (Keys.WasReleased(Key.Escape))
            BackHandler.KeyReleased();
        Timers.Run(DeltaTime, passed * TimeScale);
        Delays.EndDue();
        FrameDelays.EndDue();
        Thread.EndFrameWaits();
        Thread.RunPosted();
        Scene.Update();
        Guard(() => Tweens.Advance(FrameTime));
        Scene.LateUpdate();
        Guard(Scene.Layout);
        SceneMoved = NeedsDrawing;
        Raise(Drawing);
        Raise(Sending);
        Scene.EndFrame();
        Keys.EndFrame();
        Raise(FrameEnded);
    }

    /// <summary>Lets time pass on a clock moved by hand, in frames of the given length, and runs them.</summary>
    public void Step(double seconds = 1 / 60.0, double frame = 1 / 60.0)
    {
        if (time is not ManualTime manual)
            throw new InvalidOperationException("Only a loop on a ManualTime can be stepped by hand.");
        // A rest of less than a hundredth of a frame is a rounding error, not a frame.
        for (var left = seconds; left > frame / 100; left -= frame)
        {
            manual.Advance(Math.Min(frame, left));
            RunFrame();
        }
    }

    /// <summary>Steps a loop moved by hand until a task has ended, and hands on its failure.</summary>
    public void RunUntilEnd(Task task, double atMostSeconds = 3600, double frame = 1 / 60.0)
    {
        var end = FrameTime + atMostSeconds;
        while (!task.IsCompleted)
        {
            if (FrameTime > end)
                throw new TimeoutException($"The task has not ended within {atMostSeconds} s of the loop's time.");
            Step(frame, frame);
        }
        task.GetAwaiter().GetResult();
    }

    public T RunUntilEnd<T>(Task<T> task, double atMostSeconds = 3600, double frame = 1 / 60.0)
    {
        RunUntilEnd((Task)task, atMostSeconds, frame);
        return task.Result;
    }

    /// <summary>Runs without a window until <see cref="Quit"/>; the game server's loop.</summary>
    public void Run()
    {
        while (!Quitting)
        {
            RunFrame();
            TakeRest();
        }
        RunGoodbyes(TakeRest);
    }

    /// <summary>Calls a step some seconds of frame time ahead. It belongs to no component, so it runs whatever screen is open then.</summary>
    public ScheduledCall After(double seconds, Action step) => Timers.Schedule(null, step, seconds, null);

    public void Quit() => Quitting = true;

    /// <summary>Called when the user closes the window. The app may ask whether to quit; closing the window again meanwhile quits at once.</summary>
    public void Close()
    {
        if (Closing is null || isClosing)
            Quit();
        else
            CloseIfAgreed().Forget();
    }

    /// <summary>Tells all components that the window was minimised, or shown again. The frames go on.</summary>
    public void TellPaused(bool paused)
    {
        IsPaused = paused;
        Scene.Broadcast(component => component.AppPaused(paused));
    }

    /// <summary>Runs frames until every goodbye has ended, or has taken too long.</summary>
    public void RunGoodbyes(Action betweenFrames)
    {
        Scene.Broadcast(component => component.AppQuitting());
        var goodbyes = Task.WhenAll((SayingGoodbye?.GetInvocationList() ?? [])
            .Select(goodbye => Started((Func<Task>)goodbye)));
        goodbyes.Forget();
        for (var start = time.GetTimestamp(); !goodbyes.IsCompleted && time.GetElapsedTime(start).TotalSeconds < GoodbyeSeconds;)
        {
            RunFrame();
            betweenFrames();
        }

        static async Task Started(Func<Task> goodbye) => await goodbye();
    }

    /// <summary>Waits for the next frame. The garbage is collected meanwhile, or the collector would hold up a frame for it.</summary>
    private void TakeRest()
    {
        var start = time.GetTimestamp();
        if (GC.GetAllocatedBytesForCurrentThread() - collected > MostGarbage)
        {
            GC.Collect(0);
            collected = GC.GetAllocatedBytesForCurrentThread();
        }
        System.Threading.Thread.Sleep(Math.Max(0, Rest - (int)time.GetElapsedTime(start).TotalMilliseconds));
    }

    private async Task CloseIfAgreed()
    {
        isClosing = true;
        try
        {
            foreach (var ask in Delegate.EnumerateInvocationList(Closing))
            {
                if (!await ask())
                    return;
            }
            Quit();
        }
        finally
        {
            isClosing = false;
        }
    }

    /// <summary>Runs one step of a frame; its failure goes to the log and ends nothing else.</summary>
    internal static void Guard(Action step)
    {
        try
        {
            step();
        }
        catch (Exception error)
        {
            Log.Exception(error);
        }
    }

    public void Dispose()
    {
        if (disposed)
            return;
        disposed = true;
        Scene.Clear();
        current = outerLoop;
        SynchronizationContext.SetSynchronizationContext(outerContext);
    }

    private static void Raise(Action? steps)
    {
        foreach (var step in Delegate.EnumerateInvocationList(steps))
            Guard(step);
    }
}
