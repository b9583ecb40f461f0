using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table;

/// <summary>The one way into every game on a device.</summary>
public static class GameFlowCreator
{
    /// <summary>Puts a game together, with its table. The flow plays it.</summary>
    public static Task<IGameFlow> Create(GameSetup setup, TableServices services, CancellationToken ct) =>
        Tables.Of(setup.Match.GameMode).Create(setup, services, ct);
}
