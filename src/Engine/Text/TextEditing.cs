using System.Globalization;

namespace Tavorin.Nimbrel.Engine.Text;

/// <summary>One line of text with a caret and a selection, and what the keys do to them.</summary>
internal sealed class TextEditing
{
    public string Text { get; private set; } = "";

    public int Caret { get; private set; }

    /// <summary>Where the selection began; the same as the caret when nothing is selected.</summary>
    public int Anchor { get; private set; }

    public int MaxLength { get; set; } = Label.LongestText;

    /// <summary>Set for a password, whose words must not be found by moving from one to the next.</summary>
    public bool HidesWords { get; set; }

    public int SelectionStart => Math.Min(Caret, Anchor);

    public int SelectionEnd => Math.Max(Caret, Anchor);

    public bool HasSelection => Caret != Anchor;

    public string Selection => Text[SelectionStart..SelectionEnd];

    /// <summary>Replaces everything and puts the caret at the end.</summary>
    public void Reset(string text)
    {
        Text = "";
        Caret = Anchor = 0;
        Insert(text);
    }

    /// <summary>Replaces the selection with a text, as much of it as there is room for.</summary>
    public void Insert(string text)
    {
        var rest = Text.Remove(SelectionStart, SelectionEnd - SelectionStart);
        var added = OnOneLine(text);
        var room = Math.Max(0, MaxLength - rest.Length);
        if (added.Length > room)
            added = added[..StartOfCharacter(added, room)];
        Text = rest.Insert(SelectionStart, added);
        Caret = Anchor = SelectionStart + added.Length;
    }

    public void Delete(bool forward, bool word)
    {
        if (!HasSelection)
            Anchor = Next(forward, word);
        Insert("");
    }

    public void Move(bool forward, bool word, bool select)
    {
        // An arrow key leaves a selection at the end it points to.
        if (HasSelection && !select && !word)
            MoveTo(forward ? SelectionEnd : SelectionStart, select);
        else
            MoveTo(Next(forward, word), select);
    }

    public void MoveTo(int place, bool select)
    {
        Caret = StartOfCharacter(Text, Math.Clamp(place, 0, Text.Length));
        if (!select)
            Anchor = Caret;
    }

    public void SelectAll() => (Anchor, Caret) = (0, Text.Length);

    public void SelectWord(int place)
    {
        (Anchor, Caret) = (place, place);
        while (Anchor > 0 && IsInWord(Text[Anchor - 1]))
            Anchor--;
        while (Caret < Text.Length && IsInWord(Text[Caret]))
            Caret++;
    }

    /// <summary>Line ends around the text are dropped: programs copy them along, and in a password nobody would see the blanks.</summary>
    private static string OnOneLine(string text) =>
        string.Concat(text.ReplaceLineEndings("\n").Trim('\n').Select(character => character is '\n' or '\t' ? ' ' : character)
            .Where(character => !char.IsControl(character)));

    /// <summary>The start of the visible character at a place in the text. An emoji consists of several, and is never cut in half.</summary>
    private static int StartOfCharacter(string text, int place)
    {
        var at = 0;
        while (at < text.Length)
        {
            var end = at + StringInfo.GetNextTextElementLength(text, at);
            if (end > place)
                break;
            at = end;
        }
        return at;
    }

    private int Next(bool forward, bool word) =>
        word ? WordEdge(Caret, forward)
        : forward ? Math.Min(Text.Length, Caret + StringInfo.GetNextTextElementLength(Text, Caret))
        : StartOfCharacter(Text, Math.Max(0, Caret - 1));

    /// <summary>The start of the word before a place, or the end of the one after it.</summary>
    private int WordEdge(int at, bool forward)
    {
        if (HidesWords)
            return forward ? Text.Length : 0;
        var step = forward ? 1 : -1;
        while (HasMore() && !IsInWord(Ahead()))
            at += step;
        while (HasMore() && IsInWord(Ahead()))
            at += step;
        return at;

        bool HasMore() => forward ? at < Text.Length : at > 0;

        char Ahead() => Text[forward ? at : at - 1];
    }

    private static bool IsInWord(char character) => char.IsLetterOrDigit(character)
        || char.GetUnicodeCategory(character) is UnicodeCategory.NonSpacingMark or UnicodeCategory.SpacingCombiningMark;
}
