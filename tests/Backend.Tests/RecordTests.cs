/*
 * Checks three small value types without a backend: the length of a played game, the catalog path
 * for a platform, and the lookup of rule settings by game key. The tests share no fields; the
 * platform test also listens to the log while it asks for a path.
 */
using System.Collections.Concurrent;
using Tavorin.Nimbrel.Engine;

namespace Tavorin.Zorvik.Backend.Tests;

public class RecordTests
{
    [Fact]
    public void A_game_lasts_from_its_start_to_its_end_if_it_had_both()
    {
        var start = new DateTime(2026, 5, 1, 12, 0, 0, DateTimeKind.Utc);

        Assert.Equal(1500, new GamePlayedInfo("SPADES", "finished", "win", start, start.AddSeconds(1.5)).Duration);
        // A start left at default counts as missing, so the result is 0 and not the time since
        // year 1.
        Assert.Equal(0, new GamePlayedInfo("SPADES", "disconnected", "loss", default, start).Duration);
    }

    [Theory]
    [InlineData("android", "a", 0)]
    [InlineData("ios", "i", 0)]
    [InlineData("osx", "o", 0)]
    [InlineData("linux", "l", 0)]
    [InlineData("windows", "w", 0)]
    [InlineData("editor", "o", 1)]
    [InlineData("toaster", "o", 1)]
    public void A_platform_without_catalogs_takes_those_of_osx_and_says_so(string platform, string path, int warnings)
    {
        // Other tests write to the same log at the same time.
        var logged = new ConcurrentQueue<LogEntry>();
        using (Log.Listen(entry => logged.Enqueue(entry)))
            Assert.Equal(path, new MainRemoteContentCatalogPaths("a", "i", "o", "l", "w")[platform]);

        // "linux" has its own path and logs nothing, while "toaster" takes "o" and is named in one
        // entry.
        Assert.Equal(warnings, logged.Count(entry => entry.Message.Contains(platform)));
    }

    [Fact]
    public void Only_games_with_an_entry_offer_rules_to_choose()
    {
        // An empty Value still counts as an entry; the key must match in case too.
        var container = new GameRuleSettingsContainer([new() { Key = "SPADES", Value = [] }]);

        Assert.True(container.HasSettings("SPADES"));
        Assert.False(container.HasSettings("spades"));
    }
}
