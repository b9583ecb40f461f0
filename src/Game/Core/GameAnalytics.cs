using System.Globalization;
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>
/// Reports how the games on this device went. An offline game also gets a record on the backend.
/// A report that fails is logged, and the game goes on.
/// </summary>
public sealed class ZorClientAnalytics(bool isOffline, long gameId, ISoloGameResults results, IInAppReview review) : IGameAnalytics
{
    public void BeginGameEvent()
    {
        if (isOffline)
            Report("BeginGameEvent", () => results.CreateOfflineGameResult(gameId, CancellationToken.None)).Forget();
    }

    public void EndGameEvent(GamePlayedInfo info) => Report("EndGameEvent", async () =>
    {
        if (isOffline)
            await results.UpdateOfflineGameResult(info, CancellationToken.None);
        ZORAnalytics.GamePlayed(info.GameCode, info.GameEndingMethod, info.GameEndingState, info.Duration);
        review.IncreaseGamesPlayedCount(info.GameEndingState == "win");
    }).Forget();

    private static async Task Report(string what, Func<Task> report)
    {
        try
        {
            await report();
        }
        catch (Exception error)
        {
            Failures.Report(new InvalidOperationException($"ZorClientAnalytics handled {what} exception: {error.Message}", error));
        }
    }
}

/// <summary>For developers: games are only logged. Each counts as won, which brings up the question for a review.</summary>
public sealed class EditorClientAnalytics(bool isOffline, long gameId, IInAppReview review) : IGameAnalytics
{
    public void BeginGameEvent()
    {
        if (isOffline)
            Log.Info($"[MOCK ANALYTICS] CreateOfflineGameResult with params gameId : {gameId}");
    }

    public void EndGameEvent(GamePlayedInfo info)
    {
        var text = string.Create(CultureInfo.InvariantCulture, $"[GameCode : {info.GameCode}, GameEndingMethod : {info.GameEndingMethod}, "
            + $"GameEndingState : {info.GameEndingState}, Duration : {info.Duration}]");
        if (isOffline)
            Log.Info($"[MOCK ANALYTICS] UpdateOfflineGameResult with params gamePlayedInfo : {text}");
        Log.Info($"[MOCK ANALYTICS] GamePlayed with params gamePlayedInfo : {text}");
        review.IncreaseGamesPlayedCount(isWin: true);
        Log.Info("[MOCK ANALYTICS] IncreaseGamesPlayedCount with params win : true");
    }
}
