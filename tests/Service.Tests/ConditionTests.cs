using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Service.Data;

namespace Tavorin.Zorvik.Service.Tests;

public sealed class ConditionTests
{
    [Theory]
    [InlineData(5, "Another program has locked the database.")]
    [InlineData(13, "The database can't be written.")]
    public void The_log_tells_in_one_sentence_that_nothing_can_be_saved_and_in_another_that_it_can_again(int code, string problem)
    {
        // Without a connection, nothing else has loaded SQLite yet, which explains its error codes.
        SQLitePCL.Batteries_V2.Init();
        var condition = new Condition();
        // Other tests write to the same log, on other threads.
        var (lines, thread) = (new List<string>(), Environment.CurrentManagedThreadId);
        using (Log.Listen(entry => lines.AddRange(Environment.CurrentManagedThreadId == thread ? [entry.Message] : [])))
        {
            for (var i = 0; i < 3; i++)
                condition.NoteFailed(new SqliteException("No.", code), "A request has failed");
            condition.NoteSaved();
            condition.NoteSaved();
        }
        Assert.Null(condition.Problem);
        Assert.Collection(
            lines,
            line => Assert.Matches($@"^{problem} \([a-z ]+\)$", line),
            line => Assert.Equal("The database can be written again.", line));
    }
}
