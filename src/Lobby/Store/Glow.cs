using SkiaSharp;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Rays that turn slowly, and a light that breathes: behind something to be glad of.</summary>
internal sealed class Glow : Component, IUpdated
{
    private const float FadeSeconds = 0.5f;
    private const float DegreesPerSecond = 12;
    private const float BreathSeconds = 1;
    private const int Rays = 14;

    private static readonly Color Gold = Theme.Accent;

    private static readonly Artwork Starburst = new((canvas, box) =>
    {
        using var path = new SKPathBuilder();
        var (middle, radius) = (new SKPoint(box.MidX, box.MidY), box.Width / 2);
        for (var ray = 0; ray < Rays; ray++)
        {
            path.MoveTo(middle);
            for (var side = -1; side <= 1; side += 2)
            {
                var (sin, cos) = MathF.SinCos((ray + (side * 0.22f)) * MathF.Tau / Rays);
                path.LineTo(middle + new SKPoint(cos * radius, sin * radius));
            }
            path.Close();
        }
        DrawLight(canvas, path.Detach(), box, 0.35f);
    });

    private static readonly Artwork Light = new((canvas, box) =>
    {
        using var path = new SKPathBuilder();
        path.AddOval(box);
        DrawLight(canvas, path.Detach(), box, 0.5f);
    });

    private readonly Sprite starburst = new() { Artwork = Starburst };
    private readonly Sprite light = new() { Artwork = Light };

    public static UiItemBase Make(float size)
    {
        var glow = new SceneObject("glow") { Size = new(size) }.Centred();
        glow.Add(new Glow());
        var item = glow.Add(new UiItem { UiAnimation = UiAnimation.Fade(FadeSeconds) });
        item.SetInstantVisibility(false);
        return item;
    }

    public void Update()
    {
        starburst.Object.Rotation += DegreesPerSecond * Clock.DeltaTime;
        light.Color = Color.White.Fade(0.75f + (0.25f * MathF.Sin((float)Clock.Time * MathF.PI / BreathSeconds)));
    }

    protected override void Created() => Object.With(Layer().Add(starburst), Layer().Filling(Object.Width / 8).Add(light));

    private static void DrawLight(SKCanvas canvas, SKPath path, SKRect box, float strength)
    {
        var (gold, clear) = (new SKColorF(Gold.R, Gold.G, Gold.B, strength), new SKColorF(Gold.R, Gold.G, Gold.B, 0));
        using var shader = SKShader.CreateRadialGradient(
            new(box.MidX, box.MidY), box.Width / 2, [gold, clear], SKColorSpace.CreateSrgb(), SKShaderTileMode.Clamp);
        using var paint = new SKPaint { IsAntialias = true, Shader = shader };
        canvas.DrawPath(path, paint);
        path.Dispose();
    }
}
