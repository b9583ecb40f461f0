namespace Tavorin.Zorvik.Game.Core;

/// <summary>Is told everything that happens in a game. No call waits for an answer.</summary>
public interface IGameListener<in TData>
{
    /// <summary>Receives the whole state after every step.</summary>
    void PushGame(TData data);

    /// <summary>Receives an event of the game, one of <see cref="GameActions"/>.</summary>
    void PushAction(string action);
}

/// <summary>The events that a flow pushes. A seat that has seen the end of a round answers with the same text.</summary>
public static class GameActions
{
    public const string StartGame = "Start";
    public const string EndRound = "RoundEnded";
    public const string EndGame = "GameEnded";
}
