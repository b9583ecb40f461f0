using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Util;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Darkens the screen around one element, and takes the presses on it.</summary>
internal sealed class Spotlight : Graphic, ILateUpdated
{
    private const float Gap = 7;
    private const float Line = 3;
    private const float GlideSeconds = 0.25f;

    private readonly UiItem item = new() { UiAnimation = UiAnimation.Fade(0.2f) };
    private IScenePart? target;
    private Tween? glide;

    /// <summary>The lit area. A press on it leads to the next step of the tour.</summary>
    public ClickZone Zone { get; } = new() { TakesFocus = false };

    private Box? Shape => target?.Object.Get<Box>();

    private (Vector2 Position, Vector2 Size) Place
    {
        get
        {
            var area = target!.Object.GetRectIn(Object.Parent!);
            // An element without a box is a text, which has room enough above and below.
            return (area.Centre, area.Size + (2 * new Vector2(Gap, Shape is null ? -Gap : Gap)));
        }
    }

    /// <summary>Lights an element. If another one was lit before, the light glides over from there.</summary>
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

    /// <summary>Follows the element when it moves, and disappears with it.</summary>
    public void LateUpdate()
    {
        if (!target.Exists())
            Hide();
        else if (glide is not { IsRunning: true })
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
        var radius = MathF.Min(Gap + (Shape?.Radius ?? 0), box.Height / 2);
        using var everything = new SKRoundRect(Reach(box));
        using var light = new SKRoundRect(box, radius);
        painter.Canvas.DrawRoundRectDifference(everything, light, painter.Fill(Theme.Veil));
        painter.Canvas.DrawRoundRect(box, radius, radius, painter.Stroke(Theme.Accent, Line));
    }
}
