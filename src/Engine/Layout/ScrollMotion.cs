namespace Tavorin.Nimbrel.Engine.Layout;

/// <summary>How far a list is scrolled in one direction, counted from its start, and what still moves it.</summary>
internal sealed class ScrollMotion
{
    /// <summary>This part of the speed is left after a second of gliding.</summary>
    private const float Glide = 0.135f;

    /// <summary>How hard the list is drawn to its goal; at this strength it is there after a quarter of a second.</summary>
    private const float Pull = 18;

    /// <summary>Below this many units a second the list stops, since such slow movement can't be seen.</summary>
    private const float Rest = 5;

    private float heldAt;
    private float? goal;

    public float At { get; private set; }

    public float Velocity
    {
        get;
        set => (field, goal) = (value, null);
    }

    /// <summary>How far the content reaches beyond the view.</summary>
    public float Range { get; private set; }

    /// <summary>How far it is scrolled, from 0 to 1.</summary>
    public float Part => Range > 0 ? At / Range : 0;

    public bool Elastic { get; set; } = true;

    public bool IsHeld { get; private set; }

    public bool Moves => IsHeld || goal is not null || Velocity != 0 || At != Inside(At);

    public void SetRange(float range)
    {
        var rests = !Moves;
        Range = MathF.Max(0, range);
        if (rests || !Elastic)
            At = Inside(At);
    }

    public void JumpTo(float at) => (At, Velocity) = (Inside(at), 0);

    public void GlideTo(float at) => goal = Inside(at);

    /// <summary>Scrolls on from the goal of the wheel's last turn.</summary>
    public void Turn(float by) => GlideTo((goal ?? At) + by);

    public void Hold() => (IsHeld, heldAt, Velocity) = (true, At, 0);

    /// <summary>Follows the hand; beyond the ends an elastic list follows less and less.</summary>
    public void Drag(float to, float view)
    {
        var beyond = to - Inside(to);
        At = Inside(to);
        if (Elastic && beyond != 0)
            At += MathF.Sign(beyond) * view * (1 - (1 / ((MathF.Abs(beyond) * 0.55f / MathF.Max(1, view)) + 1)));
    }

    public void LetGo() => IsHeld = false;

    public void Advance(float seconds)
    {
        if (seconds <= 0 || !Moves)
            return;
        if (IsHeld)
        {
            Velocity = float.Lerp((At - heldAt) / seconds, Velocity, MathF.Exp(-30 * seconds));
            heldAt = At;
            return;
        }
        if (goal is null && At != Inside(At))
            goal = Inside(At);
        if (goal is { } target)
            PullTo(target, seconds);
        else
            GlideOn(seconds);
        if (!Elastic && At != Inside(At))
            JumpTo(At);
    }

    private void GlideOn(float seconds)
    {
        At += Velocity * seconds;
        Velocity = MathF.Abs(Velocity) < Rest ? 0 : Velocity * MathF.Pow(Glide, seconds);
    }

    /// <summary>A critically damped spring, solved exactly: long frames do no harm.</summary>
    private void PullTo(float target, float seconds)
    {
        var (away, speed) = (At - target, Velocity);
        var change = (speed + (Pull * away)) * seconds;
        var damping = MathF.Exp(-Pull * seconds);
        At = target + ((away + change) * damping);
        Velocity = (speed - (Pull * change)) * damping;
        goal = target;
        if (MathF.Abs(At - target) < 0.3f && MathF.Abs(Velocity) < Rest * 2)
            JumpTo(target);
    }

    private float Inside(float at) => Math.Clamp(at, 0, Range);
}
