using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table;

/// <summary>Makes any game on this device.</summary>
public static class GameFlowCreator
{
    /// <summary>Makes a game and its table. The flow plays the game.</summary>
    public static Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct) =>
        Tables.Of(setup.Match.GameMode).Create(setup, services, ct);
}
