/*
 * Builds the light behind a bought offer as one element that starts out hidden. Make puts a
 * composite item over it, while Created gives the rays and the light an item each with its own
 * animation. Update then turns the rays and pulses the light on top of that.
 */
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Slowly turning rays, which fade in, and a pulsing light, which grows, behind an offer that the user has bought.</summary>
internal sealed class Glow : Component, IUpdated
{
    private const float ChangeSeconds = 0.5f;
    private const float DegreesPerSecond = 12;
    /// <summary>
    /// Half a cycle of the pulse: the sine in Update needs 2 seconds to repeat.
    /// </summary>
    private const float BreathSeconds = 1;

    private readonly Sprite starburst = new() { Artwork = Glory.Rays };
    private readonly Sprite light = new() { Artwork = Glory.Light };

    public static UiItemBase Make(float size)
    {
        var glow = new SceneObject("glow") { Size = new(size) }.Centred();
        glow.Add(new Glow());
        var item = glow.Add(new UiItemComposite { TakesAllBelow = true, DeactivateOnHide = true });
        item.SetInstantVisibility(false);
        return item;
    }

    public void Update()
    {
        starburst.Object.Rotation += DegreesPerSecond * Clock.DeltaTime;
        // The opacity stays between 0.5 and 1, as 0.75 - 0.25 and 0.75 + 0.25.
        light.Color = Color.White.Fade(0.75f + (0.25f * MathF.Sin((float)Clock.Time * MathF.PI / BreathSeconds)));
    }

    protected override void Created()
    {
        Object.With(Layer().Add(starburst), Layer().Filling(Object.Width / 8).Add(light));
        starburst.Object.Add(new UiItem { UiAnimation = UiAnimation.Fade().Lasting(ChangeSeconds, Ease.InOutCirc) });
        // It overshoots its full size before it settles.
        var growth = UiAnimation.Scale().Lasting(ChangeSeconds, Ease.OutBack);
        growth.HideConfiguration = new(ChangeSeconds, Ease: Ease.InBack);
        light.Object.Add(new UiItem { UiAnimation = growth });
    }
}
