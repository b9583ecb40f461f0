using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Darkens the screen around one part of it, and takes the presses that are meant for that.</summary>
internal sealed class Spotlight : Graphic, ILateUpdated
{
    private const float Gap = 7;
    private const float Line = 3;
    private const float GlideSeconds = 0.25f;

    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.2f) };
    private IScenePart? target;
    private Tween? glide;

    /// <summary>What lies in the light. Whoever presses it has understood.</summary>
    public ClickZone Zone { get; } = new() { TakesFocus = false };

    private (Vector2 Position, Vector2 Size) Place
    {
        get
        {
            var area = target!.Object.GetRectIn(Object.Parent!);
            return (area.Centre, area.Size + new Vector2(2 * Gap));
        }
    }

    /// <summary>The light glides from one part to the next.</summary>
    public void Show(IScenePart part)
    {
        target = part;
        if (item.Visible)
        {
            Object.ResizeTo(Place.Size, GlideSeconds);
            glide = Object.GlideTo(Place.Position, GlideSeconds);
        }
        item.SetVisibility(true);
    }

    public void Hide() => item.SetVisibility(false);

    public void LateUpdate()
    {
        if (target.Exists() && glide is not { IsRunning: true })
            (Object.Position, Object.Size) = Place;
    }

    protected override void Created()
    {
        Object.Add(item);
        item.SetInstantVisibility(false);
        Object.Add(Zone);
    }

    protected override SKRect Reach(SKRect box) => SKRect.Inflate(box, Object.Parent!.Width, Object.Parent.Height);

    protected override void Draw(Painter painter, SKRect box)
    {
        var radius = Gap + (target?.Object.Get<Box>() is { } shape ? MathF.Min(shape.Radius, (box.Height / 2) - Gap) : 8);
        using var everything = new SKRoundRect(Reach(box));
        using var light = new SKRoundRect(box, radius);
        painter.Canvas.DrawRoundRectDifference(everything, light, painter.Fill(Theme.Veil));
        painter.Canvas.DrawRoundRect(box, radius, radius, painter.Stroke(Theme.Accent, Line));
    }
}
