using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace Tavorin.Nimbrel.Security;

/// <summary>
/// The secret that credential files are encrypted with: a pass phrase, and a vector of 16 ASCII characters.
/// A file can only be read with the secret that it was written with.
/// </summary>
public sealed class EncryptionSecret(string passPhrase, string vector)
{
    private const string Characters = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

    public string PassPhrase { get; } = passPhrase;

    public string Vector { get; } = vector;

    /// <summary>
    /// Reads the secret from its settings file, {"passPhrase": "...", "vector": "..."}.
    /// If there is no such file, it makes a new secret and saves it there, readable only for the current user.
    /// </summary>
    public static EncryptionSecret Load(string path)
    {
        var made = new EncryptionSecret(RandomNumberGenerator.GetString(Characters, 32), RandomNumberGenerator.GetString(Characters, 16));
        try
        {
            if (File.Exists(path))
            {
                if (Read(path) is { } known)
                    return known;
                var aside = path + ".damaged";
                File.Move(path, aside, overwrite: true);
                Log.Warning($"The encryption settings were damaged, so people have to sign in anew; what was left of them is in {aside}.");
            }
            Write(path, made);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Warning($"The encryption settings cannot be kept in {path}, so people have to sign in anew at every start: {error.Message}");
        }
        return made;
    }

    private static EncryptionSecret? Read(string path)
    {
        try
        {
            var read = JsonSerializer.Deserialize<EncryptionSecret>(File.ReadAllBytes(path), JsonSerializerOptions.Web);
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
    }
}
