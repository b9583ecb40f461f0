using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The backend's record of an offline game. If it cannot be kept, the game goes on.</summary>
public interface ISoloGameResults
{
    Task CreateOfflineGameResult(long gameId, CancellationToken ct);

    Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct);
}

/// <summary>Counts the games that were played, so that the app asks for a review at a good moment.</summary>
public interface IInAppReview
{
    void IncreaseGamesPlayedCount(bool isWin);
}
