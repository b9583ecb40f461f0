using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Nimbrel.Security;

/// <summary>
/// The secret that credential files are encrypted with: a pass phrase, and a vector of 16 ASCII characters.
/// A file can only be read with the secret that it was written with.
/// </summary>
public sealed class EncryptionSecret(string passPhrase, string vector)
{
    private const string Characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

    /// <summary>Two files that are saved at the same time get the same new secret.</summary>
    private static readonly Lock Turn = new();

    public string PassPhrase { get; } = passPhrase;

    public string Vector { get; } = vector;

    /// <summary>
    /// Reads the secret from its settings file, {"passPhrase": "...", "vector": "..."}.
    /// If there is no such file, it makes a new secret and saves it there, readable only for the current user.
    /// </summary>
    /// <exception cref="IOException">There is a file, but it can't be opened. A new secret would lock the user out for good.</exception>
    /// <exception cref="UnauthorizedAccessException">The same, for want of rights.</exception>
    public static EncryptionSecret Load(string path)
    {
        using var turn = Turn.EnterScope();
        var made = new EncryptionSecret(RandomNumberGenerator.GetString(Characters, 32), RandomNumberGenerator.GetString(Characters, 16));
        var file = new SavedFile(path);
        var content = file.Read();
        if (content is not null && Read(content) is { } known)
            return known;
        try
        {
            if (content is not null)
            {
                Log.Warning(
                    $"The encryption settings were damaged, so people have to sign in anew; what was left of them is in {file.PutAside()}.");
            }
            Write(path, made);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The encryption settings cannot be kept in {path}, so people have to sign in anew at every start: {error.Message}");
        }
        return made;
    }

    private static EncryptionSecret? Read(byte[] content)
    {
        try
        {
            var read = JsonSerializer.Deserialize<EncryptionSecret>(content, JsonSerializerOptions.Web);
            return read is { PassPhrase.Length: > 0, Vector.Length: 16 } && Ascii.IsValid(read.Vector) ? read : null;
        }
        catch (JsonException)
        {
            return null;
        }
    }

    private static void Write(string path, EncryptionSecret secret)
    {
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        using var file = new FileStream(path, options);
        JsonSerializer.Serialize(file, secret, JsonSerializerOptions.Web);
        // What is encrypted with the secret is lost without it, also after a power failure.
        file.Flush(flushToDisk: true);
    }
}
