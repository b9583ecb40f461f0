using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Table.Chat;
using Tavorin.Zorvik.Game.Table.Seats;

namespace Tavorin.Zorvik.Game.Table.Gallery;

internal sealed class GamePages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        new("game/spades", async _ => await Start(GameMode.Spades)) { Seconds = 8 },
        new("game/solitaire", async _ => await Start(GameMode.Solitaire)) { Seconds = 8 },
    ];

    /// <summary>All that a table needs, and the background behind it.</summary>
    public static void Furnish()
    {
        GameContent.Register();
        FeatureFlags.SetEnabledFlags([.. FeatureFlagsConstants.DefaultFeatureFlags, FeatureFlagsConstants.SolitaireHints]);
        ViewController.Create();
        BackgroundView.DefaultSprite = PackagedContent.Tables[TableContentConstants.DefaultTableId];
        ViewController.Instance!.OpenBackground();
        DI.Register<INetworkManager>(new Quiet());
        DI.Register<IEmoteLoader>(new PackagedChatContent());
        DI.Register<IPhraseLoader>(new PackagedChatContent());
        DI.Register<ICardLoader>(new ContentLoader());
        DI.Register<IAvatarLoader>(new ContentLoader());
        DI.Register<ISoloGameResults>(new Quiet());
        DI.Register<IInAppReview>(new Quiet());
    }

    private static async Task Start(GameMode mode)
    {
        Furnish();
        string[] names = mode == GameMode.Solitaire ? ["You"] : ["You", "Odette", "Marlowe", "Ingrid"];
        var users = names.Select((name, i) => (Id: (uint)i + 1, Name: name)).ToDictionary(user => user.Id, user => new UserData(user.Name, user.Name));
        var avatars = users.ToDictionary(user => user.Value.UserID, user => new AvatarData(user.Value.UserName, user.Value.UserID, false, user.Key,
            new UserInventoryItemData(new InventoryItemData(0, "", "", PackagedContent.Avatars.Keys.ElementAt((int)user.Key - 1), InventoryItemType.Avatar), true, 1, false)));
        var match = new ClientsConnectedData(Guid.NewGuid(), null, users, new Dictionary<string, IReadOnlyList<uint>>(), mode, [], mode.GetGameCode());
        var game = await GameFlowCreator.Create(
            new GameSetup(match, [], avatars, users.ToDictionary(user => user.Value.UserID, _ => new GameCosmeticData(null, null, null)), ChatData.Default)
            { IsOffline = true }, default);
        game.Execute(default).Forget();
    }

    private sealed class Quiet : INetworkManager, ISoloGameResults, IInAppReview
    {
        public event Action? OnDisconnected;
        public void DisconnectClient(byte[]? info = null) => OnDisconnected?.Invoke();
        public void AddGamePausedListener(Guid matchId, Action<string, bool> listener) { }
        public void RemoveGamePausedListener(Guid matchId) { }
        public void PauseGame(bool pause) { }
        public Task BeginGameScore(Guid matchId, CancellationToken ct) => Task.CompletedTask;
        public Task RestartGameScore(Guid matchId, CancellationToken ct) => Task.CompletedTask;
        public Task<IReadOnlyList<RankingData>> EndGameScore(Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct) => Task.FromResult<IReadOnlyList<RankingData>>([]);
        public Task CreateOfflineGameResult(long gameId, CancellationToken ct) => Task.CompletedTask;
        public Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct) => Task.CompletedTask;
        public void IncreaseGamesPlayedCount(bool isWin) { }
    }
}
