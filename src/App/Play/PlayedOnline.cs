using System.Globalization;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App.Play;

/// <summary>Notes on this device which game a user plays online. What is still noted at the next start ended with the app.</summary>
public sealed class PlayedOnline(Preferences preferences)
{
    private const string Key = "played_online";

    /// <summary>Notes a game until it is over or the result is disposed. If the latter happens because the app ends, the note stays.</summary>
    public IDisposable Note(long userId, string gameCode)
    {
        preferences.Set(Key, Write(userId, gameCode));
        return new Subscription(() =>
        {
            if (!GameLoop.Current.Quitting)
                Forget();
        });
    }

    /// <summary>The game is over, so nobody can leave it any more.</summary>
    public void Forget() => preferences.Remove(Key);

    /// <summary>The code of the game that a user was playing when the app ended; null if there was none. It is told once.</summary>
    public string? Take(long userId)
    {
        var note = preferences.Get(Key, "");
        if (!note.StartsWith(Write(userId, ""), StringComparison.Ordinal))
            return null;
        Forget();
        return note[Write(userId, "").Length..];
    }

    private static string Write(long userId, string gameCode) => string.Create(CultureInfo.InvariantCulture, $"{userId} {gameCode}");
}
