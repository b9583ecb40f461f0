using SkiaSharp;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>Pictures of coins in stacks, one for each tier of an offer.</summary>
internal static class CoinPiles
{
    /// <summary>The width of the widest pile, with a margin.</summary>
    private const float Width = 146;
    private const float CoinWidth = 46;
    private const float CoinHeight = 20;
    private const float Thickness = 8;

    private static readonly SKColor Light = new(0xFFFFD56B);
    private static readonly SKColor Gold = new(0xFFF2B84B);
    private static readonly SKColor Edge = new(0xFFC98A22);
    private static readonly SKColor Line = new(0xFF9A6412);

    /// <summary>The stacks of each tier, the farthest first: the place and the number of coins.</summary>
    private static readonly Dictionary<string, (Artwork Picture, float Height)> Tiers = new()
    {
        ["standard"] = Draw((-14, 6, 1), (14, -4, 2)),
        ["mid"] = Draw((-22, 8, 3), (24, 6, 2), (2, -8, 4)),
        ["premium"] = Draw((0, 16, 6), (-34, 4, 4), (34, 4, 5), (0, -12, 3)),
        ["top"] = Draw((-22, 20, 8), (24, 20, 7), (-48, 4, 4), (48, 4, 5), (0, 2, 6), (-24, -14, 2), (26, -14, 3)),
    };

    /// <summary>The picture for a tier. An unknown tier has the smallest pile.</summary>
    public static Artwork Of(string? tier) => Find(tier).Picture;

    /// <summary>How high a tier's pile is in a picture of this width. It is drawn in the middle of the picture.</summary>
    public static float HeightOf(string? tier, float width) => Find(tier).Height * width / Width;

    private static (Artwork Picture, float Height) Find(string? tier) => Tiers.GetValueOrDefault(tier ?? "", Tiers["standard"]);

    private static (Artwork Picture, float Height) Draw(params (float X, float Y, int Coins)[] stacks)
    {
        var top = stacks.Min(stack => -stack.Y - ((stack.Coins - 1) * Thickness) - (CoinHeight / 2));
        var bottom = stacks.Max(stack => -stack.Y + (CoinHeight / 2) + Thickness);
        var picture = new Artwork((canvas, box) =>
        {
            canvas.Translate(box.MidX, box.MidY);
            canvas.Scale(box.Width / Width);
            canvas.Translate(0, -(top + bottom) / 2);
            foreach (var (x, y, coins) in stacks)
            {
                for (var coin = 0; coin < coins; coin++)
                    DrawCoin(canvas, x + (coin * 7 % 3) - 1, -y - (coin * Thickness));
            }
        });
        return (picture, bottom - top);
    }

    private static void DrawCoin(SKCanvas canvas, float x, float y)
    {
        using var paint = new SKPaint { IsAntialias = true, Color = Edge };
        var top = SKRect.Create(x - (CoinWidth / 2), y - (CoinHeight / 2), CoinWidth, CoinHeight);
        var bottom = top;
        bottom.Offset(0, Thickness);
        canvas.DrawOval(bottom, paint);
        canvas.DrawRect(top.Left, y, CoinWidth, Thickness, paint);
        paint.Color = Gold;
        canvas.DrawOval(top, paint);
        paint.Color = Light;
        canvas.DrawOval(SKRect.Inflate(top, -CoinWidth * 0.14f, -CoinHeight * 0.14f), paint);
        paint.Style = SKPaintStyle.Stroke;
        paint.StrokeWidth = 1;
        paint.Color = Line.WithAlpha(110);
        canvas.DrawOval(SKRect.Inflate(top, -CoinWidth * 0.14f, -CoinHeight * 0.14f), paint);
        canvas.DrawArc(bottom, 0, 180, useCenter: false, paint);
    }
}
