using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Table.Chat;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Somebody who may sit down at a table on this device.</summary>
public abstract class TableTest : LobbyTest, IInAppReview
{
    private protected Preferences Preferences { get; } = new();

    void IInAppReview.IncreaseGamesPlayedCount(bool isWin)
    {
    }

    private protected void Enter(params string[] flags)
    {
        Start("Rowan");
        FeatureFlags.SetEnabledFlags(flags);
        var chat = new PackagedChatContent();
        DI.Register<IEmoteLoader>(chat);
        DI.Register<IPhraseLoader>(chat);
        DI.Register(new Favorite(Preferences, DI.Get<GameCatalogManager>()));
        DI.Register(new BotDataGenerator(_ => Task.FromResult(DI.Get<Inventory>().GetLocalPlayer())));
        DI.Register<ISoloGameResults>(new OfflineGameResultHelper(new SoloGameApiInMemory()));
        DI.Register<IInAppReview>(this);
        var network = new SceneObject("network", Loop.Scene.Root).Add(new MatchNetworkManager(new ZorvikKcpPeerTransport()));
        DI.Register<IMatchNetworkManager>(network);
        DI.Register<INetworkManager>(network);
    }

    private protected static GamesData Find(string code) => DI.Get<GameCatalogManager>().GameList.Single(game => game.GameCode == code);
}
