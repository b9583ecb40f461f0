/*
 * Checks editing in a text field by keys, typed text, clipboard and mouse. The constructor centres
 * a field of 300 by 44 in the root and writes its `Changed` and `EditEnded` events to `Told`. Keys
 * go through `Loop.Keys` to the element with the focus, so a test first taps the field or sets
 * `HasFocus`. `Write` turns the short notation of the test data into such key presses.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Input;

namespace Tavorin.Nimbrel.Engine.Tests;

public sealed class TextFieldTests : LoopTest
{
    private readonly TextField field = new();

    public TextFieldTests()
    {
        Loop.Scene.Root.Size = new(800, 600);
        new SceneObject("field", Loop.Scene.Root) { Size = new(300, 44) }.Add(field);
        field.Changed += text => Told.Add($"changed {text}");
        field.EditEnded += text => Told.Add($"ended {text}");
    }

    /// <summary>Keys are written by name, with "^" for Control and "+" for Shift before them. Text in quotes is typed.</summary>
    [Theory]
    [InlineData("'Rowan'", "Rowan|")]
    [InlineData("'Rowan' Left Left Backspace", "Ro|an")]
    [InlineData("'Rowan' Home Delete 'B'", "B|owan")]
    [InlineData("'two words' ^Left 'more '", "two more |words")]
    [InlineData("'two words' ^Backspace", "two |")]
    [InlineData("'two words' Home ^Delete", "| words")]
    [InlineData("'two words' ^+Left 'cards'", "two cards|")]
    [InlineData("'Rowan' +Home Right '!'", "Rowan!|")]
    [InlineData("'Rowan' ^A ^X 'Hi ' ^V ^V", "Hi RowanRowan|")]
    [InlineData("'ab' +Left ^C End ^V", "abb|")]
    [InlineData("'👨‍👩‍👧e\u0301' Backspace 'x' Left Backspace", "|x")]
    [InlineData("'fourteen or more letters'", "fourteen or mo|")]
    [InlineData("'twelve chars👍'", "twelve chars👍|")]
    [InlineData("'thirteen char👍'", "thirteen char|")]
    [InlineData("'a\nb\tc\0'", "a b c|")]
    [InlineData("'\r\n pw \r\n'", " pw |")]
    public void Keys_edit_the_text(string keys, string result)
    {
        // The limit counts UTF-16 units, and a character is never split: the thumb takes two, so
        // it fits after 12 letters but is dropped whole after 13.
        field.MaxLength = 14;
        field.HasFocus = true;
        Write(keys);
        // A typed letter shows where the caret is.
        var text = field.Text;
        // Without this the marker would not fit into a text that is already full. The text was
        // read before, so that it can be checked without the marker.
        field.MaxLength = int.MaxValue;
        Write("'|'");
        Assert.Equal(result, field.Text);
        Assert.Equal(result.Replace("|", ""), text);
    }

    [Fact]
    public void Enter_and_a_press_elsewhere_end_the_edit_once()
    {
        Loop.Pointer.Tap(field);
        Loop.Keys.EnterText("a");
        Loop.Keys.Press(Key.Enter);
        Loop.Pointer.Tap(field);
        // (1, 1) is outside the field, which spans x from 250 to 550, so the focus goes and the
        // edit ends; the "b" then reaches nothing.
        Loop.Pointer.Tap(new Vector2(1, 1));
        Loop.Keys.EnterText("b");
        // Text set by code is told as a change but ends no edit, because none is going on.
        field.Text = "c";
        Assert.Equal(["changed a", "ended a", "ended a", "changed c"], Told);
    }

    [Fact]
    public void Letters_are_no_commands_while_a_text_field_has_the_focus()
    {
        Loop.Keys.Press(Key.U);
        Assert.True(Loop.Keys.WasPressed(Key.U));
        Loop.Pointer.Tap(field);
        // No frame has run since the press, so the key still counts as pressed; only the focus
        // hides it.
        Assert.False(Loop.Keys.WasPressed(Key.U));
    }

    [Fact]
    public void A_read_only_text_can_be_copied_but_not_changed_and_a_password_changed_but_not_copied()
    {
        field.Text = "secret";
        field.ReadOnly = true;
        field.HasFocus = true;
        // In a read-only field, cutting only copies: the text stays and the clipboard gets it.
        Write("'x' Backspace ^A ^X");
        Assert.Equal("secret", field.Text);
        Assert.Equal("secret", Loop.Machine.Clipboard);

        Loop.Machine.Clipboard = "";
        (field.ReadOnly, field.Masked) = (false, true);
        // Copying and cutting leave the clipboard alone while the text is masked, but typing still
        // replaces the selection.
        Write("^A ^C ^X 'new'");
        Assert.Equal("new", field.Text);
        Assert.Equal("", Loop.Machine.Clipboard);
    }

    [Fact]
    public void The_mouse_selects_by_drag_and_words_by_a_double_press()
    {
        field.Text = "hearts spades";
        // 10 to the right of the field's left edge, before the first letter. The release 400
        // further on is beyond the right edge and still selects up to the end, so the typed text
        // replaces everything.
        var start = field.Object.WorldPosition - new Vector2(140, 0);
        Loop.Pointer.Press(start);
        Loop.Pointer.Release(start + new Vector2(400, 0));
        Loop.Keys.EnterText("euchre rummy");
        Assert.Equal("euchre rummy", field.Text);

        // Lets enough time pass that the earlier press doesn't count towards the double press.
        Loop.Step(1);
        Loop.Pointer.Tap(start + new Vector2(30, 0));
        Loop.Pointer.Tap(start + new Vector2(30, 0));
        Loop.Keys.EnterText("gin");
        Assert.Equal("gin rummy", field.Text);
    }

    [Fact]
    public void The_caret_blinks_without_drawing_more_than_twice_a_second_and_only_where_text_can_be_written()
    {
        field.HasFocus = true;
        var draws = 0;
        // Counts the frames that ask for drawing and clears the request, so that each counts once.
        Loop.Drawing += () =>
        {
            draws += Loop.NeedsDrawing ? 1 : 0;
            Loop.NeedsDrawing = false;
        };
        Loop.Step(0.1);
        // The frames before this belong to the change of focus and not to the blinking, so they
        // are left out.
        draws = 0;
        Loop.Step(5);
        Assert.InRange(draws, 5, 10);
        // First a field that can be written but has no focus, then a read-only one with the focus.
        // Neither shows a blinking caret, so nothing may be drawn.
        foreach (var hasFocus in new[] { false, true })
        {
            (field.ReadOnly, field.HasFocus) = (hasFocus, hasFocus);
            Loop.Step(0.1);
            draws = 0;
            Loop.Step(5);
            Assert.Equal(0, draws);
        }
    }

    /// <summary>
    /// Goes through the parts between spaces. Quoted text may hold spaces itself, so it is read up
    /// to the closing quote and sent as typed text; anything else is a key name.
    /// </summary>
    private void Write(string keys)
    {
        for (var i = 0; i < keys.Length; i++)
        {
            if (keys[i] == '\'')
            {
                var end = keys.IndexOf('\'', i + 1);
                Loop.Keys.EnterText(keys[(i + 1)..end]);
                // Lands on the space after the quote, which the loop's own step then skips.
                i = end + 1;
                continue;
            }
            var stop = keys.IndexOf(' ', i) is var space and > 0 ? space : keys.Length;
            var name = keys[i..stop];
            var modifiers = (name.Contains('^') ? Modifiers.Control : 0) | (name.Contains('+') ? Modifiers.Shift : 0);
            // Without its signs the name must be that of a `Key`, or Enum.Parse throws: "^+Left"
            // becomes Left with Control and Shift.
            Loop.Keys.Press(Enum.Parse<Key>(name.Trim('^', '+')), modifiers);
            i = stop;
        }
    }
}
