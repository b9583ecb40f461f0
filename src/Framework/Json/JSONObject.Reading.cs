/*
 * Fills a node from text by recursion over spans. Read decides the kind of a single value; for an
 * object or array, ReadParts cuts out the pieces and lets a new node Read each of them with one
 * level fewer. Text that Read can't recognise leaves its node NULL.
 */
using System.Globalization;

namespace Tavorin.Nimbrel.Json;

public sealed partial class JSONObject
{
    private const string Whitespace = " \r\n\t";

    private void Read(ReadOnlySpan<char> text, int levels)
    {
        text = text.Trim(Whitespace);
        if (text.IsEmpty || Is(text, "null"))
            return;

        // The order counts: a quoted "NaN" must be tried as a special number before the test for
        // strings, which would take it by its first quote. A lone quote becomes the empty text, as
        // it has no second character to cut off.
        if (Is(text, "true") || Is(text, "false"))
            (Kind, Bool) = (Type.BOOL, Is(text, "true"));
        else if (IsSpecialNumber(text, out var number))
            (Kind, Number) = (Type.NUMBER, number);
        else if (text[0] == '"')
            (Kind, Text) = (Type.STRING, text.Length > 1 ? text[1..^1].ToString() : "");
        else if (text[0] is '[' or '{')
            ReadParts(text, levels);
        else if (float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out number))
            (Kind, Number) = (Type.NUMBER, number);
        else
            // The text isn't logged, since it may be part of a password.
            Log.Warning($"improper JSON formatting: {text.Length} characters are no value.");
    }

    private static bool Is(ReadOnlySpan<char> text, string word) => text.Equals(word, StringComparison.OrdinalIgnoreCase);

    private static bool IsSpecialNumber(ReadOnlySpan<char> text, out float number)
    {
        foreach (var special in SpecialNumbers)
        {
            number = special.Value;
            if (text.SequenceEqual(special.Quoted))
                return true;
        }
        number = 0;
        return false;
    }

    /// <summary>
    /// Cuts an array or object at its own commas and reads each piece. Existing files hold texts that were never escaped.
    /// How they are read depends on each step of this method, so a stray quote or bracket must be treated as it is now.
    /// </summary>
    private void ReadParts(ReadOnlySpan<char> text, int levels)
    {
        // Set before the depth check, so an array that lies too deep is still an array, but
        // without elements.
        Kind = text[0] == '{' ? Type.OBJECT : Type.ARRAY;
        if (levels <= 0)
        {
            Log.Warning("reached max depth!");
            return;
        }

        var (start, depth, name) = (1, 0, "");
        var (inQuotes, inValue) = (false, false);
        for (var i = 1; i < text.Length; i++)
        {
            var c = text[i];
            // The character after a backslash is skipped, so an escaped quote doesn't end a text.
            if (c == '\\')
                i++;
            if (c == '\\' || Whitespace.Contains(c))
                continue;

            var ownMember = depth == 0 && Kind == Type.OBJECT;
            if (c == '"')
            {
                inQuotes = !inQuotes;
                if (ownMember && inQuotes)
                    start = i;
                else if (ownMember && !inValue)
                    name = text[(start + 1)..i].ToString();
            }
            if (inQuotes)
                continue;

            if (ownMember && c == ':')
                (start, inValue) = (i + 1, true);
            if (c is '[' or '{')
                depth++;
            else if (c is ']' or '}')
                depth--;
            // Only a comma at depth 0 or the node's own closing bracket, which takes depth to -1,
            // ends a piece. In {"a":[1,2],"b":3} the comma after 1 is at depth 1 and is passed
            // over, so the first piece is [1,2].
            if (depth > 0 || (depth == 0 && c != ','))
                continue;

            var piece = text[start..i].Trim(Whitespace);
            if (!piece.IsEmpty)
            {
                // Names and values share their index, so a name is added only together with its
                // value.
                if (Kind == Type.OBJECT)
                    keys.Add(name);
                var part = new JSONObject();
                part.Read(piece, levels - 1);
                list.Add(part);
            }
            (start, inValue) = (i + 1, false);
        }
    }
}
