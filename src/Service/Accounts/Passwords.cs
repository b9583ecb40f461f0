using System.Globalization;
using System.Security.Cryptography;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>What is kept of a password: "rounds.salt.hash". It takes a tenth of a second to make, or to try one on.</summary>
internal static class Passwords
{
    private const int Rounds = 210_000;
    private const int Length = 32;

    public static string Hash(string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        return $"{Rounds}.{Convert.ToBase64String(salt)}.{Convert.ToBase64String(Hash(password, salt, Rounds))}";
    }

    public static bool IsRight(string password, string kept)
    {
        var parts = kept.Split('.');
        var hash = Hash(password, Convert.FromBase64String(parts[1]), int.Parse(parts[0], CultureInfo.InvariantCulture));
        return CryptographicOperations.FixedTimeEquals(hash, Convert.FromBase64String(parts[2]));
    }

    private static byte[] Hash(string password, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, rounds, HashAlgorithmName.SHA512, Length);
}
