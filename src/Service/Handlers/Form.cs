using System.Net.Http.Headers;
using System.Text;

namespace Tavorin.Zorvik.Service.Handlers;

/// <summary>Reads a picture out of the form in which it is sent ("multipart/form-data").</summary>
internal static class Form
{
    /// <summary>
    /// How much of a form is read. An app's has two parts, with headers of some 200 bytes each. Headers with millions of parameters would take
    /// seconds, and hundreds of megabytes.
    /// </summary>
    private const int MostParts = 10, LongestHeaders = 4000;

    private static readonly byte[] EmptyLine = "\r\n\r\n"u8.ToArray();

    public static InlineObjectDTO Read(Request request)
    {
        var type = MediaTypeHeaderValue.Parse(request.ContentType ?? "");
        var boundary = type.Parameters.FirstOrDefault(parameter => parameter.Name == "boundary")?.Value
            ?? throw new FormatException("A picture is sent in a form.");
        var parts = Parts(request.Body, Encoding.ASCII.GetBytes($"\r\n--{boundary.Trim('"')}"));
        return new InlineObjectDTO(
            parts.TryGetValue("file", out var file) ? new MemoryStream(file) : null,
            parts.TryGetValue("fileContext", out var context) ? Encoding.UTF8.GetString(context) : null);
    }

    /// <summary>Finds the parts between the boundaries: each has headers, an empty line, and the content.</summary>
    private static Dictionary<string, byte[]> Parts(byte[] body, byte[] boundary)
    {
        var parts = new Dictionary<string, byte[]>();
        // Only the first boundary doesn't follow the end of a line, so a line end is added before it.
        ReadOnlySpan<byte> rest = [.. "\r\n"u8, .. body];
        var next = rest.IndexOf(boundary);
        for (var i = 0; i < MostParts && next >= 0; i++)
        {
            rest = rest[(next + boundary.Length)..];
            next = rest.IndexOf(boundary);
            var part = rest[..Math.Max(next, 0)];
            if (part[..Math.Min(part.Length, LongestHeaders)].IndexOf(EmptyLine) is >= 0 and var headersEnd)
                parts[NameIn(Encoding.UTF8.GetString(part[..headersEnd]))] = part[(headersEnd + EmptyLine.Length)..].ToArray();
        }
        return parts;
    }

    private static string NameIn(string headers)
    {
        const string Header = "Content-Disposition:";
        var line = headers.Split("\r\n").FirstOrDefault(line => line.StartsWith(Header, StringComparison.OrdinalIgnoreCase))
            ?? throw new FormatException("A part of the form has no name.");
        return ContentDispositionHeaderValue.Parse(line[Header.Length..]).Name?.Trim('"') ?? "";
    }
}
