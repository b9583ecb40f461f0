using System.Globalization;
using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// The reports of games that the backend has not received yet. They are sent in order, however long the backend is away. Until
/// then they are kept in a file, and after a restart the server goes on with it.
/// </summary>
internal sealed class PendingReports
{
    private readonly ServerAccount backend;
    private readonly string? path;
    private readonly SavedFile? file;
    private readonly Queue<Report> reports = [];

    /// <param name="backend">Receives the reports.</param>
    /// <param name="path">The file for the reports. Null to keep them only in memory.</param>
    public PendingReports(ServerAccount backend, string? path)
    {
        (this.backend, this.path) = (backend, path);
        if (path is not null)
        {
            file = new SavedFile(path);
            Read(file, file.ReadWhenFree);
        }
        AllSent = Send();
    }

    /// <summary>Ends when the backend has received all reports.</summary>
    public Task AllSent { get; private set; }

    /// <summary>Reports that the game of a room has begun.</summary>
    public Task Begin(long roomId) => Add(new Report(roomId, null));

    /// <summary>Reports how the game of a room has ended. Yields the backend's answer, which may take long.</summary>
    public Task<NewHighScoresDTO?> End(long roomId, RoomEndDTO end) => Add(new Report(roomId, end));

    /// <summary>Adds the reports of an earlier run.</summary>
    private void Read(SavedFile saved, Func<byte[]?> read)
    {
        try
        {
            var lines = Encoding.UTF8.GetString(read() ?? []).Split('\n', StringSplitOptions.RemoveEmptyEntries);
            try
            {
                foreach (var report in lines.Select(Report.Read))
                {
                    report.Answer.Task.Forget();
                    reports.Enqueue(report);
                }
            }
            catch (Exception error) when (error is FormatException or JsonException)
            {
                Log.Error($"A report of a game was damaged, so the backend hears of none after it. They are in {saved.PutAside()}. {error.Message}");
                Save();
            }
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} can't be opened yet, so the backend hears of the games in it later: {error.Message}");
        }
    }

    private Task<NewHighScoresDTO?> Add(Report report)
    {
        reports.Enqueue(report);
        Save();
        if (AllSent.IsCompleted)
            AllSent = Send();
        return report.Answer.Task;
    }

    private async Task Send()
    {
        while (reports.TryPeek(out var report))
        {
            var answer = Send(report);
            // If the backend refuses a report, its caller gets the error.
            await Task.WhenAny(answer);
            reports.Dequeue();
            Save();
            report.Answer.SetFromTask(answer);
        }
    }

    private async Task<NewHighScoresDTO?> Send(Report report)
    {
        if (report.End is not null)
            return await backend.Call(GameserverApi.EventEndedGame.With(report.RoomId, report.End), isPatient: true);
        await backend.Call(GameserverApi.EventStartedGame.With(report.RoomId), isPatient: true);
        return null;
    }

    private void Save()
    {
        if (file is null)
            return;
        // Another program had the file to itself until now.
        if (!file.IsKnown)
            Read(file, file.Read);
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            file.Write(Encoding.UTF8.GetBytes(string.Join('\n', reports)));
            if (reports.Count == 0)
                file.Delete();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"{path} can't be written, so what the backend has not heard of yet would be lost with this server: {error.Message}");
        }
    }

    /// <summary>A line of the file: the number of the room, and how its game has ended, if it has.</summary>
    private sealed record Report(long RoomId, RoomEndDTO? End)
    {
        public TaskCompletionSource<NewHighScoresDTO?> Answer { get; } = new();

        public static Report Read(string line) => line.Split(' ', 2) is [var room, var end]
            ? new Report(Number(room), RecordJson.Read<RoomEndDTO>(Encoding.UTF8.GetBytes(end)))
            : new Report(Number(line), null);

        public override string ToString() => End is null ? $"{RoomId}" : $"{RoomId} {Encoding.UTF8.GetString(RecordJson.Write(End))}";

        private static long Number(string text) => long.Parse(text, CultureInfo.InvariantCulture);
    }
}
