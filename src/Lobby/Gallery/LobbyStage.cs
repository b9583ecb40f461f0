using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Gallery;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Gallery;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>Makes the app for the gallery's pages of the lobby. No user is signed in.</summary>
public sealed class LobbyStage : IGalleryStage
{
    public void Set() => Open();

    public static AppPass Open()
    {
        LobbyContent.Register();
        var app = SampleBackend.Open();
        DI.Register<IPortraits>(new PackagedPortraits(), DI.StartScope("Gallery"));
        return app;
    }

    /// <summary>Opens a screen in front of the app's usual background.</summary>
    public static T Open<T>()
        where T : IView
    {
        var screens = Open().Screens;
        screens.OpenBackground();
        return screens.OpenView<T>();
    }

    /// <summary>The header with a title and the way back, for a page that is opened below it.</summary>
    /// <param name="title">The key of the title.</param>
    /// <param name="app">The app that was opened before; null opens one.</param>
    public static (ViewController Screens, LandingView Header) OpenHeader(string title, AppPass? app = null)
    {
        var screens = (app ?? Open()).Screens;
        var header = new LandingView();
        screens.Open(() => header, default).Forget();
        header.UpdateProfilePicture(Samples.Me);
        header.Collapse();
        header.SetNewTitle(title.Localise(), default).Forget();
        header.SelectClose(default).Forget();
        return (screens, header);
    }

    /// <summary>Shows avatars that come with the app, and no photos.</summary>
    private sealed class PackagedPortraits : IPortraits
    {
        public event Action OnChanged
        {
            add { }
            remove { }
        }

        public Task<FoundPicture?> Find(UserProfilePublicData person, bool onlyAvatar, CancellationToken ct) =>
            FindAvatar(person.EquippedItems.SelectItemOfType(InventoryItemType.Avatar)?.InventoryItem?.RemoteContentId);

        public Task<FoundPicture?> FindOwn(UserProfileData me, bool onlyAvatar, CancellationToken ct) => FindAvatar(null);

        /// <summary>The face of a computer player, by its content id.</summary>
        public Task<FoundPicture?> FindPhoto(AssetData? photo) => Task.FromResult(
            PackagedContent.Avatars.TryGetValue(photo?.Url ?? "", out var face) ? new FoundPicture(face) : null);

        private static Task<FoundPicture?> FindAvatar(string? contentId) =>
            Task.FromResult<FoundPicture?>(new(PackagedContent.Avatars[contentId ?? AvatarContentConstants.DefaultId]));
    }
}
