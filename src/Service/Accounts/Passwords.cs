using System.Globalization;
using System.Security.Cryptography;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Makes and checks the hashes of passwords, stored as "rounds.salt.hash". Either takes a tenth of a second.</summary>
/// <param name="rounds">How much work a new hash takes. A stored hash contains its own number.</param>
internal sealed class Passwords(int rounds)
{
    private const int Length = 32;

    /// <summary>Checked if there is no password, so that the answer takes the same time.</summary>
    private readonly string dummy = Text(rounds, new byte[16], new byte[Length]);

    public string Hash(string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        return Text(rounds, salt, Hash(password, salt, rounds));
    }

    public bool IsRight(string password, string? kept)
    {
        var parts = (kept ?? dummy).Split('.');
        var hash = Hash(password, Convert.FromBase64String(parts[1]), int.Parse(parts[0], CultureInfo.InvariantCulture));
        return CryptographicOperations.FixedTimeEquals(hash, Convert.FromBase64String(parts[2])) && kept is not null;
    }

    private static string Text(int rounds, byte[] salt, byte[] hash) => $"{rounds}.{Convert.ToBase64String(salt)}.{Convert.ToBase64String(hash)}";

    private static byte[] Hash(string password, byte[] salt, int work) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, work, HashAlgorithmName.SHA512, Length);
}
