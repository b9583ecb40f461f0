using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Client;

/// <summary>Keeps a good token in the settings, so that nobody else has to think of it.</summary>
public sealed partial class ApiClient
{
    /// <summary>Tells whoever keeps the tokens of new ones, the access token first. The settings hold them by then.</summary>
    public event Action<string, string?>? OnJwtTokensRefreshed;

    /// <summary>Raised when the backend renews nothing any more: the session was ended elsewhere, as by a new password.</summary>
    public event Action? OnSessionEnded;

    private bool HasToken => !string.IsNullOrEmpty(configuration.AccessToken);

    private bool HasRefreshToken => !string.IsNullOrEmpty(configuration.RefreshToken);

    /// <summary>
    /// Sends a request, and once more if its token turns out to have expired. The second reply holds. Nothing is sent in the name of
    /// somebody who has signed in since.
    /// </summary>
    private async Task<ZorvikRestResponse> WithToken(Authorization authorization, bool blocking, Func<Task<ZorvikRestResponse>> send)
    {
        var session = configuration.Session;
        var needsToken = !HasToken && authorization.HasFlag(Authorization.Bearer) && (HasRefreshToken || !configuration.TokenRenewal.IsCompleted);
        if (needsToken)
            await RenewToken(blocking);
        if (configuration.Session != session)
            throw new OperationCanceledException("Whoever wanted this has signed out in the meantime.");

        var (hadToken, token) = (HasToken, configuration.AccessToken);
        var reply = await send();
        // What a new token doesn't open, another one won't either.
        if (reply.StatusCode != 401 || !hadToken || needsToken || configuration.Session != session)
            return reply;

        // Another call may have seen to it in the meantime.
        if (configuration.AccessToken == token)
            configuration.AccessToken = null;
        if (!HasToken)
            await RenewToken(blocking);
        return HasToken && configuration.Session == session ? await send() : reply;
    }

    /// <summary>All who need a new token wait for the same one.</summary>
    private Task RenewToken(bool blocking)
    {
        // What is under way goes on with the main thread, which a blocking call doesn't leave.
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
            // Whoever has signed out since, or in as somebody else, must not find the old account open.
            if (configuration.RefreshToken != sent)
                return;
            (configuration.AccessToken, configuration.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
            OnJwtTokensRefreshed?.Invoke(tokens.AccessToken!, tokens.RefreshToken);
        }
        else if (!string.IsNullOrEmpty(configuration.Username))
        {
            // A game server has no refresh token; it gets each token for its name and password.
            configuration.AccessToken = (await Request(AuthApi.GetClientCredentialToken)).AccessToken;
        }

        async Task<Oauth2TokensDTO> Request(IRequest<Oauth2TokensDTO> request) =>
            (await Perform(request, blocking)).Data is { AccessToken.Length: > 0 } tokens
                ? tokens
                : throw new ApiException(500, $"Error calling {request.Operation.Route.Name}: the answer holds no token");
    }
}
