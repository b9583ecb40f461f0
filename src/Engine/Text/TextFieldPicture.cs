using System.Numerics;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Ui;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>Draws a text field, and knows where in it each character stands.</summary>
internal sealed class TextFieldPicture(TextField owner, TextEditing editing) : Graphic
{
    private const float Radius = 14;
    private const float Padding = 16;

    private TextLayout? layout;
    private Content laidOut;

    /// <summary>How far a long text has moved to the left, so that its caret can be seen.</summary>
    private float scrolled;

    private bool IsEmpty => editing.Text == "" && owner.Composed == "";

    private string Shown => owner.Masked ? new string('•', editing.Text.Length) : editing.Text;

    private float Room => Object.Width - (2 * Padding) - owner.RoomAtEnd;

    private TextLayout Layout
    {
        get
        {
            var wanted = new Content(
                IsEmpty ? owner.Placeholder : Shown,
                owner.Composed,
                owner.Composed == "" ? 0 : editing.Caret,
                TextStyle.Body with { Size = TextSize, Color = TextColor },
                // While the user writes, a long text is scrolled; otherwise it is cut with an ellipsis.
                owner.HasFocus ? float.PositiveInfinity : Room);
            if (layout is null || laidOut != wanted)
            {
                layout?.Dispose();
                (layout, laidOut) = (wanted.LayOut(), wanted);
            }
            return layout;
        }
    }

    private Color TextColor => IsEmpty ? Theme.TextQuiet : owner.ReadOnly ? Theme.Text.Fade(0.7f) : Theme.Text;

    /// <summary>The font's bullet is meant for lists, and too small for a password.</summary>
    private float TextSize => TextStyle.Body.Size * (owner.Masked && !IsEmpty ? 1.5f : 1);

    private float CaretX => IsEmpty ? 0 : Layout.CaretAt(CodePoints(editing.Caret) + CodePoints(owner.Composed, owner.Composed.Length));

    /// <summary>Sets something that the looks of the field depend on.</summary>
    public void Show<T>(ref T setting, T value) => Set(ref setting, value);

    public void ShowChange() => Redraw();

    /// <summary>The place in the text under the pointer.</summary>
    public int PlaceAt(PointerEvent pointer)
    {
        if (IsEmpty)
            return 0;
        var x = pointer.In(Object).X - Object.Area.Min.X - Padding + scrolled;
        var codePoint = Layout.CharacterAt(x);
        var at = 0;
        for (; codePoint > 0 && at < Shown.Length; codePoint--)
            at += char.IsSurrogatePair(Shown, at) ? 2 : 1;
        return at;
    }

    protected internal override void Draw(Painter painter, SKRect box)
    {
        var focused = owner.HasFocus;
        DrawFrame(painter, box, focused);

        FollowCaret(focused);
        var canvas = painter.Canvas;
        canvas.Save();
        canvas.ClipRect(new SKRect(box.Left + Padding - 2, box.Top, box.Left + Padding + Room + 2, box.Bottom));
        var left = box.Left + Padding - scrolled;
        var halfLine = TextStyle.Body.Size * 0.7f;
        if (focused && editing.HasSelection)
        {
            var (from, to) = (Layout.CaretAt(CodePoints(editing.SelectionStart)), Layout.CaretAt(CodePoints(editing.SelectionEnd)));
            var selected = new SKRect(left + MathF.Min(from, to), box.MidY - halfLine, left + MathF.Max(from, to), box.MidY + halfLine);
            canvas.DrawRoundRect(selected, 3, 3, painter.Fill(Theme.Accent.Fade(0.35f)));
        }
        Layout.Draw(painter, new Vector2(left, box.MidY - (Layout.Size.Y / 2)), Room, align: 0, Color.White.Fade(Color.A));
        if (owner.ShowsCaret)
            canvas.DrawRect(left + CaretX - 1, box.MidY - halfLine, 2, halfLine * 2, painter.Fill(Theme.Accent));
        canvas.Restore();
    }

    protected override void Destroyed() => layout?.Dispose();

    private void DrawFrame(Painter painter, SKRect box, bool focused)
    {
        var look = owner.Look;
        var background = look.Background with { A = look.Background.A * Color.A * (owner.ReadOnly ? 0.3f : owner.IsHovered ? 1.5f : 1) };
        var border = focused ? look.FocusedBorder : look.Border with { A = look.Border.A * Color.A * (owner.IsHovered ? 1.8f : 1) };
        var width = focused ? 2 : 1.25f;
        painter.Canvas.DrawRoundRect(box, Radius, Radius, painter.Fill(background));
        box.Inflate(-width / 2, -width / 2);
        painter.Canvas.DrawRoundRect(box, Radius - (width / 2), Radius - (width / 2), painter.Stroke(border, width));
    }

    /// <summary>Scrolls a long text to its caret, or to its beginning when the field has no focus.</summary>
    private void FollowCaret(bool focused)
    {
        if (!focused || IsEmpty)
        {
            scrolled = 0;
            return;
        }
        var caret = CaretX;
        scrolled = Math.Clamp(scrolled, MathF.Max(0, caret - Room), caret);
        // After text was deleted at the end, the rest moves up to the edge.
        scrolled = MathF.Min(scrolled, MathF.Max(0, MathF.Max(Layout.Size.X, caret) - Room));
    }

    private int CodePoints(int place) => CodePoints(Shown, place);

    private static int CodePoints(string text, int place) => text.Take(place).Count(character => !char.IsLowSurrogate(character));

    private readonly record struct Content(string Text, string Composed, int Caret, TextStyle Style, float Width)
    {
        public TextLayout LayOut() => new(
            [
                .. Markup.Plain(Text[..Caret], Style),
                .. Markup.Plain(Composed, Style with { Underline = true }),
                .. Markup.Plain(Text[Caret..], Style),
            ],
            Width,
            maxLines: 1);
    }
}
