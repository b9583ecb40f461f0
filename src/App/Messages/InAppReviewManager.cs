using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>
/// Finds good moments to ask the user for a review: after a game that the user has won, and only a few times. The counts
/// belong to the device, for all its users.
/// </summary>
/// <param name="preferences">Stores the counts.</param>
/// <param name="storePage">The page where the app can be reviewed. If it is empty, the user is never asked.</param>
public sealed class InAppReviewManager(Preferences preferences, string storePage) : IInAppReview
{
    public const string KEY_GAMES_PLAYED = "games_played";
    public const string KEY_GAMES_PLAYED_THRESHOLD = "games_played_threshold";
    public const string KEY_HAS_RATED_APP = "has_rated_app";
    public const string KEY_DONT_ASK_ANYMORE = "dont_ask_anymore";

    public const int GAMES_PLAYED_THRESHOLD_1 = 10;
    public const int GAMES_PLAYED_THRESHOLD_2 = 50;
    public const int GAMES_PLAYED_THRESHOLD_3 = 100;

    private const string Tag = $"[{nameof(InAppReviewManager)}] ";

    /// <summary>
    /// Whether to ask for a review now. The caller then reports the answer with <see cref="ReviewRequestAccepted"/> or <see
    /// cref="ReviewRequestDeclined"/>.
    /// </summary>
    public bool AppShouldAskForReview { get; private set; }

    /// <summary>The games that were played since the last answer.</summary>
    public int GamesPlayed
    {
        get => preferences.Get(KEY_GAMES_PLAYED, 0);
        private set => preferences.Set(KEY_GAMES_PLAYED, value);
    }

    /// <summary>How many games have to be played before the user is asked again.</summary>
    public int GamesPlayedThreshold
    {
        get => preferences.Get(KEY_GAMES_PLAYED_THRESHOLD, GAMES_PLAYED_THRESHOLD_1);
        private set => preferences.Set(KEY_GAMES_PLAYED_THRESHOLD, value);
    }

    public bool HasRatedApp
    {
        get => preferences.Get(KEY_HAS_RATED_APP, 0) == 1;
        private set => preferences.Set(KEY_HAS_RATED_APP, value ? 1 : 0);
    }

    public bool DontAskAnymore
    {
        get => preferences.Get(KEY_DONT_ASK_ANYMORE, 0) == 1;
        private set => preferences.Set(KEY_DONT_ASK_ANYMORE, value ? 1 : 0);
    }

    public bool LastThresholdReached => GamesPlayedThreshold == GAMES_PLAYED_THRESHOLD_3;

    public void IncreaseGamesPlayedCount(bool isWin)
    {
        GamesPlayed++;
        Evaluate(isWin);
    }

    public void Evaluate(bool lastGameWasWin)
    {
        Log.Info($"{Tag}Evaluating...");
        var (ask, reason) =
            DontAskAnymore ? (false, "No need to ask anymore.")
            : storePage.Length == 0 ? (false, "There is no page to review the app on.")
            : !lastGameWasWin ? (false, $"Last game not won, app should NOT ask for review {Counts()}")
            : GamesPlayed < GamesPlayedThreshold ? (false, $"Not enough games have been played yet to ask for a review {Counts()}")
            : (true, $"App should ask for review {Counts()}");
        AppShouldAskForReview = ask;
        Log.Info(Tag + reason);

        string Counts() => $"(played: {GamesPlayed}, threshold: {GamesPlayedThreshold})";
    }

    public void ReviewRequestDeclined()
    {
        ResetAndIncreaseThreshold();
        ZORAnalytics.ReviewRequestResponse(accepted: false);
        Log.Info($"{Tag}Review request declined, next threshold is {GamesPlayedThreshold} games played.");
    }

    /// <summary>The threshold stays the same, so the user is asked again after as many games.</summary>
    public void ReviewRequestAccepted()
    {
        HasRatedApp = true;
        ResetAndIncreaseThreshold();
        ZORAnalytics.ReviewRequestResponse(accepted: true);
        Log.Info($"{Tag}Review request accepted.");
    }

    /// <summary>Opens the page for reviews in the browser.</summary>
    public void TriggerReviewRequest() => AppManager.OpenUrl(storePage);

    private void ResetAndIncreaseThreshold()
    {
        AppShouldAskForReview = false;
        GamesPlayed = 0;
        if (HasRatedApp || DontAskAnymore)
            return;
        switch (GamesPlayedThreshold)
        {
            case GAMES_PLAYED_THRESHOLD_1:
                GamesPlayedThreshold = GAMES_PLAYED_THRESHOLD_2;
                break;
            case GAMES_PLAYED_THRESHOLD_2:
                GamesPlayedThreshold = GAMES_PLAYED_THRESHOLD_3;
                break;
            default:
                DontAskAnymore = true;
                break;
        }
    }
}
