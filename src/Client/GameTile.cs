/*
 * Builds the tile by which a player picks a game, all of it from one TableDefinition. Created puts
 * together the ground, a faint suit, two tilted cards, the texts and a button, once the component
 * has its object. Whoever owns the tile listens to Button and sets Chosen, which changes nothing
 * but the border of the ground.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client;

/// <summary>A game to choose: two of its cards, its name, and what it is about.</summary>
internal sealed class GameTile(TableDefinition table) : Component
{
    /// <summary>
    /// The texts are Width - 40 = 184 wide, which leaves 20 on either side.
    /// </summary>
    private const float Width = 224;
    private const float Height = 360;

    private readonly GameLook look = table.Look;
    private readonly Box ground = new()
    {
        Fill = Fill.Downward(table.Look.Top, table.Look.Bottom),
        Radius = 20,
        BorderColor = Theme.Accent,
        Shadow = Shadow.Soft,
    };

    public GameDefinition Game => table.Game;

    public Button Button { get; } = new();

    /// <summary>
    /// The ground is made along with the tile, so this may be set before Created has run. A width
    /// of 0 hides the border.
    /// </summary>
    public bool Chosen { set => ground.BorderWidth = value ? 3 : 0; }

    protected override void Created()
    {
        Object.Size = new(Width, Height);
        Object.Add(ground);
        Object.With(
            new SceneObject("suit").Filling(3).Add(new Sprite { Artwork = new Artwork(DrawSuit) { Still = true } }),
            Card(look.Left, -8, new(-36, 62)),
            Card(look.Right, 8, new(34, 58)),
            Column(spacing: 6).At(Align.LowerLeft, 20, 60).Width(Width - 40).With(
                Label(TextStyle.Title, $"game.{Game.Code}.title").OnOneLine(),
                Label(TextStyle.Note with { Size = 14, Color = Color.White.Fade(0.85f) }, $"game.{Game.Code}.body").GrowWidth()),
            Label(TextStyle.Note with { Color = Color.White.Fade(0.75f), Weight = FontWeight.SemiBold }, $"game.players.{Game.Players}")
                .OnOneLine().Width(Width - 40).At(Align.LowerLeft, 20, 20));
        Object.Add(Button);
    }

    private static SceneObject Card((CardSuit Suit, CardFace Face) card, float turn, System.Numerics.Vector2 place)
    {
        // The sign is turned round: the left card's -8 becomes a Rotation of 8, which leans it
        // outwards like the left cards of HandFan, whose rotations are positive too.
        var part = new SceneObject("card") { Size = new(104, 146), Rotation = -turn, Offset = place };
        part.Add(new Sprite { Artwork = Artworks.Of(card.Suit, card.Face, CardFaceSet.Classic, CardHalo.Shadow) });
        return part;
    }

    /// <summary>The suit of the game, large and hardly to be seen.</summary>
    private void DrawSuit(SKCanvas canvas, SKRect box)
    {
        using var edge = new SKRoundRect(box, 18);
        // The suit's size of 260 is more than the tile's width of 224, so the clip has to keep it
        // within the rounded corners. An alpha of 18 out of 255 leaves it about 7 percent opaque.
        canvas.ClipRoundRect(edge, antialias: true);
        SuitShapes.Draw(canvas, look.Right.Suit, new SKPoint(box.Right - 40, box.Top + 130), 260, new SKColor(255, 255, 255, 18));
    }
}
