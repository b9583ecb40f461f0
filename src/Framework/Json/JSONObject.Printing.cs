/*
 * Writes a tree of nodes as JSON text into one StringBuilder that the whole recursion shares.
 * Print sends objects and arrays to PrintParts, which calls Print again for each child one level
 * deeper; other kinds append their PrintedValue. The level sets the indentation and also stops the
 * recursion in a tree that is too deep.
 */
using System.Globalization;
using System.Text;

namespace Tavorin.Nimbrel.Json;

public sealed partial class JSONObject
{
    /// <summary>JSON has no digits for infinity and NaN, so they are written as these words.</summary>
    private static readonly SpecialNumber[] SpecialNumbers =
    [
        new("INFINITY", float.PositiveInfinity), new("NEGINFINITY", float.NegativeInfinity), new("NaN", float.NaN),
    ];

    public override string ToString() => ToString(pretty: false);

    /// <summary>Pretty means a line for each member, indented by tabs.</summary>
    public string ToString(bool pretty)
    {
        var printed = new StringBuilder();
        Print(printed, pretty, 0);
        return printed.ToString();
    }

    private void Print(StringBuilder printed, bool pretty, int level)
    {
        if (level > DeepestLevel)
        {
            Log.Warning("reached max depth!");
            return;
        }
        if (Kind is Type.OBJECT or Type.ARRAY)
            PrintParts(printed, pretty, level);
        else
            printed.Append(PrintedValue);
    }

    /// <summary>
    /// Compares with Equals because NaN == NaN is false, while NaN.Equals(NaN) is true. Other
    /// numbers use the invariant culture, so 0.5 has a point on every system.
    /// </summary>
    private string PrintedValue => Kind switch
    {
        Type.STRING => $"\"{Text}\"",
        Type.NUMBER => SpecialNumbers.FirstOrDefault(special => special.Value.Equals(Number)) is { } special
            ? $"\"{special.Word}\""
            : Number.ToString(CultureInfo.InvariantCulture),
        Type.BOOL => Bool ? "true" : "false",
        _ => "null",
    };

    private void PrintParts(StringBuilder printed, bool pretty, int level)
    {
        var isObject = Kind == Type.OBJECT;
        printed.Append(isObject ? '{' : '[');
        for (var i = 0; i < list.Count; i++)
        {
            if (i > 0)
                printed.Append(',');
            if (pretty)
                printed.Append('\n').Append('\t', level + 1);
            if (isObject)
                printed.Append('"').Append(keys[i]).Append("\":");
            list[i].Print(printed, pretty, level + 1);
        }
        // Without members the closing bracket follows at once, so an empty object is "{}" in
        // pretty text, too.
        if (pretty && list.Count > 0)
            printed.Append('\n').Append('\t', level);
        printed.Append(isObject ? '}' : ']');
    }

    private sealed record SpecialNumber(string Word, float Value)
    {
        public string Quoted { get; } = $"\"{Word}\"";
    }
}
