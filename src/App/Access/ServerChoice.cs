using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App.Access;

/// <summary>What has come of the wish to play on a server.</summary>
public enum JoinOutcome
{
    /// <summary>The app starts anew there.</summary>
    Joined,

    /// <summary>The server is closed, or it doesn't answer within a few seconds.</summary>
    Closed,

    /// <summary>The server has no certificate that this device trusts.</summary>
    Untrusted,

    /// <summary>The user wants https, which the server doesn't have.</summary>
    Unencrypted,
}

/// <summary>
/// The server that the user has chosen within the app, which this device keeps. With another one the app starts anew, because nearly
/// everything in it belongs to its server.
/// </summary>
/// <param name="preferences">The settings that are saved on this device.</param>
/// <param name="isGiven">Whether the app was started with the address of a server, which goes first.</param>
public sealed class ServerChoice(Preferences preferences, bool isGiven = false)
{
    private const string Key = "server";
    private const string FormerKey = "former_server";

    /// <summary>Asks the server at an address whether it is up.</summary>
    public Func<string, Task<ApplicationInfo>> Ask { private get; init; } = AskGatekeeper;

    /// <summary>Whether the user can choose a server here.</summary>
    public bool IsFree => !isGiven;

    /// <summary>The address of the chosen server; null if there is none, or if another one goes first.</summary>
    public string? Chosen => IsFree ? Read(preferences.Get(Key, "")).FirstOrDefault() : null;

    /// <summary>The address of the server that the user has left last; empty if there is none, or if another one goes first.</summary>
    public string Former => IsFree ? preferences.Get(FormerKey, "") : "";

    /// <summary>Leaves the chosen server; null if there is none.</summary>
    public Action? WayBack => Chosen is null ? null : Leave;

    /// <summary>Whether the app starts anew after this one has ended.</summary>
    public bool StartsAnew { get; private set; }

    /// <summary>The link with which the app starts anew; null if there is none.</summary>
    public string? NextLink { get; private set; }

    /// <summary>
    /// Reads an address as people type it, such as "cards.example.org", and drops what follows the port. Without a port, it may mean several
    /// servers: of a name alone, the safe one comes first, and last the port that a server has by itself, which people forget to type. With
    /// "https://", it never means another. Empty if the text is no address.
    /// </summary>
    public static IReadOnlyList<string> Read(string typed)
    {
        var text = typed.Trim();
        if (text.Contains("://", StringComparison.Ordinal))
        {
            if (!Web.IsAddress(text, out var full))
                return [];
            var server = $"{full.Scheme}://{full.Authority}";
            return full is { Scheme: "http", IsDefaultPort: true } ? [server, $"https://{full.Authority}"] : [server];
        }
        if (!Web.IsAddress($"http://{text}", out var address))
            return [];
        return address.Port == 443 ? [$"https://{address.Host}"]
            : address.IsDefaultPort ? [$"https://{address.Host}", $"http://{address.Host}", $"http://{address.Host}:8080"]
            : [$"http://{address.Authority}"];
    }

    /// <summary>Keeps the first server that is up, and starts the app anew with it.</summary>
    /// <param name="servers">The addresses that the server may have.</param>
    /// <param name="ct">The user no longer waits for the answer.</param>
    /// <param name="link">The link to follow there.</param>
    public async Task<JoinOutcome> Join(IReadOnlyList<string> servers, CancellationToken ct, string? link = null)
    {
        // All are asked at once, and waited for once: behind a firewall, an address without a server keeps silent.
        var (answers, isPatient) = (servers.Select(Ask).ToList(), true);
        foreach (var (server, answer) in servers.Zip(answers))
        {
            isPatient = isPatient && await IsSoon(answer, ct);
            var info = answer.IsCompleted ? await answer : null;
            if (info is { Status: ApplicationInfo.ServerStatus.Ok })
            {
                StartAnew(() => preferences.Set(Key, server), link);
                return JoinOutcome.Joined;
            }
            // Without encryption, many servers only send people to their safe address. But a safe one that answers must not lead to another.
            if (info is { IsSilent: false } && server.StartsWith("https:", StringComparison.Ordinal))
            {
                return !info.IsUntrusted ? JoinOutcome.Closed
                    : await LacksEncryption(server, ct) ? JoinOutcome.Unencrypted
                    : JoinOutcome.Untrusted;
            }
        }
        return JoinOutcome.Closed;
    }

    /// <summary>Starts the app anew on this device alone. It keeps the server's address, for the way back there.</summary>
    public void Leave() => StartAnew(() =>
    {
        preferences.Set(FormerKey, Chosen ?? "");
        preferences.Remove(Key);
    });

    /// <summary>Whether a server answers within a few seconds.</summary>
    private static async Task<bool> IsSoon(Task<ApplicationInfo> answer, CancellationToken ct)
    {
        var hasAnswered = await Patience.IsDoneSoon(answer, ct);
        ct.ThrowIfCancellationRequested();
        return hasAnswered;
    }

    /// <summary>Whether a server that seems to have a bad certificate has none, because it knows no https.</summary>
    private async Task<bool> LacksEncryption(string server, CancellationToken ct)
    {
        var plain = new UriBuilder(server) { Scheme = "http" }.Uri;
        var answer = Ask($"{plain.Scheme}://{plain.Authority}");
        return await IsSoon(answer, ct) && await answer is { Failure: null };
    }

    /// <summary>A user who has closed the app meanwhile wants no new one.</summary>
    private void StartAnew(Action choose, string? link = null)
    {
        if (GameLoop.Current.Quitting)
            return;
        choose();
        (StartsAnew, NextLink) = (true, link);
        AppManager.QuitApplication();
    }

    private static async Task<ApplicationInfo> AskGatekeeper(string server)
    {
        using var access = BackendAccess.To(folder: "", server);
        return await access.AskGatekeeper();
    }
}
