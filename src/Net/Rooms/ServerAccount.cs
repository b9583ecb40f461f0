using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>Speaks to the backend with the game server's own name and password, and again where there is no answer.</summary>
public sealed class ServerAccount(ApiClient backend)
{
    /// <summary>The seconds before each further attempt.</summary>
    private static readonly double[] Pauses = [1, 4, 15];

    /// <summary>A refusal holds, unless the backend only can't write just now; the client itself has replaced an expired token by then.</summary>
    /// <exception cref="ApiException">The backend refused.</exception>
    /// <exception cref="HttpRequestException">There was no answer to any attempt.</exception>
    public async Task<T?> Call<T>(IRequest<T> request)
    {
        for (var attempt = 0; ; attempt++)
        {
            try
            {
                var settings = backend.Configuration;
                if (string.IsNullOrEmpty(settings.AccessToken))
                    settings.AccessToken = (await backend.Call(AuthApi.GetClientCredentialToken)).AccessToken;
                return (await backend.CallWithHttpInfo(request)).Data;
            }
            catch (Exception error) when (attempt < Pauses.Length && IsWorthAnotherTry(error))
            {
                Log.Warning($"[{nameof(ServerAccount)}] {request.Operation} has failed and is sent again: {error.Message}");
                await Clock.Delay(Pauses[attempt]);
            }
        }
    }

    private static bool IsWorthAnotherTry(Exception error) =>
        error is HttpRequestException or ApiException { ErrorContent: ServiceExceptionDTO { Error: "NOT_SAVED" } };
}
