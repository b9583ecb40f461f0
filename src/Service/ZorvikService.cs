using System.Text.Json;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service;

/// <summary>
/// The backend. It answers every request of <see cref="Backend.Api"/>, on any thread. A change is in the database before the app is told
/// that it is made, so it survives any accident.
/// </summary>
public sealed class ZorvikService
{
    /// <summary>In bytes, for requests without a picture. The longest are reports of errors, which are shortened in the log.</summary>
    public const int LargestRequest = 64 * 1024;

    /// <summary>The addresses of all users' pictures begin with this.</summary>
    public const string PicturePath = "/picture";

    private const int SecondsBetweenSweeps = 5;

    /// <summary>SQLite's error code for a new row that refers to a missing one.</summary>
    private const int MissingRow = 787;

    /// <summary>Stands for the work that the service does by itself.</summary>
    private static readonly Request Own = new(HttpMethod.Post, "", "", null, null, []);

    private readonly HandlerTable handlers = new();
    private readonly Database database;
    private readonly ServiceState state;
    private readonly Forgetting forgetting = new();
    private long lastSweep = -SecondsBetweenSweeps;

    public ZorvikService(ServiceSettings settings)
    {
        // The agreements come with the project Backend, because the app shows them, too.
        Packaged.Register(typeof(ApiException).Assembly);
        Packaged.Register(typeof(ZorvikService).Assembly);
        state = new ServiceState(settings);
        database = new Database(settings.Folder, settings.IsWithinApp, state.Writing);
        AuthHandlers.AddTo(handlers);
        UserHandlers.AddTo(handlers);
        ApplicationHandlers.AddTo(handlers);
        FriendHandlers.AddTo(handlers);
        RoomHandlers.AddTo(handlers);
        GameHandlers.AddTo(handlers);
        StoreHandlers.AddTo(handlers);
    }

    /// <summary>Throws if the database can't be used. A server then fails at its start, and not with every request.</summary>
    public void CheckDatabase()
    {
        database.Check();
        // Older versions have kept some data of closed accounts. It is erased before the first request.
        Sweep(mayWait: true);
    }

    /// <summary>Logs the mistakes in the operator's notices if these have changed, before an app asks for them.</summary>
    public void CheckNotices() => state.Notices.Refresh();

    /// <summary>Why the last change could not be saved, in a sentence for everybody; null if it was.</summary>
    public string? Problem => state.Condition.Problem;

    /// <summary>Whether a game server has reported lately, so that rooms can play.</summary>
    public bool HasGameServer
    {
        get
        {
            using var data = database.Open();
            return GameServers.IsAnyRunning(data, state.Now);
        }
    }

    /// <summary>Why the database can't be used; null if it can.</summary>
    public string? FindTrouble()
    {
        try
        {
            database.Check();
            return null;
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            return error.Message;
        }
    }

    /// <summary>Where an app's own backend keeps the last database that was damaged.</summary>
    public static string DamagedIn(string folder) => Database.DamagedIn(folder);

    /// <summary>
    /// For an app with its own backend. If the database is damaged, the app goes on with all of it that can still be read. If that fails, every
    /// request is refused.
    /// </summary>
    public void MendDatabase()
    {
        try
        {
            database.Mend();
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            state.Condition.NoteFailed(error, "[Service] The database can't be opened");
        }
    }

    /// <param name="request">The request with its body.</param>
    /// <param name="ct">The sender no longer waits for the answer. Work that has begun is finished.</param>
    public Task<Reply> Answer(Request request, CancellationToken ct = default)
    {
        var errand = handlers.Find(request);
        return InTurn(request, errand, call => Answer(call, errand), ct);
    }

    /// <summary>Answers a request over HTTP. Only a picture may be large, and it is refused unread if its sender isn't signed in.</summary>
    /// <param name="head">The request without its body.</param>
    /// <param name="length">The length of the body, if the request tells it.</param>
    /// <param name="open">Opens the body. Reading it fails if it has more bytes than this is given.</param>
    /// <param name="ct">The sender no longer waits for the answer.</param>
    public async Task<Reply> Answer(Request head, long? length, Func<int, Stream> open, CancellationToken ct)
    {
        if (handlers.Find(head) is not { BringsPicture: true } errand)
        {
            using var body = new MemoryStream();
            await open(LargestRequest).CopyToAsync(body, ct);
            return await Answer(head with { Body = body.ToArray() }, ct);
        }
        var admission = await InTurn(head, errand, Admit, ct);
        if (admission.Status != 200)
            return admission;
        try
        {
            await using var form = await Pictures.Receive(open(Pictures.LargestForm), state.Settings.Folder, state.Usage, ct);
            return await InTurn(head, errand, call => Answer(call, errand), ct, form);
        }
        catch (Refusal refusal)
        {
            return refusal.Reply;
        }

        Reply Admit(Call call)
        {
            errand.Admit(call);
            Pictures.Expect(call, length);
            return Reply.Json(200, null);
        }
    }

    private Reply Answer(Call call, HandlerTable.Errand? errand) =>
        errand?.Answer(call) ?? Pictures.Answer(call, database, state.ReadingTurns) ?? Files.Answer(call) ?? SharedLinks.Answer(call)
        ?? Reply.Json(404, new ServiceExceptionDTO("NOT_FOUND", "There is nothing here."));

