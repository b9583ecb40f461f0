using Microsoft.Data.Sqlite;

namespace Tavorin.Zorvik.Service.Data;

/// <summary>
/// Whether the database can be written, judged by the last change. Damage counts until the service is started anew, because it only shows in
/// some of the changes.
/// </summary>
internal sealed class Condition
{
    private volatile string? problem, damage;

    /// <summary>Why it can't be written, in a sentence for everybody; null if it can.</summary>
    public string? Problem => damage ?? problem;

    public void NoteSaved() => problem = null;

    public void NoteFailed(Exception error)
    {
        switch (error)
        {
            case SqliteException { SqliteErrorCode: Database.Corrupt or Database.NoDatabase }:
                damage = "The database is damaged. Put a copy in its place.";
                break;
            case SqliteException { SqliteErrorCode: Database.Busy }:
                problem = "Another program has locked the database.";
                break;
            // The database has refused a row, so it works.
            case SqliteException { SqliteErrorCode: Database.Constraint }:
                break;
            case SqliteException or IOException or UnauthorizedAccessException:
                problem = "The database can't be written.";
                break;
        }
    }
}
