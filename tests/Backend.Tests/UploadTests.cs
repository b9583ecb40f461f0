/*
 * Tests the upload of a user's picture as a multipart form, by looking at the request text that a
 * Recorder notes. One test sends a stream from memory and compares the whole body; the other uses
 * a file on disk, first empty and then filled.
 */
using System.Net;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Tests;

public class UploadTests
{
    [Fact]
    public async Task A_picture_is_sent_as_a_form_with_the_file_before_its_description()
    {
        var backend = new Recorder { Reply = _ => (HttpStatusCode.OK, """{"mediaId":5}""") };
        // A MemoryStream has no file name, so the form carries the placeholder name expected
        // below.
        var asset = await backend.Client().Call(UserApi.PutUserPicture.With(42, new(new MemoryStream("JPEG"u8.ToArray()), "{}")));

        // The Recorder puts the body right after the content type, so the first piece also ends
        // with the opening boundary. That last word separates the parts, and with "--" added it
        // closes the form.
        var sent = Assert.Single(backend.Requests).Split("\r\n");
        Assert.StartsWith("PUT /user/42/picture - application/json multipart/form-data; boundary=", sent[0]);
        Assert.Equal(
            [
                "Content-Type: application/octet-stream",
                """Content-Disposition: form-data; name="file"; filename="no_file_name_provided" """.TrimEnd(),
                "", "JPEG", sent[0].Split(' ')[^1],
                "Content-Type: text/plain; encoding=utf-8",
                """Content-Disposition: form-data; name="fileContext" """.TrimEnd(),
                "", "{}", sent[0].Split(' ')[^1] + "--",
            ],
            sent[1..]);
        Assert.Equal(5, asset.MediaId);
    }

    [Fact]
    public async Task A_file_on_disk_gives_its_name_and_an_empty_one_is_not_sent()
    {
        var backend = new Recorder();
        var path = Path.GetTempFileName();
        try
        {
            // The temporary file starts with 0 bytes, and the call throws before anything is sent.
            // The block closes the file before it is written to.
            await using (var empty = File.OpenRead(path))
                await Assert.ThrowsAsync<ArgumentException>(() => backend.Client().Call(UserApi.PutUserPicture.With(42, new(empty, "{}"))));
            Assert.Empty(backend.Requests);

            await File.WriteAllTextAsync(path, "JPEG");
            await using var file = File.OpenRead(path);
            await backend.Client().CallWithHttpInfo(UserApi.PutUserPicture.With(42, new InlineObjectDTO(file, null)));
            // Only the file's name is sent, without its directory.
            Assert.Contains($"filename=\"{Path.GetFileName(path)}\"", Assert.Single(backend.Requests));
        }
        finally
        {
            File.Delete(path);
        }
    }
}
