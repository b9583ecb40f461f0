using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Security;
using Tavorin.Nimbrel.Services;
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
internal sealed class GuestAccount(string folder, string? server)
{
    /// <summary>Each server knows its own guests.</summary>
    private readonly string path = Path.Combine(
        folder, server is null ? "guest_user.dat" : $"guest_user.{Uri.EscapeDataString(new Uri(server).Authority)}.dat");

    /// <summary>Fails if the backend can't be reached.</summary>
    public async Task<LocalPlayer> SignIn()
    {
        // The first picture goes first. All that follows, compiling included, happens on other threads.
        await Clock.NextFrame();
        await Clock.NextFrame();
        return await Task.Run(async () => PlayerOf(await FindProfile()));
    }

    private async Task<UserProfileDTO> FindProfile()
    {
        HttpMessageHandler way = server is null
            ? new InProcess(new ZorvikService(new ServiceSettings(Path.Combine(folder, "backend"))))
            : new SocketsHttpHandler();
        var settings = new Configuration { BasePath = new ZorvikRemoteConfig(server ?? InProcess.Server).BasePath, RefreshToken = Load() };
        var client = new ApiClient(settings, new Web(way));
        try
        {
            if (settings.RefreshToken is not null)
                return await client.Call(UserApi.GetCurrentUser);
        }
        catch (ApiException error) when (error.ErrorCode == 401)
        {
            Log.Warning("The backend doesn't know this device's guest any more, so it gets a new one.");
            settings.SignOut();
        }
        var tokens = await client.Call(AuthApi.AuthGuestSignup);
        Save(tokens);
        (settings.AccessToken, settings.RefreshToken) = (tokens.AccessToken, tokens.RefreshToken);
        return await client.Call(UserApi.GetCurrentUser);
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

    /// <summary>The refresh token of this device's guest, if it has one.</summary>
    private string? Load()
    {
        try
        {
            if (!File.Exists(path))
                return null;
            return UserCredentialsData.FromJson(Encrypt.DecryptString(File.ReadAllText(path), Secret())).RefreshToken;
        }
        catch (Exception error) when (error is FormatException or CryptographicException or JsonException)
        {
            Log.Warning($"{path} is damaged, so this device gets a new guest: {error.Message}");
            return null;
        }
    }

    private void Save(Oauth2TokensDTO tokens)
    {
        var credentials = new UserCredentialsData(userName: null, password: null, tokens.AccessToken, tokens.RefreshToken);
        WholeFile.Write(path, Encoding.UTF8.GetBytes(Encrypt.EncryptString(credentials.ToJson(), Secret())));
    }

    private EncryptionSecret Secret() => EncryptionSecret.Load(Path.Combine(folder, "encryption.json"));
}
