using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client;

/// <summary>A game to choose: two of its cards, its name, and what it is about.</summary>
internal sealed class GameTile(GameTile.Look look) : Component
{
    private const float Width = 224;
    private const float Height = 360;

    private Box ground = null!;

    public Look Game => look;

    public Button Button { get; private set; } = null!;

    public bool Chosen { set => ground.BorderWidth = value ? 3 : 0; }

    protected override void Created()
    {
        var code = look.Mode.GetGameCode();
        Object.Size = new(Width, Height);
        ground = Object.Add(new Box
        {
            Fill = Fill.Downward(look.Top, look.Bottom),
            Radius = 20,
            BorderColor = Theme.Accent,
            Shadow = Shadow.Soft,
        });
        Object.With(
            new SceneObject("suit").Filling(3).Add(new Sprite { Artwork = new Artwork(DrawSuit) { Still = true } }),
            Card(look.Left, -8, new(-36, 62)),
            Card(look.Right, 8, new(34, 58)),
            Column(spacing: 6).At(Align.LowerLeft, 20, 60).Width(Width - 40).With(
                Label(TextStyle.Title, $"game.{code}.title").OnOneLine(),
                Label(TextStyle.Note with { Size = 14, Color = Color.White.Fade(0.85f) }, $"game.{code}.body").GrowWidth()),
            Label(TextStyle.Note with { Color = Color.White.Fade(0.75f), Weight = FontWeight.SemiBold }, $"game.players.{look.Players}")
                .OnOneLine().Width(Width - 40).At(Align.LowerLeft, 20, 20));
        Button = Object.AsButton();
    }

    private static SceneObject Card((CardSuit Suit, CardFace Face) card, float turn, System.Numerics.Vector2 place)
    {
        var part = new SceneObject("card") { Size = new(104, 146), Rotation = -turn, Offset = place };
        part.Add(new Sprite { Artwork = Artworks.Of(card.Suit, card.Face, CardFaceSet.Classic, CardHalo.Shadow) });
        return part;
    }

    /// <summary>The suit of the game, large and hardly to be seen.</summary>
    private void DrawSuit(SKCanvas canvas, SKRect box)
    {
        using var edge = new SKRoundRect(box, 18);
        canvas.ClipRoundRect(edge, antialias: true);
        SuitShapes.Draw(canvas, look.Right.Suit, new SKPoint(box.Right - 40, box.Top + 130), 260, new SKColor(255, 255, 255, 18));
    }

    /// <param name="Mode">The game.</param>
    /// <param name="Players">How many play it.</param>
    /// <param name="Top">The colour above.</param>
    /// <param name="Bottom">The colour below.</param>
    /// <param name="Left">The card behind.</param>
    /// <param name="Right">The card in front.</param>
    public sealed record Look(
        GameMode Mode, int Players, Color Top, Color Bottom, (CardSuit Suit, CardFace Face) Left, (CardSuit Suit, CardFace Face) Right);
}
