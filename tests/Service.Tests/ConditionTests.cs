using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Service.Data;

namespace Tavorin.Zorvik.Service.Tests;

public sealed class ConditionTests
{
    private readonly Condition condition = new();

    // Without a connection, nothing else has loaded SQLite yet, which explains its error codes.
    static ConditionTests() => SQLitePCL.Batteries_V2.Init();

    [Theory]
    [InlineData(5, "Another program has locked the database.")]
    [InlineData(13, "The database can't be written.")]
    public void The_log_tells_in_one_sentence_that_nothing_can_be_saved_and_in_another_that_it_can_again(int code, string problem)
    {
        var lines = LogOf(code, code, code, null, null);
        Assert.Null(condition.Problem);
        Assert.Collection(
            lines,
            line => Assert.Matches($@"^{problem} \([a-z ]+\)$", line),
            line => Assert.Equal("The database can be written again.", line));
    }

    [Fact]
    public void The_log_tells_of_a_full_disk_also_if_the_database_is_damaged()
    {
        Assert.Equal(["The database is damaged", "The database can't be written", "The database can be written again"],
            LogOf(11, 13, 11, 13, null).Select(line => line.Split('.')[0]));
        Assert.StartsWith("The database is damaged.", condition.Problem);
    }

    /// <summary>What is logged after changes that have failed with these error codes of SQLite, or were saved.</summary>
    private List<string> LogOf(params int?[] changes)
    {
        // Other tests write to the same log, on other threads.
        var (lines, thread) = (new List<string>(), Environment.CurrentManagedThreadId);
        using var log = Log.Listen(entry => lines.AddRange(Environment.CurrentManagedThreadId == thread ? [entry.Message] : []));
        foreach (var change in changes)
        {
            if (change is { } code)
                condition.NoteFailed(new SqliteException("No.", code), "A request has failed");
            else
                condition.NoteSaved();
        }
        return lines;
    }
}
