namespace Tavorin.Zorvik.Game.Core;

/// <summary>The course of one game.</summary>
public interface IGameFlow
{
    /// <summary>Raised once, when the game is over for whatever reason.</summary>
    event Action? OnQuit;

    Task Execute(CancellationToken ct);

    /// <summary>Ends a game that is not played any more, or never was, so that it releases what it holds.</summary>
    void InvokeQuit();
}
