using System.Globalization;
using System.Security.Cryptography;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// What is kept of a password: "rounds.salt.hash". It takes a tenth of a second to make, or to try one on, so only a few are made at
/// a time, and the other processors stay free for everybody else.
/// </summary>
/// <param name="rounds">How much work a new password's hash takes. A hash that is kept names its own number.</param>
internal sealed class Passwords(int rounds)
{
    private const int Length = 32;
    private const int MostWaiting = 30, MostFromOneAddress = 10;

    /// <summary>What is tried on where there is no password, to take the same time.</summary>
    private readonly string nobody = Text(rounds, new byte[16], new byte[Length]);

    private readonly SemaphoreSlim places = new(Math.Max(1, Environment.ProcessorCount / 4));

    /// <summary>Where those who wait come from.</summary>
    private readonly List<string?> waiting = [];

    public string Hash(Call call, string password)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        return Text(rounds, salt, Hash(call, password, salt, rounds));
    }

    public bool IsRight(Call call, string password, string? kept)
    {
        var parts = (kept ?? nobody).Split('.');
        var hash = Hash(call, password, Convert.FromBase64String(parts[1]), int.Parse(parts[0], CultureInfo.InvariantCulture));
        return CryptographicOperations.FixedTimeEquals(hash, Convert.FromBase64String(parts[2])) && kept is not null;
    }

    private static string Text(int rounds, byte[] salt, byte[] hash) => $"{rounds}.{Convert.ToBase64String(salt)}.{Convert.ToBase64String(hash)}";

    private byte[] Hash(Call call, string password, byte[] salt, int work)
    {
        var address = call.Request.Sender;
        lock (waiting)
        {
            if (waiting.Count >= MostWaiting || waiting.Count(other => other == address) >= MostFromOneAddress)
                throw new Refusal("BUSY", "Too many people sign in at the moment.");
            waiting.Add(address);
        }
        try
        {
            places.Wait();
            try
            {
                return Rfc2898DeriveBytes.Pbkdf2(password, salt, work, HashAlgorithmName.SHA512, Length);
            }
            finally
            {
                places.Release();
            }
        }
        finally
        {
            lock (waiting)
                waiting.Remove(address);
        }
    }
}
