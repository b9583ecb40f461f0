using System.Numerics;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>Fans its children out, as a hand holds cards: on a circle whose middle lies below the object. Angles are in degrees.</summary>
public sealed class PileLayout : Component
{
    /// <summary>From one card to the next. A change shows at once, so that a tween opens the fan.</summary>
    public float SpaceBetweenCards
    {
        get;
        set
        {
            field = value;
            if (Object is not null)
                UpdateLayout();
        }
    } = 15;

    public float Radius { get; set; }

    /// <summary>Where on the circle the middle of the fan is, counter-clockwise from the right.</summary>
    public float StartAngle { get; set; } = 90;

    /// <summary>Whether the cards run from the right to the left, and with them what lies on top.</summary>
    public bool LeftOnTop { get; set; }

    /// <summary>Whether the card in the middle lies on top, and not the last one.</summary>
    public bool StartFromCenter { get; set; }

    /// <summary>Where a card in the middle of the fan lies.</summary>
    public Vector2 CenterCardPosition => PlaceAt(StartAngle);

    /// <summary>To be called after children have come or gone.</summary>
    public void UpdateLayout()
    {
        var count = Object.Children.Count;
        var step = LeftOnTop ? -SpaceBetweenCards : SpaceBetweenCards;
        for (var slot = 0; slot < count; slot++)
        {
            var card = Object.Children[StartFromCenter ? ChildInSlot(slot, count) : slot];
            var angle = StartAngle + (step * (((count - 1) / 2f) - slot));
            (card.Position, card.Rotation) = (PlaceAt(angle), angle - 90);
        }
    }

    protected override void Created() => UpdateLayout();

    /// <summary>The later a child, the nearer to the middle; of two as far from it the one before it is the later.</summary>
    private static int ChildInSlot(int slot, int count)
    {
        var middle = count / 2;
        return count - 1 - (2 * Math.Abs(slot - middle)) + (slot < middle ? 1 : 0);
    }

    private Vector2 PlaceAt(float angle)
    {
        var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
        return new Vector2(cos, sin - 1) * Radius;
    }
}
