using System.Globalization;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App.Play;

/// <summary>Saves which game the user is playing online. If the next start still finds the game, it was broken off by the app's end.</summary>
/// <param name="preferences">Keeps the note.</param>
/// <param name="server">The address of the server that knows the user; null for the backend within the app.</param>
public sealed class PlayedOnline(Preferences preferences, string? server = null)
{
    /// <summary>Each server has a note of its own, because all of them give the same numbers to their first users.</summary>
    private readonly string key = StorageManager.KeyOf("played_online", server);

    /// <summary>Version 1.3 takes all of the other note for the game's code, and the user may start that again.</summary>
    private readonly string unratedKey = StorageManager.KeyOf("played_unrated", server);

    /// <summary>Called when a game has begun. Until then, a user can leave the table without having left a game.</summary>
    public void Note(long userId, string gameCode, bool isRated)
    {
        preferences.Set(unratedKey, !isRated);
        preferences.Set(key, Write(userId, gameCode));
    }

    /// <summary>Called when the game is over or the user has left it, so that the app's end can't break it off any more.</summary>
    public void Forget() => preferences.Remove(key);

    /// <summary>Whether the app has ended while the user was playing.</summary>
    public bool Has(long userId) => preferences.Get(key, "").StartsWith(Write(userId, ""), StringComparison.Ordinal);

    /// <summary>
    /// The code of the game that the user was playing when the app ended, and whether it can change the rating; null if there was none. Only the
    /// first call tells it.
    /// </summary>
    public (string Code, bool IsRated)? Take(long userId)
    {
        if (!Has(userId))
            return null;
        var note = preferences.Get(key, "");
        Forget();
        return (note[Write(userId, "").Length..], !preferences.Get(unratedKey, false));
    }

    private static string Write(long userId, string gameCode) => string.Create(CultureInfo.InvariantCulture, $"{userId} {gameCode}");
}
