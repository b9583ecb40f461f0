namespace Tavorin.Zorvik.Backend.Client;

/// <summary>
/// Where a backend is, and who speaks to it. Each <see cref="ApiClient"/> reads it anew for every request. The app has one for the
/// user's account; the gatekeeper and the game server have their own.
/// </summary>
public sealed class Configuration
{
    /// <summary>The start of every address; the path of an operation follows as it is.</summary>
    public string BasePath { get; set; } = ZorvikRemoteConfig.BasePathOn("http://localhost:8080");

    /// <summary>Once there is one, it goes along with every request.</summary>
    public string? AccessToken { get; set; }

    public string? RefreshToken { get; set; }

    public string? Username { get; set; }

    public string? Password { get; set; }

    /// <summary>
    /// The default header that holds whom the last friend's link has named, and its secret. That proves that the two may become friends,
    /// whenever the one who has followed the link has signed in or registered.
    /// </summary>
    public const string FriendLinkHeader = "Friend-Link";

    /// <summary>Headers that every request begins with.</summary>
    public Dictionary<string, string> DefaultHeader { get; } = [];

    /// <summary>The request for new tokens that is under way, or the last one.</summary>
    internal Task TokenRenewal { get; set; } = Task.CompletedTask;

    /// <summary>Counts the sign-outs: a request belongs to whoever was there when it was made.</summary>
    internal int Session { get; private set; }

    /// <summary>Leaves nothing with which the next request could speak for the last user.</summary>
    public void SignOut()
    {
        Username = Password = AccessToken = RefreshToken = null;
        TokenRenewal = Task.CompletedTask;
        Session++;
    }
}
