using System.Text.Json;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Service.Play;

namespace Tavorin.Zorvik.Service;

/// <summary>
/// The backend. It answers every request of <see cref="Backend.Api"/>, on any thread, and keeps all that it knows in a database:
/// whoever was told that something is done finds it so after any accident.
/// </summary>
public sealed class ZorvikService
{
    /// <summary>In bytes, unless it brings a picture. Reports of failures are the longest, and cut where they are noted.</summary>
    public const int LargestRequest = 64 * 1024;

    private const int SecondsBetweenSweeps = 5;

    /// <summary>What the service does by itself.</summary>
    private static readonly Request Own = new(HttpMethod.Post, "", "", null, null, []);

    private readonly HandlerTable handlers = new();
    private readonly Database database;
    private readonly ServiceState state;
    private readonly Forgetting forgetting = new();
    private long lastSweep = -SecondsBetweenSweeps;

    public ZorvikService(ServiceSettings settings)
    {
        // The agreements are those that the app shows.
        Packaged.Register(typeof(ApiException).Assembly);
        Packaged.Register(typeof(ZorvikService).Assembly);
        database = new Database(settings.Folder);
        state = new ServiceState(settings);
        AuthHandlers.AddTo(handlers);
        UserHandlers.AddTo(handlers);
        ApplicationHandlers.AddTo(handlers);
        FriendHandlers.AddTo(handlers);
        RoomHandlers.AddTo(handlers);
        GameHandlers.AddTo(handlers);
        StoreHandlers.AddTo(handlers);
    }

    /// <summary>Fails now if the database can't be used. Otherwise each request would be told so.</summary>
    public void CheckDatabase()
    {
        database.Check();
        // What older versions have kept of closed accounts goes before anybody comes.
        Sweep();
    }

    /// <summary>
    /// For an app that has its backend within, where nobody has a copy to put in the place of a damaged database: it begins anew. If that
    /// can't be done, each request is told so.
    /// </summary>
    public void RenewDatabase()
    {
        try
        {
            database.Renew();
        }
        catch (Exception error) when (error is SqliteException or IOException or UnauthorizedAccessException)
        {
            Log.Exception(error);
        }
    }

    /// <param name="request">All of it.</param>
    /// <param name="ct">The sender doesn't wait for the answer any more. What was begun is finished.</param>
    public Task<Reply> Answer(Request request, CancellationToken ct = default)
    {
        var errand = handlers.Find(request);
        return InTurn(request, errand, Answer, ct);

        Reply Answer(Call call) => errand?.Answer(call) ?? Pictures.Answer(call) ?? Files.Answer(call) ?? SharedLinks.Answer(call)
            ?? Reply.Json(404, new ServiceExceptionDTO("NOT_FOUND", "There is nothing here."));
    }

    /// <summary>Answers a request from elsewhere. Only a picture may be large, and it is refused unread if its sender isn't signed in.</summary>
    /// <param name="head">The request without its body.</param>
    /// <param name="length">The length of the body, if the request tells it.</param>
    /// <param name="read">Reads the body, and fails if that has more bytes than it is given.</param>
    /// <param name="ct">As above.</param>
    public async Task<Reply> Answer(Request head, long? length, Func<int, Task<byte[]>> read, CancellationToken ct)
    {
        if (handlers.Find(head) is not { BringsPicture: true } errand)
            return await Answer(head with { Body = await read(LargestRequest) }, ct);
        var admission = await InTurn(head, errand, Admit, ct);
        return admission.Status == 200 ? await Answer(head with { Body = await read(Pictures.LargestForm) }, ct) : admission;

        Reply Admit(Call call)
        {
            errand.Admit(call);
            Pictures.Expect(call, length);
            return Reply.Json(200, null);
        }
    }

    /// <summary>Waits until it is the sender's turn, if there is a lot to do. Whatever goes wrong is an answer, too.</summary>
    private async Task<Reply> InTurn(Request request, HandlerTable.Errand? errand, Func<Call, Reply> answer, CancellationToken ct)
    {
        try
        {
            var turns = request.HasPassword || errand is { TakesTurns: true } ? state.SlowTurns
                : request.Method != HttpMethod.Get ? state.WritingTurns
                : null;
            using var turn = turns is null ? null : await turns.Wait(request.Sender, ct).ConfigureAwait(false);
            Sweep();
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
        catch (Exception error)
        {
            Log.Exception(error, $"[Service] {request.Method} failed");
            return error is SqliteException or IOException or UnauthorizedAccessException
                ? new Refusal("NOT_SAVED", "The service can't use its database. Nothing was changed.").Reply
                : Reply.Json(500, new ServiceExceptionDTO("UNEXPECTED", "The service has failed. Nothing was changed."));
        }
    }

    /// <summary>
    /// Tells a device of the events that concern whoever is signed in there, until the result is disposed. It may be told on any thread,
    /// and should return at once.
    /// </summary>
    /// <param name="pushToken">What the device calls itself in its requests.</param>
    /// <param name="last">The last event that it knows of; those after it follow at once. Without one, only new ones do.</param>
    /// <param name="tell">Is told of each.</param>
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

    /// <summary>The event from which a new listener would have to go on after a lost connection.</summary>
    public long FindLastEvent()
    {
        using var data = database.Open();
        return Events.Last(data);
    }

    /// <summary>Nobody needs an empty seat to be free before somebody asks for it.</summary>
    private void Sweep()
    {
        var last = Interlocked.Read(ref lastSweep);
        if (state.Uptime - last < SecondsBetweenSweeps || Interlocked.CompareExchange(ref lastSweep, state.Uptime, last) != last)
            return;
        state.Presence.CheckClock();
        try
        {
            using var call = new Call(state, Own, database.Open());
            Rooms.Sweep(call);
            Strangers.Sweep(call);
            GameServers.Sweep(call);
            Goals.Sweep(call);
            Erasure.Sweep(call);
            if (state.Settings.ForgetsGuests)
                forgetting.GoOn(call);
            call.Complete();
        }
        catch (SqliteException error)
        {
            // The request itself may need no change.
            Log.Exception(error, "[Service] Nobody who is gone could be given up");
        }
    }
}
