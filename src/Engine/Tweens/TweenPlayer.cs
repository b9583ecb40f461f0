namespace Tavorin.Nimbrel.Engine;

/// <summary>Moves all running tweens on, once per frame.</summary>
public sealed class TweenPlayer
{
    public void Advance(float seconds)
    {
    }
}
