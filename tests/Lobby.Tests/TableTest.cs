using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Tests in which the user may sit down at a table.</summary>
public abstract class TableTest : LobbyTest
{
    private protected void Enter(params string[] flags) => Enter(isGuest: false, flags);

    private protected void Enter(bool isGuest, params string[] flags)
    {
        Start("Rowan", isGuest);
        FeatureFlags.SetEnabledFlags(flags);
    }

    private protected GamesData Find(string code) => App.Games.GameList.Single(game => game.GameCode == code);
}
