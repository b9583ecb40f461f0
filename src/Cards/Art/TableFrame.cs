using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>Draws what all tables have in common: a lamp above the cloth, and a rail of wood around it.</summary>
internal static class TableFrame
{
    /// <summary>In units of a window of 1280 x 720.</summary>
    private const float Rail = 12, Corner = 34;

    private static readonly SKColor WoodAbove = new(0xFF6B452B), WoodBelow = new(0xFF3A2317);
    private static readonly SKColor Thread = new(0xFFD9A648);
    private static readonly SKColor Light = new(0x42FFE9B4);

    public static void Draw(SKCanvas canvas, SKRect box)
    {
        var scale = Math.Min(box.Width / 1280, box.Height / 720);
        using var outside = new SKRoundRect(box);
        using var inside = new SKRoundRect(SKRect.Inflate(box, -Rail * scale, -Rail * scale), Corner * scale);

        DrawLamp(canvas, box);
        DrawShadow(canvas, inside, scale);
        DrawWood(canvas, box, outside, inside, scale);
        canvas.DrawRoundRect(inside, Pencil.Line(Thread.WithAlpha(0xC8), 1.6f * scale));
    }

    /// <summary>Draws a suit that is a little lighter than the cloth, with a thread like the rail's around it.</summary>
    public static void DrawEmblem(SKCanvas canvas, SKRect box, CardSuit suit)
    {
        using var before = canvas.Within(box, 1, 1);
        canvas.DrawPath(SuitShapes.Get(suit), Pencil.Fill(new SKColor(0x24FFFFFF)));
        canvas.DrawPath(SuitShapes.Get(suit), Pencil.Line(Thread.WithAlpha(0x48), 0.01f));
    }

    /// <summary>Draws the lamp's warm light. It lies above the middle, where most cards are played.</summary>
    private static void DrawLamp(SKCanvas canvas, SKRect box)
    {
        using var before = canvas.Within(box, 1, 1);
        using var light = SKShader.CreateRadialGradient(new(0.5f, 0.36f), 0.6f, [Light, Light.WithAlpha(0)], SKShaderTileMode.Clamp);
        // This mode brightens the cloth's colour. A plain layer of light would look like fog.
        var paint = Pencil.Fill(SKColors.Black);
        (paint.Shader, paint.BlendMode) = (light, SKBlendMode.Overlay);
        canvas.DrawRect(0, 0, 1, 1, paint);
        (paint.Shader, paint.BlendMode) = (null, SKBlendMode.SrcOver);
    }

    /// <summary>Draws the rail's shadow on the cloth, which is a little wider at the upper edge.</summary>
    private static void DrawShadow(SKCanvas canvas, SKRoundRect inside, float scale)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.ClipRoundRect(inside, antialias: true);
        canvas.Translate(0, 3 * scale);
        using var soft = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, 11 * scale);
        var line = Pencil.Line(new SKColor(0x8C000000), 20 * scale);
        line.MaskFilter = soft;
        canvas.DrawRoundRect(inside, line);
        line.MaskFilter = null;
    }

    private static void DrawWood(SKCanvas canvas, SKRect box, SKRoundRect outside, SKRoundRect inside, float scale)
    {
        using var wood = SKShader.CreateLinearGradient(
            new(box.Left, box.Top), new(box.Left, box.Bottom), [WoodAbove, WoodBelow], SKShaderTileMode.Clamp);
        var paint = Pencil.Fill(SKColors.Black);
        paint.Shader = wood;
        canvas.DrawRoundRectDifference(outside, inside, paint);
        paint.Shader = null;

        // The rail is rounded: its top catches the light, and it is darkest where it meets the cloth.
        Follow(6.5f, 2.5f, new SKColor(0x20FFE0B0));
        Follow(1.5f, 3, new SKColor(0x50180A04));

        void Follow(float distance, float width, SKColor colour)
        {
            using var line = new SKRoundRect(inside);
            line.Inflate(distance * scale, distance * scale);
            canvas.DrawRoundRect(line, Pencil.Line(colour, width * scale));
        }
    }
}
