using System.Data.Common;
using Microsoft.Extensions.Hosting;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>
/// Reads the database, and brings its tables up to date, when this server has its port. If the port is taken, an older version may still use
/// the same tables. Requests that come meanwhile wait.
/// </summary>
internal sealed class Opening(ZorvikService service, string folder) : IHostedService
{
    private readonly TaskCompletionSource done = new(TaskCreationOptions.RunContinuationsAsynchronously);

    public Task Done => done.Task;

    public Task StartAsync(CancellationToken cancellationToken)
    {
        try
        {
            service.CheckDatabase();
        }
        catch (Exception error) when (error is DbException or IOException or UnauthorizedAccessException)
        {
            throw new InvalidOperationException($"{error.Message} (--data chooses another folder than {folder}.)", error);
        }
        done.SetResult();
        return Task.CompletedTask;
    }

    public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
}
