using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game;

/// <summary>The one way into every game.</summary>
public static class GameFlowCreator
{
    /// <summary>Puts a game together, with its table if this device has one. The flow plays it.</summary>
    public static Task<IGameFlow> Create(GameSetup setup, CancellationToken ct) =>
        throw new ArgumentOutOfRangeException("GameMode", setup.Match.GameMode, "No such game is played.");
}
