using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Loads the pictures of the players, and keeps their photos until the game is over.</summary>
/// <param name="avatarLoader">Loads the avatars.</param>
/// <param name="web">The client that downloads the photos, by default the app's own.</param>
public sealed class AvatarUIResourceLoader(IAvatarLoader avatarLoader, Web? web = null) : IDisposable
{
    private const string DefaultAvatar = "Default";

    /// <summary>The most seconds to wait for photos, since the other players are waiting at the table.</summary>
    private const double LongestWaitForPhotos = 8;

    private readonly List<FoundPicture> photos = [];

    /// <param name="players">The players by id.</param>
    /// <param name="tryUseProfileImage">Whether photos may be shown, as in private games.</param>
    /// <param name="ct">Cancels the loading.</param>
    public async Task<IReadOnlyDictionary<uint, PublicProfileAvatar>> LoadAvatarOrProfileImages(
        IReadOnlyDictionary<uint, AvatarData> players, bool tryUseProfileImage, CancellationToken ct)
    {
        using var late = CancellationTokenSource.CreateLinkedTokenSource(ct);
        using var patience = GameLoop.Current.After(LongestWaitForPhotos, late.Cancel);
        var images = await Task.WhenAll(players.Select(async player =>
            (tryUseProfileImage ? await LoadPhoto(player.Value, late.Token) : null) ?? await LoadAvatar(player.Key, player.Value, ct)));
        return players.Keys.Zip(images).ToDictionary(entry => entry.First, entry => entry.Second);
    }

    /// <summary>Loads the pictures of a player's badges.</summary>
    public async Task<PublicProfileAchievement> FetchAchievements(AchievementCosmeticsData achievements, CancellationToken ct)
    {
        var ids = achievements.Badges.Select(badge => badge.InventoryItem?.RemoteContentId ?? "").Where(id => id.Length > 0).Distinct().ToList();
        var images = await Task.WhenAll(ids.Select(id => avatarLoader.LoadAvatar(id, ct)));
        return new PublicProfileAchievement(achievements.Badges, ids.Zip(images).ToDictionary());
    }

    public void Dispose()
    {
        photos.ForEach(photo => photo.Dispose());
        photos.Clear();
    }

    /// <summary>The photo of a player; null if there is none, or it doesn't arrive in time.</summary>
    private async Task<PublicProfileAvatar?> LoadPhoto(AvatarData player, CancellationToken late)
    {
        try
        {
            if (string.IsNullOrEmpty(player.ProfileImageUrl)
                || await TextureUtil.GetRemoteTexture(player.ProfileImageUrl, late, web, ProfilePhoto.MostPixels) is not { } photo)
                return null;
            var found = FoundPicture.Of(photo);
            photos.Add(found);
            return new PublicProfileAvatar(player.Avatar, null, found.Artwork);
        }
        catch (OperationCanceledException)
        {
            return null;
        }
    }

    private async Task<PublicProfileAvatar> LoadAvatar(uint id, AvatarData player, CancellationToken ct)
    {
        var avatar = player.Avatar?.InventoryItem?.RemoteContentId;
        if (avatar is null)
            Failures.Report(new InvalidDataException($"User with id {id} had no valid equipped avatar! Will show default avatar instead."));
        return new PublicProfileAvatar(player.Avatar, await avatarLoader.LoadAvatar(avatar ?? DefaultAvatar, ct));
    }
}
