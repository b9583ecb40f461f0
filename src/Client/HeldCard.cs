using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Zorvik.Client;

/// <summary>A card in the hand, which rises a little towards the pointer.</summary>
internal sealed class HeldCard : PointerTarget
{
    private const float Rise = 28;

    private Vector2 place;

    public override Cursor Cursor => Cursor.Hand;

    /// <summary>A risen card can still be met where it lay, or it would fall back at once when touched at its lower edge.</summary>
    public override bool Covers(Vector2 point) =>
        base.Covers(point) || base.Covers(point + (Vector2.UnitY * Rise));

    protected override void Created() => place = Object.Position;

    protected override void PointerEntered()
    {
        var up = Vector2.Transform(Vector2.UnitY * Rise, Matrix3x2.CreateRotation(Object.Rotation * MathF.PI / 180));
        Glide(place + up);
    }

    protected override void PointerLeft() => Glide(place);

    private void Glide(Vector2 to)
    {
        Object.StopTweens(Property.Position);
        Object.GlideTo(to, 0.18).With(Ease.OutQuad);
    }
}
