using System.Text;
using System.Text.Json;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>Reads JSON files that the operator has written. Where they are no JSON, it tells so in plain words.</summary>
internal static class HostFile
{
    /// <summary>Files that only the service reads may have comments, and a comma after the last item.</summary>
    public static readonly JsonDocumentOptions Lenient = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>
    /// Yields the JSON in plain UTF-8. Windows PowerShell, for one, writes other encodings, with a mark at the beginning that names them.
    /// </summary>
    /// <param name="file">The file as it stands.</param>
    /// <param name="isForApps">Whether apps load the file, too. They can read only plain UTF-8.</param>
    /// <exception cref="JsonException">It has the line of the mistake. The message says what to do there.</exception>
    public static byte[] Read(byte[] file, bool isForApps = false)
    {
        using var reader = new StreamReader(new MemoryStream(file));
        var text = reader.ReadToEnd();
        var json = Encoding.UTF8.GetBytes(text);
        // The parser counts other ends of lines only in comments.
        text = text.Replace("\r\n", "\n").Replace('\r', '\n');
        // This sign stands for what the encoding doesn't have.
        if (text.IndexOf('\uFFFD') is >= 0 and var lost)
        {
            throw MistakeAt(
                "Save the file as UTF-8. Otherwise a letter gets lost here", text.AsSpan(0, lost).Count('\n'), text[lost..].Split('\n')[0]);
        }
        if (isForApps && !json.AsSpan().SequenceEqual(file))
            throw new JsonException("Save the file as UTF-8 without BOM. Otherwise apps can't read it.");
        try
        {
            JsonDocument.Parse(text, isForApps ? default : Lenient).Dispose();
            return json;
        }
        catch (JsonException error) when (error is { LineNumber: { } number, BytePositionInLine: { } position })
        {
            var line = Encoding.UTF8.GetBytes(text.Split('\n')[number]);
            throw MistakeAt(
                position > 0 && line[position - 1] == '\\'
                    ? "Write \"/\" in a path, and \"\\\\\" for any other \"\\\", such as the one before this"
                    : "A comma, a bracket or a straight quote (\") is missing or too many, here or just before",
                number, Encoding.UTF8.GetString(line.AsSpan((int)position)));
        }
    }

    private static JsonException MistakeAt(string words, long line, string rest)
    {
        const int Longest = 30;
        var place = rest.Trim() is { Length: > 0 } text ? text[..Math.Min(text.Length, Longest)] : "the end of the line";
        return new JsonException($"{words}: {place}", null, line, null);
    }
}
