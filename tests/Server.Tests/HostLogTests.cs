/*
 * Checks which entries of the program's own logs HostLog hands to the loggers of the host, and how
 * they are written there. The test object is itself a logger provider: it joins the server's
 * factory, and its Writers add each entry to one list as level, category and text. Entries are
 * passed on only while a HostLog exists, so each test logs inside its using block and compares the
 * list afterwards.
 */
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Logging;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server.Tests;

/// <summary>These tests run alone, because all tests write to the same log.</summary>
[CollectionDefinition(nameof(HostLogTests), DisableParallelization = true)]
[Collection(nameof(HostLogTests))]
public sealed class HostLogTests : ILoggerProvider
{
    private readonly List<string> written = [];

    [Theory]
    [InlineData("", "Error Zorvik: The disk is full")]
    [InlineData("Zorvik.Rooms", "Information Zorvik.Rooms: For matchID {0}: Ann is here", "Error Zorvik: The disk is full")]
    [InlineData("Zorvik.Moves", "Information Zorvik.Moves: For matchID {0}: Ann has the queen", "Error Zorvik: The disk is full")]
    public async Task Players_who_join_and_their_moves_are_logged_only_on_request(string request, params string[] lines)
    {
        // For "Zorvik.Rooms" this yields --Logging:LogLevel:Zorvik.Rooms=Information. Without a
        // request the host keeps its usual levels, and only the error is written.
        string[] options = request.Length == 0 ? [] : [$"--Logging:LogLevel:{request}=Information"];
        await using var server = BackendHost.Create(["--only", "games", "--port", "0", .. options]);
        var factory = server.Services.GetRequiredService<ILoggerFactory>();
        factory.AddProvider(this);
        var match = Guid.NewGuid();
        using (new HostLog(factory))
        {
            NetworkLogger.Log(match, "Ann is here");
            // The moves are offered only if IsRead says that somebody wants them, so this case
            // depends on the level as well.
            var game = new ServerFlowLogger(match);
            if (game.IsRead)
                game.Info("Ann has the queen");
            Log.Error("The disk is full");
        }
        Log.Error("This is no longer the host's business");
        // Compares the whole list in order, so an entry too many fails as well, such as the one
        // after the HostLog was disposed.
        Assert.Equal(lines.Select(line => string.Format(line, match)), written);
    }

    [Fact]
    public async Task A_warning_about_the_links_in_letters_is_written_like_all_others()
    {
        var folder = Directory.CreateTempSubdirectory("letters").FullName;
        await using var server = BackendHost.Create(
            ["--urls", "http://127.0.0.1:0", "--only", "backend", "--outbox", folder], new ServiceSettings(folder));
        var factory = server.Services.GetRequiredService<ILoggerFactory>();
        factory.AddProvider(this);
        // The warning is logged during the start, so the HostLog must be there before.
        using (new HostLog(factory))
            await server.StartAsync(TestContext.Current.CancellationToken);
        Assert.Contains(written, line => line.StartsWith("Warning Zorvik: The links in letters lead to http://localhost:8080/"));
    }

    public ILogger CreateLogger(string categoryName) => new Writer(categoryName, written);

    public void Dispose()
    {
    }

    private sealed class Writer(string category, List<string> written) : ILogger
    {
        public IDisposable? BeginScope<TState>(TState state)
            where TState : notnull => null;

        /// <summary>
        /// Accepts all levels, so that what is missing from the list was held back by the host's
        /// settings and not here.
        /// </summary>
        public bool IsEnabled(Microsoft.Extensions.Logging.LogLevel logLevel) => true;

        public void Log<TState>(
            Microsoft.Extensions.Logging.LogLevel logLevel, EventId eventId, TState state, Exception? exception,
            Func<TState, Exception?, string> formatter) => written.Add($"{logLevel} {category}: {formatter(state, exception)}");
    }
}
