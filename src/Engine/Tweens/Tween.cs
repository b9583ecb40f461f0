namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>
/// A change over time, which runs from the moment it is made. This one changes nothing and only lasts;
/// <see cref="Tween{TTarget, T}"/> changes a value, a <see cref="Sequence"/> runs others.
/// If its target is destroyed, it ends without calling anything.
/// </summary>
public class Tween
{
    /// <summary>The number of passes of a tween that never ends.</summary>
    public const int Endless = int.MaxValue;

    /// <summary>Added times have rounding errors smaller than this.</summary>
    private const double Slack = 1e-6;

    private readonly double madeAt = GameLoop.Current.FrameTime;
    private Action? starting;
    private Action? completing;
    private TaskCompletionSource? end;
    private double delay;
    private double rest;
    private double nextLook;
    private int passes = 1;
    private bool started;
    private bool turned;
    private bool completed;
    private bool stopped;

    public Tween(double seconds)
    {
        Length = seconds;
        GameLoop.Current.Tweens.Add(this);
    }

    public bool IsRunning => !stopped && !completed;

    /// <summary>How long one pass takes.</summary>
    internal double Length { get; private protected set; }

    /// <summary>Whether the tween is a step of a sequence, which runs it.</summary>
    internal bool IsStep { get; set; }

    internal double Total => delay + (Length * passes);

    /// <summary>Whether the target still exists; null for a tween without one.</summary>
    internal bool? HasTarget => stopped && !completed ? false : FindTarget();

    private protected bool Stopped => stopped;

    private protected Ease Ease { get; set; }

    public static Tween<TTarget, T> To<TTarget, T>(TTarget target, Property<TTarget, T> property, T to, double seconds)
        where TTarget : class => new(target, property, to, seconds);

    public static Tween<TTarget, T> To<TTarget, T>(TTarget target, Func<TTarget, T> get, Action<TTarget, T> set, T to, double seconds)
        where TTarget : class => new(target, new Property<TTarget, T>(get, set), to, seconds);

    public Tween With(Ease ease)
    {
        Ease = ease;
        return this;
    }

    /// <summary>Delays the tween. Until it begins, nothing changes.</summary>
    public Tween After(double seconds)
    {
        delay = seconds;
        return this;
    }

    /// <summary>Sets the number of passes: to the end, back, to the end again.</summary>
    public Tween BackAndForth(int passes = Endless)
    {
        this.passes = Math.Max(1, passes);
        return this;
    }

    /// <summary>Moves only so many times a second. A slow change looks the same, and an endless one costs far less.</summary>
    public Tween AtMost(int framesPerSecond)
    {
        rest = 1.0 / framesPerSecond;
        return this;
    }

    /// <summary>Calls a step when the delay has passed.</summary>
    public Tween WhenStarted(Action? step)
    {
        starting += step;
        return this;
    }

    /// <summary>Calls a step when the change is complete, not when it was stopped.</summary>
    public Tween Then(Action? step)
    {
        completing += step;
        return this;
    }

    /// <summary>Waits until the tween has completed or was stopped. A cancelled wait leaves the tween running.</summary>
    public Task Ended(CancellationToken ct = default) =>
        IsRunning ? (end ??= new TaskCompletionSource()).Task.WaitAsync(ct) : Task.CompletedTask;

    /// <summary>Stops the tween where it is, without calling anything.</summary>
    public virtual void Stop()
    {
        stopped = true;
        end?.TrySetResult();
    }

    /// <summary>Goes to the end at once, and makes all calls that were still to come.</summary>
    public void Complete() => Complete(tellsStart: true);

    /// <summary>Goes to the end at once, without the calls for the start.</summary>
    public void CompleteQuietly() => Complete(tellsStart: false);

    internal void Advance(double now)
    {
        if (now < nextLook - Slack)
            return;
        nextLook = now + rest;
        Seek(now - madeAt, tellsStart: true);
    }

    /// <summary>Shows the state at a time after the tween's making. Sequences that go back and forth also seek backward.</summary>
    internal void Seek(double time, bool tellsStart)
    {
        time -= delay;
        if (stopped)
            return;
        if (HasTarget == false)
        {
            Stop();
            return;
        }
        if (!started && time < -Slack)
            return;
        if (!started)
        {
            started = true;
            if (tellsStart)
                Call(starting);
        }

        var atEnd = time >= (Length * passes) - Slack;
        var pass = atEnd ? passes - 1 : (int)Math.Max(0, time / Length);
        var part = atEnd ? 1 : Math.Max(0, (time / Length) - pass);
        if (pass > 0 && !turned)
        {
            // The far end counts as reached, even if no frame was drawn there.
            turned = true;
            Show(1, tellsStart);
        }
        Show(pass % 2 == 0 ? part : 1 - part, tellsStart);

        if (!atEnd || !IsRunning)
            return;
        completed = true;
        Call(completing);
        end?.TrySetResult();
    }

    /// <summary>Stops this tween, or steps of it, if they change one of these properties of a part of the scene.</summary>
    internal virtual void StopOn(IScenePart part, ReadOnlySpan<Property> only)
    {
    }

    private protected virtual bool? FindTarget() => null;

    /// <summary>Shows the state after a part of the change, from 0 to 1.</summary>
    private protected virtual void Apply(double part, bool tellsStart)
    {
    }

    private static void Call(Action? step)
    {
        if (step is not null)
            GameLoop.Guard(step);
    }

    private void Show(double part, bool tellsStart)
    {
        // A call may have stopped or completed the tween meanwhile.
        if (!stopped)
            Apply(Ease.At(part), tellsStart);
    }

    private void Complete(bool tellsStart)
    {
        if (!IsRunning)
            return;
        Seek(Total, tellsStart);
        stopped = true;
    }
}
