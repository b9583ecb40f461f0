using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>The cloth of a card table, lit in the middle.</summary>
public sealed record TableCloth(string Name, SKColor Middle, SKColor Edge);

/// <summary>Draws the backgrounds: the cloths of the card tables, and the night behind the lobby.</summary>
public static class TableCloths
{
    /// <summary>The height of the place where cards are played, as a part of the table's height. The hand lies below it.</summary>
    public const float Middle = 7f / 12;

    private static readonly Dictionary<string, SKShader> Light = [];
    private static SKShader? grain;

    public static readonly IReadOnlyList<TableCloth> All =
    [
        new("green", new(0xFF1E7A5F), new(0xFF0C3B33)),
        new("blue", new(0xFF2B6597), new(0xFF102A4C)),
        new("burgundy", new(0xFF8A3450), new(0xFF3A1226)),
        new("violet", new(0xFF5F4A94), new(0xFF241B47)),
        new("slate", new(0xFF526676), new(0xFF1D2935)),
        new("walnut", new(0xFF8F6140), new(0xFF3B2417)),
    ];

    public static void Draw(SKCanvas canvas, SKRect box, TableCloth cloth)
    {
        Fill(canvas, box, cloth.Name, () =>
            SKShader.CreateRadialGradient(new(0.5f, 0.42f), 0.72f, [cloth.Middle, cloth.Edge], SKShaderTileMode.Clamp));
        var paint = Pencil.Fill(SKColors.Black);
        paint.Shader = grain ??= CreateGrain();
        canvas.DrawRect(box, paint);
        paint.Shader = null;

        var scale = Math.Min(box.Width / 1280, box.Height / 720);
        var middle = box.Bottom - (box.Height * Middle);
        canvas.DrawOval(box.MidX, middle, 300 * scale, 150 * scale, Pencil.Line(new SKColor(0x16FFFFFF), 2 * scale));
    }

    public static void DrawNight(SKCanvas canvas, SKRect box)
    {
        Fill(canvas, box, "night", () =>
            SKShader.CreateLinearGradient(new(0, 0), new(1, 1), [new(0xFF14233B), new(0xFF0B1322)], SKShaderTileMode.Clamp));

        using var before = Centred(canvas, box);
        Tilted(canvas, CardSuit.Clubs, new(70, 640), 520, 14);
        Tilted(canvas, CardSuit.Spades, new(1130, 610), 560, -12);
    }

    private static void Tilted(SKCanvas canvas, CardSuit suit, SKPoint middle, float size, float angle)
    {
        using var before = new SKAutoCanvasRestore(canvas);
        canvas.RotateDegrees(angle, middle.X, middle.Y);
        SuitShapes.Draw(canvas, suit, middle, size, new SKColor(0x07FFFFFF));
    }

    /// <summary>Stretches a light over the box. Each light is made once, for a box from (0, 0) to (1, 1).</summary>
    private static void Fill(SKCanvas canvas, SKRect box, string name, Func<SKShader> create)
    {
        if (!Light.TryGetValue(name, out var shader))
            Light[name] = shader = create();

        using var before = canvas.Within(box, 1, 1);
        canvas.Cover(new SKRect(0, 0, 1, 1), shader);
    }

    /// <summary>
    /// A fine dark noise, which makes a plain colour look like cloth. In the format of the screen, and without dithering, it is drawn
    /// twenty times as fast.
    /// </summary>
    private static SKShader CreateGrain()
    {
        const int size = 128;
        var random = new Random(52);
        var pixels = new SKColor[size * size];
        for (var i = 0; i < pixels.Length; i++)
            pixels[i] = SKColors.Black.WithAlpha((byte)random.Next(14));

        using var bitmap = new SKBitmap(size, size) { Pixels = pixels };
        using var image = SKImage.FromBitmap(bitmap);
        return image.ToShader(SKShaderTileMode.Repeat, SKShaderTileMode.Repeat);
    }

    /// <summary>Units in which the box's middle is 1280 x 720, as large as that fits.</summary>
    private static SKAutoCanvasRestore Centred(SKCanvas canvas, SKRect box)
    {
        var scale = Math.Min(box.Width / 1280, box.Height / 720);
        var (width, height) = (1280 * scale, 720 * scale);
        return canvas.Within(SKRect.Create(box.MidX - width / 2, box.MidY - height / 2, width, height), 1280, 720);
    }
}
