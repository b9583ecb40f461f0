namespace Tavorin.Nimbrel.Services;

/// <summary>What the widgets need to know of the game catalogue.</summary>
public interface IGameCodes
{
    /// <summary>The short name that reports use for a game; null when the catalogue does not have it.</summary>
    string? CodeOf(long gameId);
}
