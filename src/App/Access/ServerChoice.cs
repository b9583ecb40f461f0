using System.Diagnostics.CodeAnalysis;
using Tavorin.Nimbrel.Engine.Storage;

namespace Tavorin.Zorvik.App.Access;

/// <summary>
/// The server that the user has chosen within the app, which this device keeps. With another one the app starts anew, because nearly
/// everything in it belongs to its server.
/// </summary>
/// <param name="preferences">The settings that are saved on this device.</param>
/// <param name="isGiven">Whether the app was started with the address of a server, which goes first.</param>
public sealed class ServerChoice(Preferences preferences, bool isGiven = false)
{
    private const string Key = "server";

    /// <summary>Asks the server at an address whether it is up.</summary>
    public Func<string, Task<ApplicationInfo>> Ask { private get; init; } = AskGatekeeper;

    /// <summary>Whether the user can choose a server here.</summary>
    public bool IsFree => !isGiven;

    /// <summary>The address of the chosen server; null if there is none, or if another one goes first.</summary>
    public string? Chosen => IsFree && TryRead(preferences.Get(Key, ""), out var server) ? server : null;

    /// <summary>Leaves the chosen server; null if there is none.</summary>
    public Action? WayBack => Chosen is null ? null : Leave;

    /// <summary>Whether the app starts anew after this one has ended.</summary>
    public bool StartsAnew { get; private set; }

    /// <summary>The link with which the app starts anew; null if there is none.</summary>
    public string? NextLink { get; private set; }

    /// <summary>Reads an address as people type it, such as "cards.example.org:8080", and drops what follows the port.</summary>
    public static bool TryRead(string typed, [NotNullWhen(true)] out string? server)
    {
        var text = typed.Trim();
        server = AppManager.IsWebAddress(text.Contains("://", StringComparison.Ordinal) ? text : $"http://{text}", out var address)
            ? $"{address.Scheme}://{address.Authority}"
            : null;
        return server is not null;
    }

    /// <summary>Keeps a server and starts the app anew with it, if it is up. False if it is closed, or doesn't answer within a few seconds.</summary>
    /// <param name="server">The server's address.</param>
    /// <param name="ct">The user no longer waits for the answer.</param>
    /// <param name="link">The link to follow there.</param>
    public async Task<bool> TryJoin(string server, CancellationToken ct, string? link = null)
    {
        var asking = Ask(server);
        var isUp = await Patience.IsDoneSoon(asking, ct) && (await asking).Status == ApplicationInfo.ServerStatus.Ok;
        ct.ThrowIfCancellationRequested();
        if (isUp)
            StartAnew(() => preferences.Set(Key, server), link);
        return isUp;
    }

    /// <summary>Forgets the chosen server, and starts the app anew on this device alone.</summary>
    public void Leave() => StartAnew(() => preferences.Remove(Key));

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
