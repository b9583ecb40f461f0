/*
 * Turns the argument of a request into bytes and a matching content type. The public Of chooses by
 * the value's runtime type: null gives the caller's substitute text, an InlineObjectDTO goes to
 * the private overload that builds a multipart form, and anything else is written as JSON.
 */
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>The body of a request. It is made only once, since the request may have to be sent twice.</summary>
internal sealed record RequestBody(byte[] Bytes, string ContentType)
{
    private static readonly RequestBody Empty = new([], "application/json");

    public static RequestBody Of(object? value, string inPlaceOfNull)
    {
        try
        {
            return value switch
            {
                null => Empty with { Bytes = Encoding.UTF8.GetBytes(inPlaceOfNull) },
                InlineObjectDTO form => Of(form),
                _ => Empty with { Bytes = RecordJson.Write(value) },
            };
        }
        catch (Exception error) when (error is JsonException or NotSupportedException)
        {
            // Only failures to write JSON become an ApiException; the ArgumentException that Part
            // throws for an empty part reaches the caller unchanged.
            throw new ApiException(500, error.Message);
        }
    }

    private static RequestBody Of(InlineObjectDTO form)
    {
        using var parts = new MultipartFormDataContent();
        if (form.File is { } file)
        {
            var bytes = new MemoryStream();
            file.CopyTo(bytes);
            var name = file is FileStream onDisk ? Path.GetFileName(onDisk.Name) : "no_file_name_provided";
            parts.Add(Part("file", bytes.ToArray(), "application/octet-stream", name));
        }
        if (form.FileContext is { } context)
            parts.Add(Part("fileContext", Encoding.UTF8.GetBytes(context), "text/plain; encoding=utf-8"));
        // The content type carries the boundary that separates the parts, so it must come from the
        // same object as the bytes. A form with neither file nor context gives zero bytes labelled
        // as JSON.
        return parts.Any()
            ? new RequestBody(parts.ReadAsByteArrayAsync().GetAwaiter().GetResult(), $"{parts.Headers.ContentType}")
            : Empty;
    }

    private static ByteArrayContent Part(string name, byte[] bytes, string contentType, string? fileName = null)
    {
        // A file or context that is present but has no bytes is refused, whereas one that is null
        // is left out.
        if (bytes.Length == 0)
            throw new ArgumentException($"The part \"{name}\" of the form is empty.");
        var part = new ByteArrayContent(bytes);
        part.Headers.ContentType = MediaTypeHeaderValue.Parse(contentType);
        part.Headers.ContentDisposition = new ContentDispositionHeaderValue("form-data") { Name = $"\"{name}\"" };
        if (fileName is not null)
            part.Headers.ContentDisposition.FileName = $"\"{fileName}\"";
        return part;
    }
}
