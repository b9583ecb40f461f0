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
        var network = Connect("network");
        DI.Register<IMatchNetworkManager>(network);
        DI.Register<INetworkManager>(network);
    }

    /// <summary>One end of a connection to a game server.</summary>
    private protected MatchNetworkManager Connect(string name, ushort port = 7777)
    {
        var place = new SceneObject(name, Loop.Scene.Root);
        return place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Port = port })));
    }

    private protected static GamesData Find(string code) => DI.Get<GameCatalogManager>().GameList.Single(game => game.GameCode == code);
}
