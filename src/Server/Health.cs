using System.Data.Common;
using System.Text.Encodings.Web;
using System.Text.Json;
using Microsoft.Extensions.Hosting;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Server;

/// <summary>Checks again and again whether this server can do its work, so that the operator notices a problem before the users do.</summary>
/// <param name="time">The clock.</param>
/// <param name="folders">The folders that the server writes to, by names that are public.</param>
/// <param name="service">The backend, which knows whether it can write its database; null if it is on another server.</param>
/// <param name="games">The game server, which checks its ports and its backend by itself.</param>
internal sealed class Health(TimeProvider time, IReadOnlyDictionary<string, string> folders, ZorvikService? service, GameServer? games)
    : BackgroundService
{
    private const int SecondsBetweenTries = 10;

    /// <summary>The free space that each folder must have.</summary>
    private const int Megabyte = 1 << 20;

    private static readonly JsonSerializerOptions Plain = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private volatile string[] full = [];

    /// <summary>Whether a backend without games of its own has no other game server, either. Everything but online games works then.</summary>
    private volatile bool lacksGameServer;

    /// <summary>Whether the database couldn't be written at the last try.</summary>
    private bool lacksDatabase;

    public Reply Reply
    {
        get
        {
            string[] problems =
            [
                .. full.Select(name => $"{name} can't be written."),
                .. new[] { service?.Problem }.OfType<string>(),
                .. games?.Problems ?? [],
            ];
            return problems.Length > 0 ? Tell(503, new { health = "down", problem = string.Join(' ', problems) })
                : lacksGameServer ? Tell(200, new { health = "up", problem = "No game server is running." })
                : Tell(200, new { health = "up" });
        }
    }

    public override Task StartAsync(CancellationToken cancellationToken)
    {
        TryFolders();
        return base.StartAsync(cancellationToken);
    }

    protected override async Task ExecuteAsync(CancellationToken stoppingToken)
    {
        using var timer = new PeriodicTimer(TimeSpan.FromSeconds(SecondsBetweenTries), time);
        while (await timer.WaitForNextTickAsync(stoppingToken))
        {
            TryFolders();
            FindGameServer();
            service?.CheckNotices();
        }
    }

    private static Reply Tell(int status, object health) =>
        new(status, "application/json", JsonSerializer.SerializeToUtf8Bytes(health, Plain));

    private void TryFolders() => full = [.. folders.Where(folder => !CanBeWritten(folder.Key, folder.Value)).Select(folder => folder.Key)];

    private void FindGameServer()
    {
        if (service is null || games is not null)
            return;
        // While the database can't be written, game servers report in vain. Afterwards, they have until the next try.
        (var lackedIt, lacksDatabase) = (lacksDatabase, service.Problem is not null);
        if (lackedIt || lacksDatabase)
            return;
        try
        {
            var lackedOne = lacksGameServer;
            lacksGameServer = !service.HasGameServer;
            if (lacksGameServer && !lackedOne)
                Log.Warning("No game server is running, so no online game can begin. Start one with --only games.");
            else if (lackedOne && !lacksGameServer)
                Log.Info("A game server is running, so online games can begin.");
        }
        catch (Exception error) when (error is DbException or IOException or UnauthorizedAccessException)
        {
            // The service itself tells why its database can't be used.
        }
    }

    private bool CanBeWritten(string name, string folder)
    {
        var wasFull = full.Contains(name);
        try
        {
            AppData.MakeFolder(folder);
            new FileStream(Path.Combine(folder, $"{Guid.NewGuid()}"), new FileStreamOptions
            {
                Mode = FileMode.CreateNew,
                Access = FileAccess.Write,
                PreallocationSize = Megabyte,
                Options = FileOptions.DeleteOnClose,
            }).Dispose();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            if (!wasFull)
                Log.Error($"{name} can't be written: {error.Message}");
            return false;
        }
        if (wasFull)
            Log.Info($"{name} can be written again.");
        return true;
    }
}
