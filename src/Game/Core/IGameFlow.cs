namespace Tavorin.Zorvik.Game.Core;

/// <summary>The course of one game.</summary>
public interface IGameFlow
{
    /// <summary>Raised once, when the game was finished or broken off.</summary>
    event Action? OnQuit;

    Task Execute(CancellationToken ct);

    /// <summary>Ends the game, even one that never began, so that it releases what it holds.</summary>
    void InvokeQuit();
}
