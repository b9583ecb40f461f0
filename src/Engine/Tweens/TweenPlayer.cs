namespace Tavorin.Nimbrel.Engine.Tweens;

/// <summary>Moves all running tweens on, once per frame.</summary>
public sealed class TweenPlayer
{
    private readonly List<Tween> tweens = [];

    /// <summary>How many tweens are running.</summary>
    public int Count => tweens.Count;

    internal void Add(Tween tween) => tweens.Add(tween);

    /// <summary>Shows the state at a frame time.</summary>
    public void Advance(double now)
    {
        // Tweens that are made by these ones begin with the next frame.
        var count = tweens.Count;
        for (var i = 0; i < count; i++)
        {
            var tween = tweens[i];
            if (!tween.IsRunning || tween.IsStep)
                continue;
            try
            {
                tween.Advance(now);
            }
            catch (Exception error)
            {
                Log.Exception(error);
                tween.Stop();
            }
        }
        tweens.RemoveAll(static tween => !tween.IsRunning || tween.IsStep);
    }

    internal void StopOn(IScenePart part, ReadOnlySpan<Property> only)
    {
        foreach (var tween in tweens.ToArray())
            tween.StopOn(part, only);
    }
}
