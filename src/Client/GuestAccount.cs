using System.Security.Cryptography;
using System.Text.Json;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.LiveChat;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Makes whoever sits at this device a guest of the backend: the one within the app, or that of a server. The first start makes the
/// account, and each one after it finds the same again.
/// </summary>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="server">Scheme, host and port of a server; null for the backend within the app.</param>
/// <param name="web">The way there.</param>
internal sealed class GuestAccount(string folder, string? server, Web web)
{
    /// <summary>Each server knows its own guests.</summary>
    private readonly UserPersistence file = new(
        folder, server is null ? UserPersistence.GuestUserFile : $"guest_user.{Uri.EscapeDataString(new Uri(server).Authority)}.dat");

    /// <summary>Also lets the backend know of this app, until it ends. Fails if the backend can't be reached.</summary>
    public async Task<LocalPlayer> SignIn()
    {
        // The first picture goes first. All that follows, compiling included, happens on other threads.
        await Clock.NextFrame();
        await Clock.NextFrame();
        var (client, profile, credentials) = await Task.Run(FindProfile);
        if (credentials is not null)
            file.Save(credentials);

        var users = new UserManager(client, folder);
        var app = new AppServices(client, () => users.UserProfile, () => null);
        users.Reports = app;
        AppManager.Start(app);
        GameLoop.Current.SayingGoodbye += app.SendExitedEvent;
        DI.Register(client);
        StartManagers(client, users, app).Forget();
        return PlayerOf(profile);
    }

    /// <summary>No game waits for them.</summary>
    private static async Task StartManagers(ApiClient client, UserManager users, AppServices app)
    {
        var (access, refresh) = (client.Configuration.AccessToken, client.Configuration.RefreshToken);
        await AppManager.Initialize(client, users, app, new EmptyLiveChat(), () => null, CancellationToken.None);
        if (!users.LoggedIn)
            await users.Login(new(null, null, access, refresh), CancellationToken.None);
    }

    /// <summary>The credentials are those of a new guest.</summary>
    private async Task<(ApiClient Client, UserProfileDTO Profile, UserCredentialsData? Credentials)> FindProfile()
    {
        var address = new ZorvikRemoteConfig(server ?? InProcess.Server).BasePath;
        var settings = new Configuration { BasePath = address, RefreshToken = Load()?.RefreshToken };
        var client = new ApiClient(settings, web);
        try
        {
            if (settings.RefreshToken is not null)
                return (client, await client.Call(UserApi.GetCurrentUser), null);
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            Log.Warning("The backend doesn't know this device's guest any more, so it gets a new one.");
            settings.SignOut();
        }
        var tokens = await client.Call(AuthApi.AuthGuestSignup);
        (settings.AccessToken, settings.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        return (client, await client.Call(UserApi.GetCurrentUser), new(null, null, tokens.AccessToken, tokens.RefreshToken));
    }

    private static LocalPlayer PlayerOf(UserProfileDTO profile) => new(
        $"{profile.UserId}",
        new AvatarData(
            profile.DisplayName ?? "", profile.UserHash ?? "", profile.Guest, Position: 1, Worn(profile, InventoryItemTypeDTO.Avatar)),
        new GameCosmeticData(
            Worn(profile, InventoryItemTypeDTO.Carddeck),
            Worn(profile, InventoryItemTypeDTO.Cardback),
            Worn(profile, InventoryItemTypeDTO.Table)));

    private static UserInventoryItemData? Worn(UserProfileDTO profile, InventoryItemTypeDTO type) =>
        profile.UserInventoryItems?.Find(owned => owned.Active && owned.InventoryItem?.Type == type)?.Convert();

    /// <summary>What opens this device's guest, if it has one.</summary>
    private UserCredentialsData? Load()
    {
        try
        {
            return file.Load();
        }
        catch (Exception error) when (error is FormatException or CryptographicException or JsonException)
        {
            Log.Warning($"What was kept of this device's guest is damaged, so it gets a new one: {error.Message}");
            return null;
        }
    }
}
