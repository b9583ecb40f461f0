using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Keeps a valid token in the configuration, so that callers don't have to.</summary>
public sealed partial class ApiClient
{
    /// <summary>Raised with the new access token and refresh token. The configuration holds them already.</summary>
    public event Action<string, string?>? OnJwtTokensRefreshed;

    /// <summary>Raised when the backend refuses to renew the token: the session was ended elsewhere, such as by a new password.</summary>
    public event Action? OnSessionEnded;

    private bool HasToken => !string.IsNullOrEmpty(configuration.AccessToken);

    private bool HasRefreshToken => !string.IsNullOrEmpty(configuration.RefreshToken);

    /// <summary>
    /// Sends a request, and a second time with a new token if the old one has expired. The second reply counts. A
    /// request is never sent for another user who has signed in meanwhile.
    /// </summary>
    private async Task<ZorvikRestResponse> WithToken(Authorization authorization, bool blocking, Func<Task<ZorvikRestResponse>> send)
    {
        var session = configuration.Session;
        var needsToken = !HasToken && authorization.HasFlag(Authorization.Bearer) && (HasRefreshToken || !configuration.TokenRenewal.IsCompleted);
        if (needsToken)
            await RenewToken(blocking);
        if (configuration.Session != session)
            throw new OperationCanceledException("The user has signed out meanwhile.");

        var (hadToken, token) = (HasToken, configuration.AccessToken);
        var reply = await send();
        // The backend has refused a token that is new, so another new one wouldn't help.
        if (reply.StatusCode != 401 || !hadToken || needsToken || configuration.Session != session)
            return reply;

        // Another call may have renewed the token meanwhile.
        if (configuration.AccessToken == token)
            configuration.AccessToken = null;
        if (!HasToken)
            await RenewToken(blocking);
        return HasToken && configuration.Session == session ? await send() : reply;
    }

    /// <summary>Renews the token. Calls that need it at the same time share one renewal.</summary>
    private Task RenewToken(bool blocking)
    {
        // A renewal that is under way needs the main thread, which a blocking call holds. So this call makes its own.
        if (blocking)
            return RequestToken(blocking);
        if (configuration.TokenRenewal.IsCompleted)
            configuration.TokenRenewal = RequestToken(blocking);
        return configuration.TokenRenewal;
    }

    private async Task RequestToken(bool blocking)
    {
        if (HasRefreshToken)
        {
            var sent = configuration.RefreshToken;
            Oauth2TokensDTO tokens;
            try
            {
                tokens = await Request(AuthApi.RefreshTokens.With(new RefreshTokensDTO { RefreshToken = sent }));
            }
            catch (ApiException error) when (error.ErrorCode == 401 && configuration.RefreshToken == sent)
            {
                OnSessionEnded?.Invoke();
                throw;
            }
            // The user may have signed out or changed accounts meanwhile. Then the old account's tokens must not be stored.
            if (configuration.RefreshToken != sent)
                return;
            (configuration.AccessToken, configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
            OnJwtTokensRefreshed?.Invoke(tokens.AccessToken!, tokens.RefreshToken);
        }
        else if (!string.IsNullOrEmpty(configuration.Username))
        {
            // A game server has no refresh token. It gets each token with its name and password.
            configuration.AccessToken = (await Request(AuthApi.GetClientCredentialToken)).AccessToken;
        }

        async Task<Oauth2TokensDTO> Request(IRequest<Oauth2TokensDTO> request) =>
            (await Perform(request, blocking)).Data is { AccessToken.Length: > 0 } tokens
                ? tokens
                : throw new ApiException(500, $"Error calling {request.Operation.Route.Name}: the answer holds no token");
    }
}
