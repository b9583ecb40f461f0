namespace Tavorin.Nimbrel.Services;

/// <summary>The part of the game catalogue that widgets need.</summary>
public interface IGameCodes
{
    /// <summary>The short name of a game in reports; null if the catalogue doesn't have the game.</summary>
    string? CodeOf(long gameId);
}
