namespace Tavorin.Nimbrel.Json;

/// <summary>
/// A node of a small JSON tree, with which phrase files are read. It prints without blanks, with the members in the order
/// in which they were added. It doesn't escape texts, so it can't hold what people type, which may contain quotes.
/// </summary>
public sealed partial class JSONObject
{
    /// <summary>Deeper levels aren't read or printed, since they would exhaust the stack.</summary>
    private const int DeepestLevel = 100;

    private readonly List<JSONObject> list = [];
    private readonly List<string> keys = [];

    /// <summary>An empty node; the first field makes it an object.</summary>
    public JSONObject()
    {
    }

    /// <summary>Reads a text. A malformed one is read as far as possible, without an exception.</summary>
    /// <param name="text">The text; null counts as empty.</param>
    /// <param name="maxDepth">The levels below this node that are read. What lies deeper is left out.</param>
    /// <param name="strict">Whether anything but an object or an array counts as null, such as a web page that came in place of a file.</param>
    public JSONObject(string? text, int maxDepth = DeepestLevel, bool strict = false)
    {
        if (strict && text.AsSpan().Trim(Whitespace) is not ([] or ['[' or '{', ..]))
            Log.Warning("Improper (strict) JSON formatting.  First character must be [ or {");
        else
            Read(text, Math.Min(maxDepth, DeepestLevel));
    }

    public enum Type
    {
        NULL,
        STRING,
        NUMBER,
        OBJECT,
        ARRAY,
        BOOL,
    }

    public Type Kind { get; private set; }

    /// <summary>The content of a string, including its backslashes; null for every other kind.</summary>
    public string? Text { get; private set; }

    public float Number { get; private set; }

    public bool Bool { get; private set; }

    public bool IsArray => Kind == Type.ARRAY;

    /// <summary>The elements of an array, or the values of an object's members.</summary>
    public IReadOnlyList<JSONObject> Elements => list;

    /// <summary>The members of an object in their order. A name may occur twice.</summary>
    public IEnumerable<(string Name, JSONObject Value)> Members => keys.Zip(list);

    public JSONObject? this[string name] => GetField(name);

    public static JSONObject Create(float value) => new() { Kind = Type.NUMBER, Number = value };

    public static JSONObject CreateStringObject(string? text) => new() { Kind = Type.STRING, Text = text };

    public void AddField(string name, float value) => AddField(name, Create(value));

    public void AddField(string name, string? text) => AddField(name, CreateStringObject(text));

    /// <summary>Adds a member, also when there is one of that name. The elements of an array become members named by their places.</summary>
    public void AddField(string name, JSONObject value)
    {
        if (IsArray)
            keys.AddRange(list.Select((_, index) => $"{index}"));
        Kind = Type.OBJECT;
        keys.Add(name);
        list.Add(value);
    }

    /// <summary>The first member of exactly that name; null if there is none.</summary>
    public JSONObject? GetField(string name) => HasField(name) ? list[keys.IndexOf(name)] : null;

    public bool HasField(string name) => keys.Contains(name);
}
