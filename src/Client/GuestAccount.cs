using System.Security.Cryptography;
using System.Text.Json;
using Tavorin.Nimbrel.Services;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Client;

/// <summary>
/// Makes whoever sits at this device a guest of the backend: the one within the app, or that of a server. The first start makes the
/// account, and each one after it finds the same again.
/// </summary>
/// <param name="folder">Where the app keeps its files.</param>
/// <param name="server">Scheme, host and port of a server; null for the backend within the app.</param>
/// <param name="app">Has the way to it.</param>
internal sealed class GuestAccount(string folder, string? server, Bootstrap app)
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
        await app.FindBackend();
        var (profile, credentials) = await Task.Run(FindProfile);
        if (credentials is not null)
            file.Save(credentials);

        app.User = profile.Convert();
        app.Reports.SendStartedEvent();
        return PlayerOf(profile);
    }

    /// <summary>The credentials are those of a new guest.</summary>
    private async Task<(UserProfileDTO Profile, UserCredentialsData? Credentials)> FindProfile()
    {
        var client = app.Backend.Client;
        var settings = client.Configuration;
        settings.RefreshToken = Load()?.RefreshToken;
        try
        {
            if (settings.RefreshToken is not null)
                return (await client.Call(UserApi.GetCurrentUser), null);
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            Log.Warning("The backend doesn't know this device's guest any more, so it gets a new one.");
            settings.SignOut();
        }
        var tokens = await client.Call(AuthApi.AuthGuestSignup);
        (settings.AccessToken, settings.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        return (await client.Call(UserApi.GetCurrentUser), new(null, null, tokens.AccessToken, tokens.RefreshToken));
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
