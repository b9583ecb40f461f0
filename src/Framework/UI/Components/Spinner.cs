using SkiaSharp;

namespace Tavorin.Nimbrel.UI.Components;

/// <summary>An open ring that turns while the app waits for something.</summary>
public sealed class Spinner : Graphic, IUpdated
{
    private const float Opening = 80;

    /// <summary>The speed in degrees a second; below 0 is clockwise.</summary>
    public float Speed { get; init; } = -180;

    /// <summary>The ring's thickness, as a part of its diameter.</summary>
    public float Thickness { get; init; } = 1 / 8f;

    public static SceneObject Make(float size) =>
        new SceneObject("spinner") { Size = new(size) }.Add(new Spinner { Color = Theme.Accent }).Object;

    public void Update() => Object.Rotation = (Object.Rotation + (Speed * Clock.DeltaTime)) % 360;

    protected override void Draw(Painter painter, SKRect box)
    {
        var width = box.Width * Thickness;
        box.Inflate(-width / 2, -width / 2);
        var line = painter.Stroke(Color, width);
        line.StrokeCap = SKStrokeCap.Round;
        painter.Canvas.DrawArc(box, Opening / 2, 360 - Opening, useCenter: false, line);
        line.StrokeCap = SKStrokeCap.Butt;
    }
}
