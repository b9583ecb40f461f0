using System.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Calls the backend with the game server's name and password, and repeats a request that gets no answer.</summary>
public sealed class ServerAccount(ApiClient backend)
{
    /// <summary>The seconds before each further attempt.</summary>
    private static readonly double[] Pauses = [1, 4, 15];

    /// <summary>Sends a request. A refusal is final, unless the backend only can't write just now.</summary>
    /// <param name="request">The request to send.</param>
    /// <param name="isPatient">Repeats the request for as long as the backend is away, or refuses this server's password.</param>
    /// <exception cref="ApiException">The backend refused.</exception>
    /// <exception cref="HttpRequestException">There was no answer to any attempt.</exception>
    public async Task<T?> Call<T>(IRequest<T> request, bool isPatient = false)
    {
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                return await Try(request);
            }
            catch (Exception error) when ((isPatient && IsAway(error)) || (attempt < Pauses.Length && IsWorthAnotherTry(error)))
            {
                Log.Warning($"[{nameof(ServerAccount)}] {request.Operation} has failed and is sent again: {error.Message}");
                await Clock.Delay(Pauses[Math.Min(attempt, Pauses.Length - 1)]);
            }
        }
    }

    /// <summary>Sends a request only once, for callers that repeat it anyway.</summary>
    public async Task<T?> Try<T>(IRequest<T> request)
    {
        var settings = backend.Configuration;
        if (string.IsNullOrEmpty(settings.AccessToken))
            settings.AccessToken = (await backend.Call(AuthApi.GetClientCredentialToken)).AccessToken;
        return (await backend.CallWithHttpInfo(request)).Data;
    }

    private static bool IsWorthAnotherTry(Exception error) => error is HttpRequestException or ApiException { Error: "NOT_SAVED" };

    /// <summary>Whether the backend is the reason, and not the request.</summary>
    private static bool IsAway(Exception error) => error is HttpRequestException failure
        ? failure.StatusCode is null or HttpStatusCode.BadGateway or HttpStatusCode.ServiceUnavailable or HttpStatusCode.GatewayTimeout
        : error is ApiException { Error: "NOT_SAVED" or "Unauthorized" or "WRONG_CREDENTIALS" or "TOO_MANY_TRIES" };
}
