using System.Text.Json;
using Microsoft.Data.Sqlite;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.Service;

/// <summary>
/// The backend. It answers every request of <see cref="Backend.Api"/>, on any thread, and keeps all that it knows in a database:
/// whoever was told that something is done finds it so after any accident.
/// </summary>
public sealed class ZorvikService
{
    private readonly HandlerTable handlers = new();
    private readonly Database database;
    private readonly ServiceState state;

    public ZorvikService(ServiceSettings settings)
    {
        Packaged.Register(typeof(ZorvikService).Assembly);
        database = new Database(settings.Folder);
        state = new ServiceState(settings);
        AuthHandlers.AddTo(handlers);
        UserHandlers.AddTo(handlers);
        ApplicationHandlers.AddTo(handlers);
    }

    /// <summary>Fails now if the database can't be used. Otherwise each request would be told so.</summary>
    public void CheckDatabase() => database.Open().Dispose();

    public Reply Answer(Request request)
    {
        try
        {
            using var call = new Call(state, request, database.Open());
            var reply = handlers.Answer(call) ?? Pictures.Answer(call)
                ?? Reply.Json(404, new ServiceExceptionDTO("NOT_FOUND", "There is nothing here."));
            call.Complete();
            return reply;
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
}
