using System.Buffers.Text;
using System.Security.Cryptography;
using System.Text;

namespace Tavorin.Zorvik.Backend;

/// <summary>Signs texts with the password that the backend shares with its game servers. Without the password, a signature can't be made.</summary>
internal static class Signature
{
    public static string Of(string text, string password) =>
        Base64Url.EncodeToString(HMACSHA256.HashData(Encoding.UTF8.GetBytes(password), Encoding.UTF8.GetBytes(text)));

    public static bool IsValid(string signature, string text, string password) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(signature), Encoding.UTF8.GetBytes(Of(text, password)));
}
