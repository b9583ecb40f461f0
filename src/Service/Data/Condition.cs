using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// Whether the database can be written, judged by the last change. Damage counts until the service is started anew, because it only shows in
/// some of the changes.
/// </summary>
internal sealed class Condition
{
    public const string Locked = "Another program has locked the database.";

    private string? problem, damage;

    /// <summary>Why it can't be written, in a sentence for everybody; null if it can.</summary>
    public string? Problem => Volatile.Read(ref damage) ?? Volatile.Read(ref problem);

    /// <summary>Whether the last change couldn't be saved, such as on a full disk. Damage doesn't count.</summary>
    public bool IsStuck => Volatile.Read(ref problem) is not null;

    public void NoteSaved()
    {
        if (Interlocked.Exchange(ref problem, null) is not null)
            Log.Info("The database can be written again.");
    }

    /// <summary>Logs a failure. A problem that the host can solve is logged in a plain sentence, and only when it begins.</summary>
    /// <param name="error">The failure.</param>
    /// <param name="what">What has failed, for the log.</param>
    public void NoteFailed(Exception error, string what)
    {
        switch (error)
        {
            case SqliteException { SqliteErrorCode: Database.Corrupt or Database.NoDatabase }:
                Begin(ref damage, "The database is damaged. Put a copy in its place.", error);
                break;
            case SqliteException { SqliteErrorCode: Database.Busy }:
                Begin(ref problem, Locked, error);
                break;
            // The database has refused a row or a query, so it works.
            case SqliteException { SqliteErrorCode: Database.Constraint or Database.Mistake }:
            case not (SqliteException or IOException or UnauthorizedAccessException):
                Log.Exception(error, what);
                break;
            default:
                Begin(ref problem, "The database can't be written.", error);
                break;
        }
    }

    private static void Begin(ref string? known, string sentence, Exception error)
    {
        if (Interlocked.Exchange(ref known, sentence) == sentence)
            return;
        var reason = error is SqliteException { SqliteErrorCode: var code } ? raw.sqlite3_errstr(code).utf8_to_string() : error.Message;
        Log.Error($"{sentence} ({reason})");
    }
}
