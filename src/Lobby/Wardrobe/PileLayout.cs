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

    /// <summary>Whether the card in the middle lies on top, and not the last one.</summary>
    public bool StartFromCenter { get; set; }

    protected override void Created() => UpdateLayout();

    /// <summary>The later a child, the nearer to the middle; of two as far from it the one before it is the later.</summary>
    private static int ChildInSlot(int slot, int count)
    {
        var middle = count / 2;
        return count - 1 - (2 * Math.Abs(slot - middle)) + (slot < middle ? 1 : 0);
    }

    private void UpdateLayout()
    {
        var count = Object.Children.Count;
        for (var slot = 0; slot < count; slot++)
        {
            var card = Object.Children[StartFromCenter ? ChildInSlot(slot, count) : slot];
            card.Rotation = SpaceBetweenCards * (((count - 1) / 2f) - slot);
            var (sin, cos) = MathF.SinCos(card.Rotation * MathF.PI / 180);
            card.Position = new Vector2(-sin, cos - 1) * Radius;
        }
    }
}
