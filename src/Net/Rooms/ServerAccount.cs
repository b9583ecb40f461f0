using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Calls the backend with the game server's name and password, and repeats a request that gets no answer.</summary>
public sealed class ServerAccount(ApiClient backend)
{
    /// <summary>After a refused password, the seconds until the next attempt. They double each time.</summary>
    private const double FirstPause = 3, LongestPause = 120;

    /// <summary>The seconds before each further attempt.</summary>
    private static readonly double[] Pauses = [1, 4, 15];

    /// <summary>The backend's refusal of the password, and when the next attempt may follow.</summary>
    private ApiException? refusal;
    private double pause = FirstPause;
    private TimeSpan nextSignIn;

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
                return (await Try(request)).Data;
            }
            catch (Exception error) when ((isPatient && IsAway(error)) || (attempt < Pauses.Length && IsWorthAnotherTry(error)))
            {
                Log.Warning($"[{nameof(ServerAccount)}] {request.Operation} has failed and is sent again: {error.Message}");
                await Clock.Delay(Pauses[Math.Min(attempt, Pauses.Length - 1)]);
            }
        }
    }

    /// <summary>Sends a request only once, for callers that repeat it anyway.</summary>
    public async Task<ApiResponse<T>> Try<T>(IRequest<T> request)
    {
        var settings = backend.Configuration;
        if (string.IsNullOrEmpty(settings.AccessToken))
            settings.AccessToken = await SignIn();
        return await backend.CallWithHttpInfo(request);
    }

    /// <summary>The backend counts wrong passwords. So if it has refused this server's, it is asked less and less often.</summary>
    private async Task<string?> SignIn()
    {
        if (refusal is not null && Clock.WallTime < nextSignIn)
            throw refusal;
        try
        {
            var token = (await backend.Call(AuthApi.GetClientCredentialToken)).AccessToken;
            (refusal, pause) = (null, FirstPause);
            return token;
        }
        catch (ApiException error) when (IsPasswordRefused(error))
        {
            (refusal, nextSignIn) = (error, Clock.WallTime + TimeSpan.FromSeconds(pause));
            pause = Math.Min(2 * pause, LongestPause);
            throw;
        }
    }

    private static bool IsPasswordRefused(Exception error) => error is ApiException { Error: "WRONG_CREDENTIALS" or "TOO_MANY_TRIES" };

    private static bool IsWorthAnotherTry(Exception error) => error is HttpRequestException or ApiException { Error: "NOT_SAVED" };

    /// <summary>Whether the backend is the reason, and not the request.</summary>
    private static bool IsAway(Exception error) =>
        error is HttpRequestException { IsServerAway: true } or ApiException { Error: "NOT_SAVED" or "Unauthorized" } || IsPasswordRefused(error);
}