    /// <summary>Answers a request when it is the sender's turn. An error becomes an answer, too.</summary>
    private async Task<Reply> InTurn(
        Request request, HandlerTable.Errand? errand, Func<Call, Reply> answer, CancellationToken ct, Stream? body = null)
    {
        try
        {
            var turns = errand is { IsForGameServers: true } ? state.GameServerTurns
                : request.HasPassword || errand is { TakesTurns: true } ? state.SlowTurns
                : request.OnlyReads ? state.ReadingTurns
                : state.WritingTurns;
            using var turn = await turns.Wait(request.Sender, ct).ConfigureAwait(false);
            Sweep(mayWait: !request.OnlyReads);
            if (body is not null)
                request = request with { Body = ReadAll(body) };
            using var call = new Call(state, request, database.Open());
            var reply = answer(call);
            call.Complete();
            return reply;
        }
        catch (OperationCanceledException) when (ct.IsCancellationRequested)
        {
            throw;
        }
        catch (Refusal refusal)
        {
            return refusal.Reply;
        }
        catch (Exception error) when (error is JsonException or FormatException)
        {
            return Reply.Json(400, new ServiceExceptionDTO("INVALID_VALUE", error.Message));
        }
        catch (SqliteException error) when (error.SqliteExtendedErrorCode == MissingRow)
        {
            // While the request waited, something that it is about was erased, such as the account of its sender.
            return Refusal.NotFound.Reply;
        }
        catch (Exception error)
        {
            NoteFailed(error, $"{request.Method} failed");
            return error is SqliteException or IOException or UnauthorizedAccessException
                ? new Refusal("NOT_SAVED", "The service can't use its database. Nothing was changed.").Reply
                : Reply.Json(500, new ServiceExceptionDTO("UNEXPECTED", "The service has failed. Nothing was changed."));
        }
    }

    private void NoteFailed(Exception error, string what)
    {
        state.Condition.NoteFailed(error, $"[Service] {what}");
        if (state.Condition.IsStuck)
            state.Presence.ListenAnew();
    }

    private static byte[] ReadAll(Stream body)
    {
        var all = new byte[body.Length];
        body.Position = 0;
        body.ReadExactly(all);
        return all;
    }

    /// <summary>
    /// Sends a device the events of the user who is signed in there, until the result is disposed.
    /// </summary>
    /// <param name="pushToken">The name of the device in its requests.</param>
    /// <param name="last">The last event that the device knows. It first gets the later ones; without this, it gets only new ones.</param>
    /// <param name="tell">Receives each event, on any thread. It should return at once.</param>
    public IDisposable Listen(string pushToken, long? last, Action<ServiceEvent> tell)
    {
        return state.Events.Listen(Devices.NameOf(pushToken), FindMissed, tell);

        IEnumerable<ServiceEvent> FindMissed()
        {
            if (last is not { } known)
                return [];
            using var data = database.Open();
            return Events.After(data, pushToken, known);
        }
    }

    /// <summary>The user who is signed in on a device; null if there is none.</summary>
    public long? FindUserAt(string pushToken)
    {
        using var data = database.Open();
        return Devices.FindUser(data, pushToken);
    }

    /// <summary>The number of the newest event. After a lost connection, a new listener can go on from there.</summary>
    public long FindLastEvent()
    {
        using var data = database.Open();
        return Events.Last(data);
    }

    /// <summary>Does the regular work, such as freeing the seats of users who are gone. Without requests, it can wait.</summary>
    /// <param name="mayWait">
    /// Whether it waits for a request, or another program, that is changing the database. Otherwise, it is left to the next request.
    /// </param>
    private void Sweep(bool mayWait)
    {
        if (!IsSweepDue())
            return;
        if (mayWait)
            state.Writing.Enter();
        else if (!state.Writing.TryEnter())
            return;
        try
        {
            // Another request may have done it meanwhile.
            if (!IsSweepDue())
                return;
            var isFirst = lastSweep < 0;
            lastSweep = state.Uptime;
            state.Presence.CheckClock();
            using var call = new Call(state, Own, database.Open());
            if (!mayWait && call.IsLocked)
                return;
            if (isFirst)
                Sessions.EndThoseOfGameServers(call);
            foreach (var gameId in Rooms.Sweep(call).Union(Strangers.Sweep(call)))
                Strangers.Gather(call, gameId);
            GameServers.Sweep(call);
            Goals.Sweep(call);
            PastGames.Sweep(call);
            Erasure.Sweep(call);
            if (!state.Settings.IsWithinApp)
                forgetting.GoOn(call);
            if (call.MustEmptyLog || database.HasLongLog)
                call.EmptyLog(patience: 100);
            call.Complete();
        }
        catch (Exception error)
        {
            // The request itself has nothing to do with it, and can still succeed.
            NoteFailed(error, "The regular clean-up has failed");
        }
        finally
        {
            state.Writing.Exit();
        }

        bool IsSweepDue() => state.Uptime - Interlocked.Read(ref lastSweep) >= SecondsBetweenSweeps;
    }
}
