using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Finds the pictures of the players, and keeps their photos until the game is over.</summary>
public sealed class AvatarUIResourceLoader(IAvatarLoader avatarLoader) : IDisposable
{
    private const string DefaultAvatar = "Default";

    private readonly List<Picture> photos = [];

    /// <param name="players">The players by id.</param>
    /// <param name="tryUseProfileImage">Whether photos may be shown: not among strangers.</param>
    /// <param name="ct">Ends the loading.</param>
    public async Task<IReadOnlyDictionary<uint, PublicProfileAvatar>> LoadAvatarOrProfileImages(
        IReadOnlyDictionary<uint, AvatarData> players, bool tryUseProfileImage, CancellationToken ct)
    {
        var images = await Task.WhenAll(players.Select(player => Load(player.Key, player.Value, tryUseProfileImage, ct)));
        return players.Keys.Zip(images).ToDictionary(entry => entry.First, entry => entry.Second);
    }

    public void Dispose()
    {
        photos.ForEach(photo => photo.Dispose());
        photos.Clear();
    }

    private async Task<PublicProfileAvatar> Load(uint id, AvatarData player, bool tryUseProfileImage, CancellationToken ct)
    {
        if (tryUseProfileImage && !string.IsNullOrEmpty(player.ProfileImageUrl)
            && await TextureUtil.GetRemoteTexture(player.ProfileImageUrl, ct) is { } photo)
        {
            photos.Add(photo);
            return new PublicProfileAvatar(player.Avatar, null, FoundPicture.Of(photo).Artwork);
        }

        var avatar = player.Avatar?.InventoryItem?.RemoteContentId;
        if (avatar is null)
            Log.Error($"User with id {id} had no valid equipped avatar! Will show default avatar instead.");
        return new PublicProfileAvatar(player.Avatar, await avatarLoader.LoadAvatar(avatar ?? DefaultAvatar, ct));
    }
}
