using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>Golden rays behind the pictures of the winners. They appear with the board, turn a little, and stop.</summary>
public sealed class WinnerRays : Component
{
    private const float Size = 600;
    private const double TurnSeconds = 4;

    private readonly Sprite rays = Layer().Add(new Sprite { Artwork = Glory.Rays, Color = Color.White.Fade(0.6f) });

    protected override void Created()
    {
        Object.Size = new(Size);
        Object.With(Layer().Filling(Size / 3).Add(new Sprite { Artwork = Glory.Light }), rays);
    }

    protected override void Activated()
    {
        Object.StopTweens();
        Object.ScaleTo(1, TurnSeconds / 5).From(new(0.4f)).With(Ease.OutCubic);
        rays.Object.StopTweens();
        rays.TurnTo(0, TurnSeconds).From(-40).With(Ease.OutCubic);
    }
}
