/*
 * Draws a switch from one number, place, which is 0 for off and 1 for on. Created subscribes to
 * the toggle's Shown, which moves place through MoveTo, either at once or in the steps of a tween.
 * Draw derives both the track's colour and the knob's position from it.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Tweens;

namespace Tavorin.Nimbrel.UI;

/// <summary>The picture of a switch, whose knob slides to one side or the other.</summary>
internal sealed class SwitchPicture(Toggle toggle) : Graphic
{
    private static readonly Property<SwitchPicture, float> Place = new(picture => picture.place, (picture, to) => picture.MoveTo(to));

    private float place;

    protected override void Created()
    {
        toggle.Picture = this;
        toggle.Shown += on =>
        {
            if (!IsActive)
                MoveTo(on ? 1 : 0);
            else
                Tween.To(this, Place, on ? 1 : 0, 0.15);
        };
    }

    protected override void Draw(Painter painter, SKRect box)
    {
        var radius = box.Height / 2;
        var ground = Engine.Color.Lerp(Theme.Text.Fade(0.18f), Theme.Agree, place);
        painter.Canvas.DrawRoundRect(box, radius, radius, painter.Fill(ground * Color));
        // In a box 60 wide and 30 high, the knob's centre runs from 15 to 45 from the left, with a
        // radius of 12.
        var x = float.Lerp(box.Left + radius, box.Right - radius, place);
        painter.Canvas.DrawCircle(x, box.MidY, radius - 3, painter.Fill(Theme.Text * Color));
    }

    private void MoveTo(float to)
    {
        place = to;
        Redraw();
    }
}
