using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Services;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.App.Services;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Art;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table;
using Tavorin.Zorvik.Table.Chat;

namespace Tavorin.Zorvik.Client;

/// <summary>Everything that screens and games find in the container. What the backend will bring has a stand-in on this device.</summary>
internal static class Services
{
    /// <summary>In seconds.</summary>
    private const double LongestWait = 2;

    /// <summary>What the gatekeeper would switch on.</summary>
    private static readonly Dictionary<string, string> Gatekeeper = new() { [FeatureFlagsConstants.SolitaireHints] = "true" };

    /// <summary>Start-up calls this once, before the first screen.</summary>
    /// <param name="preferences">What the person has set.</param>
    /// <param name="player">Who will play, as soon as the backend has told. Without a backend that is nobody in particular.</param>
    /// <param name="media">Fetches pictures. Without it, only what is on this device can be seen.</param>
    public static void Register(Preferences preferences, Task<LocalPlayer>? player = null, MediaAssetManager? media = null)
    {
        GameContent.Register();
        LanguageManager.Init(preferences);
        FeatureFlags.SetEnabledFlags(GatekeeperFeatureFlagsProvider.Create(Gatekeeper).EnabledFeatureFlags);
        TaggedEngineLogger.Enabled = DebugBuild.IsOn || FeatureFlags.Enabled(FeatureFlagsConstants.Logging);
        DI.Register<IUpdateService>(new EmptyUpdateService());
        DI.Register(SoundManager.Create(preferences));

        DI.Register(media ?? new MediaAssetManager(Path.Combine(Path.GetTempPath(), "zorvik_media"), new Web()));
        DI.Register(new ContentCatalogs(DI.Get<MediaAssetManager>()));
        DI.Register<ILegalProvider>(new LocalLegalProvider(LegalStore.Load));
        var art = new RemoteContentLoader(DI.Get<ContentCatalogs>());
        DI.Register<ICardLoader>(art);
        DI.Register<ITableLoader>(art);
        DI.Register<IAvatarLoader>(art);
        DI.Register<IEmoteLoader>(art);
        DI.Register<IPhraseLoader>(art);
        BackgroundView.DefaultSprite = Artworks.Night;
        BackgroundView.DefaultTable = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        DI.Register(ViewController.Create());
        DI.Get<ViewController>().OpenBackground();

        var place = new SceneObject("network", GameLoop.Current.Scene.Root);
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport())));
        DI.Register<IMatchNetworkManager>(network);
        DI.Register<INetworkManager>(network);
        DI.Register<ISoloGameResults>(new OfflineGameResultHelper(new SoloGameApiInMemory()));
        DI.Register<IInAppReview>(new GamesPlayed(preferences));
        DI.Register(new BotDataGenerator(ct => Await(player ?? Task.FromResult(Nobody), ct)));
    }

    /// <summary>No game waits long for the backend: this one can be played without.</summary>
    private static async Task<LocalPlayer> Await(Task<LocalPlayer> player, CancellationToken ct)
    {
        var end = Clock.Time + LongestWait;
        while (!player.IsCompleted && Clock.Time < end)
            await Clock.NextFrame(ct);
        return player.IsCompletedSuccessfully ? player.Result : Nobody;
    }

    /// <summary>Who plays while the backend can't be reached.</summary>
    private static LocalPlayer Nobody { get; } = new(
        UserId: "1",
        new AvatarData("You", UserHash: "", IsGuest: true, Position: 1, Items.Equipped(InventoryItemType.Avatar, AvatarContentConstants.DefaultId)),
        Items.DefaultCosmetics);

    /// <summary>Counts, but never asks: there is no store to review the app in.</summary>
    private sealed class GamesPlayed(Preferences preferences) : IInAppReview
    {
        private const string CountKey = "games_played";

        public void IncreaseGamesPlayedCount(bool isWin) => preferences.Set(CountKey, preferences.Get(CountKey, 0) + 1);
    }
}
