using System.Data.Common;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Hosting;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Reads the database, and brings its tables up to date, when this server has its port. If the port is taken, an older version may still use
/// the same tables. Requests that come meanwhile wait.
/// </summary>
internal sealed class Opening(ZorvikService service, string folder) : IHostedService
{
    /// <summary>Error codes of SQLite.</summary>
    private const int ReadOnly = 8, CantOpen = 14, NoRoom = 4874;

    private readonly TaskCompletionSource done = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public Task Done => done.Task;

    public Task StartAsync(CancellationToken cancellationToken)
    {
        try
        {
            service.CheckDatabase();
            service.CheckNotices();
        }
        catch (Exception error) when (error is DbException or IOException or UnauthorizedAccessException)
        {
            throw new InvalidOperationException($"{error.Message} {FindRemedy(error)}".TrimEnd(), error);
        }
        done.SetResult();
        return Task.CompletedTask;
    }

    /// <summary>
    /// With another folder, the server would begin without any accounts. So that is no remedy where there is a database, or may be one: in a
    /// closed folder nothing can be seen.
    /// </summary>
    private string? FindRemedy(Exception error) =>
        error is UnauthorizedAccessException or SqliteException { SqliteErrorCode: ReadOnly or CantOpen }
            ? $"The folder {folder} and all files in it have to belong to the user who runs the server, which is \"{Environment.UserName}\"."
        : error is SqliteException { SqliteExtendedErrorCode: NoRoom } ? $"The disk with the folder {folder} is full."
        : !File.Exists(Path.Combine(folder, "backend.db")) ? $"--data chooses another folder than {folder}."
        : null;

    public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
}
