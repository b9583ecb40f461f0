using System.Globalization;
using System.Security.Cryptography;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>What is kept of a password: "rounds.salt.hash". It takes a tenth of a second to make, or to try one on.</summary>
/// <param name="rounds">How much work a new password's hash takes. A hash that is kept names its own number.</param>
internal sealed class Passwords(int rounds)
{
    private const int Length = 32;

    /// <summary>What is tried on where there is no password, to take the same time.</summary>
    private readonly string nobody = Text(rounds, new byte[16], new byte[Length]);

    public string Hash(string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        return Text(rounds, salt, Hash(password, salt, rounds));
    }

    public bool IsRight(string password, string? kept)
    {
        var parts = (kept ?? nobody).Split('.');
        var hash = Hash(password, Convert.FromBase64String(parts[1]), int.Parse(parts[0], CultureInfo.InvariantCulture));
        return CryptographicOperations.FixedTimeEquals(hash, Convert.FromBase64String(parts[2])) && kept is not null;
    }

    private static string Text(int rounds, byte[] salt, byte[] hash) => $"{rounds}.{Convert.ToBase64String(salt)}.{Convert.ToBase64String(hash)}";

    private static byte[] Hash(string password, byte[] salt, int work) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, work, HashAlgorithmName.SHA512, Length);
}
