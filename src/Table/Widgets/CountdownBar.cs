using System.Numerics;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>A line that shrinks while the time for a move runs out. Without a countdown it is hidden.</summary>
public sealed class CountdownBar : Component, IUpdated
{
    /// <summary>The least change of the line's length, so that a table at rest has little to draw.</summary>
    private const float SmallestStep = 1;

    private readonly Box bar = new SceneObject("left").Filling().Add(new Box { Radius = 2 });
    private readonly UiItem line = new() { UiAnimation = UiAnimation.Fade(0.2f) };
    private ScheduledCall? counting;
    private float length;

    /// <summary>The part of the time that is left, from 1 to 0.</summary>
    public float Left => counting is { Ended: false } ? (float)(counting.Left / length) : 0;

    /// <summary>Makes the line for a plate, along its lower edge.</summary>
    /// <param name="margin">The free space at both ends.</param>
    /// <param name="height">The distance from the lower edge.</param>
    public static CountdownBar OnPlate(float margin, float height) => new SceneObject("countdown")
    {
        AnchorMin = Align.LowerLeft,
        AnchorMax = Align.LowerRight,
        Offset = new(0, height),
        SizeDelta = new(-2 * margin, 3),
    }.Add(new CountdownBar()).Floating();

    public void StartCountdown(float countdownLength, Color playerColor)
    {
        counting?.Dispose();
        length = countdownLength;
        counting = After(countdownLength, CancelCountdown);
        bar.Color = playerColor;
        bar.Object.Scale = Vector2.One;
        line.SetVisibility(true);
    }

    public void CancelCountdown()
    {
        counting?.Dispose();
        line.SetVisibility(false);
    }

    public void PauseCountdown(bool paused) => counting?.Paused = paused;

    public void Update()
    {
        if (MathF.Abs(bar.Object.Scale.X - Left) * Object.Width >= SmallestStep)
            bar.Object.Scale = new Vector2(Left, 1);
    }

    protected override void Created()
    {
        bar.Object.Pivot = Align.Left;
        var ground = new SceneObject("line").Filling().With(bar);
        ground.Add(new Box { Fill = Color.White.Fade(0.18f), Radius = 2 });
        Object.With(ground);
        ground.Add(line).SetInstantVisibility(false);
    }
}
