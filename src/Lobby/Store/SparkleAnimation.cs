/*
 * Makes small stars flash at given places until it is stopped. Make creates one hidden star for
 * each place, Begin starts the loop in Run, and End cancels it. The field running links the three:
 * it is set for as long as a run lasts, and Begin starts nothing until it is null again.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Stars that light up here and there while the animation runs.</summary>
internal sealed class SparkleAnimation : Component
{
    private const float Size = 34;
    private const float GrowSeconds = 0.2f;

    private static readonly Artwork Star = new((canvas, box) =>
    {
        // The star spans -1 to 1 on both axes, so scaling by half the width fills the box: 17 for
        // a size of 34.
        using var path = SKPath.ParseSvgPathData("M0 -1Q0 0 1 0Q0 0 0 1Q0 0 -1 0Q0 0 0 -1Z");
        canvas.Translate(box.MidX, box.MidY);
        canvas.Scale(box.Width / 2);
        using var paint = new SKPaint { IsAntialias = true, Color = new SKColor(0xFFFFF3D0) };
        canvas.DrawPath(path, paint);
    });

    private CancellationTokenSource? running;

    /// <param name="places">Where a star may be.</param>
    public static SparkleAnimation Make(params IEnumerable<Vector2> places)
    {
        var sky = new SceneObject("sparkles").Centred();
        foreach (var place in places)
            new SceneObject("star", sky) { Size = new(Size), Position = place, Active = false }.Add(new Sprite { Artwork = Star });
        return sky.Add(new SparkleAnimation());
    }

    /// <summary>Starts the animation. This is ignored while an earlier run hasn't ended.</summary>
    public void Begin()
    {
        if (running is null)
            Run().Forget();
        else
            Log.Warning("SparkleAnimation.Begin ignored, animation is already playing!");
    }

    /// <summary>Stops the animation, and hides the stars.</summary>
    public void End() => running?.Cancel();

    /// <summary>Lights up one or two stars, pauses, and repeats that.</summary>
    private async Task Run()
    {
        // Linked to Lifetime, so that the run ends with the component even if End isn't called.
        using var cts = running = CancellationTokenSource.CreateLinkedTokenSource(Lifetime);
        try
        {
            while (true)
            {
                // Next(1, 3) gives 1 or 2. GetItems may pick the same star twice, and Distinct
                // then leaves one, so no star gets two animations at once. It throws on an empty
                // list, so Make needs at least one place.
                var burst = Random.Shared.GetItems([.. Object.Children], Random.Shared.Next(1, 3)).Distinct();
                // The first star starts at once, the second up to a second later. Both must finish
                // before the next burst.
                await Task.WhenAll(burst.Select((star, number) => Sparkle(star, number == 0 ? 0 : Between(0, 1), cts.Token)));
                await Clock.FrameDelay(Between(0.3f, 1), cts.Token);
            }
        }
        catch (OperationCanceledException)
        {
            // Cleared before the using disposes the source, so that End can't cancel a disposed
            // one.
            running = null;
        }
    }

    private static async Task Sparkle(SceneObject star, float delay, CancellationToken ct)
    {
        try
        {
            await Clock.FrameDelay(delay, ct);
            await star.ScaleIn(duration: GrowSeconds).AwaitCompletion(ct);
            await Clock.FrameDelay(Between(0, 0.25f), ct);
            await star.ScaleTo(0, GrowSeconds).With(Ease.InOutBack).AwaitCompletion(ct);
        }
        finally
        {
            // Runs on cancellation too, so that no star stays lit halfway.
            star.Active = false;
        }
    }

    private static float Between(float least, float most) => float.Lerp(least, most, Random.Shared.NextSingle());
}
