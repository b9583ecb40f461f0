namespace Tavorin.Zorvik.Backend.Client;

/// <summary>
/// The backend's address, and the account that sends the requests. Each <see cref="ApiClient"/> reads it anew for
/// every request. The app has one for the user's account; the gatekeeper and the game server have their own.
/// </summary>
public sealed class Configuration
{
    /// <summary>The start of every address. The path of an operation is added to it.</summary>
    public string BasePath { get; set; } = ZorvikRemoteConfig.BasePathOn("http://localhost:8080");

    /// <summary>While it is set, it is sent with every request.</summary>
    public string? AccessToken { get; set; }

    public string? RefreshToken { get; set; }

    public string? Username { get; set; }

    public string? Password { get; set; }

    /// <summary>
    /// The header with the user id and the secret from the last friend's link that was followed. It proves to the
    /// backend that the two users may become friends, even if the one who followed the link registers only later.
    /// </summary>
    public const string FriendLinkHeader = "Friend-Link";

    /// <summary>The headers that every request has.</summary>
    public Dictionary<string, string> DefaultHeader { get; } = [];

    /// <summary>The renewal of the tokens that is running, or the last one.</summary>
    internal Task TokenRenewal { get; set; } = Task.CompletedTask;

    /// <summary>Counts the sign-outs, so that a request isn't sent for a user who has signed in after it was made.</summary>
    internal int Session { get; private set; }

    /// <summary>Removes everything by which the next request could be sent in the last user's name.</summary>
    public void SignOut()
    {
        Username = Password = AccessToken = RefreshToken = null;
        TokenRenewal = Task.CompletedTask;
        Session++;
    }
}
