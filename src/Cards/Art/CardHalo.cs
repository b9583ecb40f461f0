using SkiaSharp;

namespace Tavorin.Zorvik.Cards.Art;

/// <summary>A soft shadow or glow around a card. It is drawn under the card, and fits every card.</summary>
public sealed record CardHalo(SKColor Colour, float Blur, float Grow, float Drop)
{
    public static readonly CardHalo Shadow = new(new(0x70000000), Blur: 3.2f, Grow: 0, Drop: 2);

    /// <summary>The shadow of a card that is held above the table.</summary>
    public static readonly CardHalo HighShadow = new(new(0x60000000), Blur: 7, Grow: 0, Drop: 8);

    /// <summary>The light around a card that can be played now.</summary>
    public static readonly CardHalo Glow = new(new(0xE0F2B84B), Blur: 5, Grow: 2.2f, Drop: 0);

    private static readonly Dictionary<float, SKMaskFilter> Blurs = [];

    /// <summary>The space that a card at this place needs together with its halo.</summary>
    public SKRect Bounds(SKRect card)
    {
        var unit = card.Width / CardFaces.Width;
        return SKRect.Inflate(card, (Blur * 3 + Grow) * unit, (Blur * 3 + Grow + Drop) * unit);
    }

    public void Draw(SKCanvas canvas, SKRect card)
    {
        if (!Blurs.TryGetValue(Blur, out var blur))
            Blurs[Blur] = blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, Blur);

        using var before = canvas.Within(card, CardFaces.Width, CardFaces.Height);
        var outline = SKRect.Inflate(new SKRect(0, Drop, CardFaces.Width, CardFaces.Height + Drop), Grow, Grow);
        var paint = Pencil.Fill(Colour);
        paint.MaskFilter = blur;
        canvas.DrawRoundRect(outline, CardFaces.Corner + Grow, CardFaces.Corner + Grow, paint);
        paint.MaskFilter = null;
    }
}
