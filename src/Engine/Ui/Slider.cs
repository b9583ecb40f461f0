/*
 * Turns pointer positions and arrow keys into a number within a range, and draws it as a bar with
 * a knob. Presses and drags go through Follow, keys through KeyPressed, and both assign Value. Its
 * setter stores the number through SetWithoutNotify, which also passes the knob's position to the
 * nested Track, and then raises Changed if the stored number is a different one.
 */
using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Ui;

/// <summary>A value between a least and a highest one, set by drag, tap or the arrow keys.</summary>
public sealed class Slider : Control
{
    private const float KnobRadius = 10;

    private readonly Track track = new();
    private float value;

    /// <summary>Raised when the user or the app changes the value. <see cref="SetWithoutNotify"/> doesn't raise it.</summary>
    public event Action<float>? Changed;

    /// <summary>Raised when the user lets go of the knob.</summary>
    public event Action<float>? LetGo;

    public float Min { get; init; }

    public float Max { get; init; } = 1;

    public bool WholeNumbers { get; init; }

    /// <summary>
    /// In an object initializer, Min, Max and WholeNumbers belong before Value, since the setter
    /// applies them at once: Value = 5 ahead of Max = 10 is stored as 1.
    /// </summary>
    public float Value
    {
        get => value;
        set
        {
            // The stored numbers are compared, after clamping and rounding: with whole numbers and
            // 3 stored, setting 3.4 stores 3 again and raises nothing.
            var before = this.value;
            SetWithoutNotify(value);
            if (this.value != before)
                Changed?.Invoke(this.value);
        }
    }

    public override bool TakesDrags => true;

    /// <summary>Where the knob stands, from 0 to 1.</summary>
    internal float Part => Max > Min ? (value - Min) / (Max - Min) : 0;

    public void SetWithoutNotify(float to)
    {
        // Math.Clamp throws if Min is above Max.
        to = Math.Clamp(to, Min, Max);
        value = WholeNumbers ? MathF.Round(to) : to;
        track.Part = Part;
    }

    public override bool KeyPressed(Key key, Modifiers modifiers)
    {
        var direction = key switch
        {
            Key.Left or Key.Down => -1,
            Key.Right or Key.Up => 1,
            _ => 0,
        };
        if (direction == 0 || !CanBePressed)
            return false;
        // From 0 to 1, a key moves the value by 0.05. At either end the value stays, but the key
        // still counts as handled.
        Value += direction * (WholeNumbers ? 1 : (Max - Min) / 20);
        return true;
    }

    protected internal override void Pressed(PointerEvent pointer)
    {
        base.Pressed(pointer);
        Follow(pointer);
    }

    protected internal override void Dragged(PointerEvent pointer) => Follow(pointer);

    protected internal override void Released(PointerEvent pointer)
    {
        base.Released(pointer);
        if (CanBePressed)
            LetGo?.Invoke(value);
    }

    protected override void Created()
    {
        // Brings the initial 0 into the range without raising Changed: with a Min of 5 it becomes
        // 5.
        SetWithoutNotify(value);
        Picture = Object.Add(track);
        base.Created();
    }

    protected override void Press()
    {
    }

    private void Follow(PointerEvent pointer)
    {
        if (!CanBePressed)
            return;
        // The knob's centre stays one radius inside each edge, as in Track.Draw. At a width of
        // 220, a press 60 from the left gives (60 - 10) / 200 = 0.25 of the range. The lower limit
        // of 1 for the divisor keeps a very narrow slider from dividing by zero.
        var (min, size) = (Object.Area.Min.X + KnobRadius, Object.Width - (2 * KnobRadius));
        Value = Min + (Math.Clamp((pointer.In(Object).X - min) / MathF.Max(size, 1), 0, 1) * (Max - Min));
    }

    private sealed class Track : Graphic
    {
        public float Part { get; set => Set(ref field, value); }

        protected internal override void Draw(Painter painter, SKRect box)
        {
            var (left, right) = (box.Left + KnobRadius, box.Right - KnobRadius);
            var knob = new Vector2(float.Lerp(left, right, Part), box.MidY);
            var canvas = painter.Canvas;
            canvas.DrawRoundRect(new(left, box.MidY - 3, right, box.MidY + 3), 3, 3, painter.Fill(Theme.Text.Fade(0.18f * Color.A)));
            canvas.DrawRoundRect(new(left, box.MidY - 3, knob.X, box.MidY + 3), 3, 3, painter.Fill(Theme.Accent * Color));
            var shadow = painter.Fill(new Color(0, 0, 0, 0.35f * Color.A));
            shadow.MaskFilter = Shadow.Soft.Filter;
            canvas.DrawCircle(knob.X, knob.Y + 2, KnobRadius, shadow);
            canvas.DrawCircle(knob.X, knob.Y, KnobRadius, painter.Fill(Theme.Text * Color));
        }
    }
}
