using System.Security.Cryptography;
using System.Text;

namespace Tavorin.Nimbrel.Security;

/// <summary>
/// The encryption of credential files: AES-256 in CBC mode, written as Base64.
/// Existing files have to stay readable, so the results of these methods must never change.
/// </summary>
public static class Encrypt
{
    public static string EncryptString(string plainText, EncryptionSecret secret)
    {
        using var aes = Cipher(secret);
        return Convert.ToBase64String(aes.EncryptCbc(Encoding.UTF8.GetBytes(plainText), Vector(secret)));
    }

    /// <summary>Fails on text that is not Base64, and as a rule on text that was encrypted with another secret.</summary>
    public static string DecryptString(string cipherText, EncryptionSecret secret)
    {
        using var aes = Cipher(secret);
        return Encoding.UTF8.GetString(aes.DecryptCbc(Convert.FromBase64String(cipherText), Vector(secret)));
    }

    /// <summary>The SHA-1 digest in lower-case hexadecimal digits: a short name for a long text, no protection.</summary>
    public static string SimpleHash(string input) => Convert.ToHexStringLower(SHA1.HashData(Encoding.UTF8.GetBytes(input)));

    /// <summary>
    /// PBKDF1 with SHA-1 and 100 rounds gives 20 bytes; the other 12 come from the last but one round with a "1" before it.
    /// </summary>
    private static byte[] Key(string passPhrase)
    {
        var digest = Encoding.UTF8.GetBytes(passPhrase);
        for (var round = 1; round < 100; round++)
            digest = SHA1.HashData(digest);
        return [.. SHA1.HashData(digest), .. SHA1.HashData([(byte)'1', .. digest])[..12]];
    }

    private static Aes Cipher(EncryptionSecret secret)
    {
        var aes = Aes.Create();
        aes.Key = Key(secret.PassPhrase);
        return aes;
    }

    private static byte[] Vector(EncryptionSecret secret) => Encoding.UTF8.GetBytes(secret.Vector);
}
