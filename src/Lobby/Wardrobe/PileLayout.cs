using System.Numerics;

namespace Tavorin.Zorvik.Lobby.Wardrobe;

/// <summary>Fans its children out, as a hand holds cards: on a circle whose middle lies below the object. Angles are in degrees.</summary>
public sealed class PileLayout : Component
{
    /// <summary>The angle from one card to the next. A change is shown at once, so that a tween can open the fan.</summary>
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

    /// <summary>Finds the child for a slot. Later children are nearer to the middle; at the same distance, the later one is on the left.</summary>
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
