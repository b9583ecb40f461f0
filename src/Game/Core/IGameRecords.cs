using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>The backend's record of a game that runs on this device alone. Keeping it never fails the game.</summary>
public interface ISoloGameResults
{
    Task CreateOfflineGameResult(long gameId, CancellationToken ct);

    Task UpdateOfflineGameResult(GamePlayedInfo info, CancellationToken ct);
}

/// <summary>Counts the games that were played, to ask at a good moment how people like the app.</summary>
public interface IInAppReview
{
    void IncreaseGamesPlayedCount(bool isWin);
}
