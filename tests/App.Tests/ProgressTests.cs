/*
 * Checks what the app stores about a user (review prompts, tutorial stages, messages per login)
 * and the text its analytics calls log. The review tests read and write one Preferences object,
 * which xUnit creates anew for each test with the class instance. The tests of saved files work in
 * a fresh temporary folder and build a second object on the same path to stand for the next start,
 * so they see what reached the disk and not what the first object remembers. The analytics test
 * reads the log lines collected by the base class.
 */
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.Messages;

namespace Tavorin.Zorvik.App.Tests;

/// <summary>What the app saves about its users between two starts, and its analytics events.</summary>
public sealed class ProgressTests : LoopTest
{
    private readonly Preferences preferences = new();

    [Fact]
    public void People_are_asked_for_a_review_after_a_won_game_and_ever_less_often()
    {
        // Nine wins and a loss bring no question, but the next win does. Declining sets the count
        // back to 0 and moves on to the next threshold, so the following rounds need 49 and 99
        // wins before the loss.
        var review = new InAppReviewManager(preferences, "https://example.org");
        foreach (var threshold in new[] { 10, 50, 100 })
        {
            Play(threshold - 1);
            Assert.False(review.AppShouldAskForReview);
            review.IncreaseGamesPlayedCount(isWin: false);
            Assert.False(review.AppShouldAskForReview);
            Play(1);
            Assert.True(review.AppShouldAskForReview);
            review.ReviewRequestDeclined();
            Assert.Equal((false, 0), (review.AppShouldAskForReview, review.GamesPlayed));
        }
        // The third refusal was the last one: even 1000 more wins bring no question.
        Play(1000);
        Assert.False(review.AppShouldAskForReview);

        void Play(int games)
        {
            for (var i = 0; i < games; i++)
                review.IncreaseGamesPlayedCount(isWin: true);
        }
    }

    [Theory]
    [InlineData(10, true, false)]
    [InlineData(30, false, true)]
    public void A_yes_keeps_the_threshold_and_a_no_keeps_an_unknown_one(int threshold, bool accepted, bool isLast)
    {
        // The stored 2 stands for two earlier refusals. Declining now sets DontAskAnymore, while
        // accepting leaves it unset and records the rating. The threshold 30 is none of 10, 50 and
        // 100, and a refusal must leave it as it is.
        preferences.Set(InAppReviewManager.KEY_GAMES_PLAYED_THRESHOLD, threshold);
        preferences.Set(InAppReviewManager.KEY_DONT_ASK_ANYMORE, 2);
        var review = new InAppReviewManager(preferences, "https://example.org");
        if (accepted)
            review.ReviewRequestAccepted();
        else
            review.ReviewRequestDeclined();
        Assert.Equal((accepted, threshold, isLast), (review.HasRatedApp, review.GamesPlayedThreshold, review.DontAskAnymore));
    }

    [Fact]
    public void Without_a_page_for_reviews_the_user_is_never_asked()
    {
        // The win still counts, from 99 to 100, which is beyond the first threshold of 10, so the
        // count alone would be reason to ask.
        preferences.Set(InAppReviewManager.KEY_GAMES_PLAYED, 99);
        var review = new InAppReviewManager(preferences, storePage: "");
        review.IncreaseGamesPlayedCount(isWin: true);
        Assert.Equal((100, false), (review.GamesPlayed, review.AppShouldAskForReview));
    }

    [Fact]
    public void The_tour_of_each_user_goes_on_where_it_was_left_until_it_is_reset()
    {
        var path = Path.Combine(Directory.CreateTempSubdirectory("tour-").FullName, "TutorialProgress.json");
        var ada = new LocalTutorialProgression(path, "ada");
        // The constructor already writes an entry without stages. The list of users is JSON inside
        // a JSON string, hence the escaped quotes.
        Assert.Equal("""{"Version":"1","Json":"[{\"UserHash\":\"ada\",\"Stages\":[]}]"}""", File.ReadAllText(path));
        ada.CompleteStage("b");
        new LocalTutorialProgression(path, "bob").OverWrite(["a", "b", "a"]);

        // The new object reads the file again and so knows the entry that was saved for bob in the
        // meantime.
        ada = new LocalTutorialProgression(path, "ada");
        ada.CompleteAll(["a", "b", "c"]);
        // An empty list of stages counts as finished.
        Assert.True(ada.GetTutorialFinished(["a", "c"]) && ada.GetTutorialFinished([]) && !ada.GetTutorialFinished(["d"]));
        // Reset writes null stages for ada alone and leaves bob's list with its order and its
        // duplicate. The running object still reports its stages as completed; the reset shows in
        // the next object made from the file.
        ada.Reset();
        Assert.True(ada.HasCompleted("a"));
        Assert.Equal(
            """{"Version":"1","Json":"[{\"UserHash\":\"ada\",\"Stages\":null},{\"UserHash\":\"bob\",\"Stages\":[\"a\",\"b\",\"a\"]}]"}""",
            File.ReadAllText(path));
        Assert.False(new LocalTutorialProgression(path, "ada").HasCompleted("a"));
    }

    [Fact]
    public void A_tour_that_another_program_has_to_itself_is_not_written_over()
    {
        var path = Path.Combine(Directory.CreateTempSubdirectory("tour-").FullName, "TutorialProgress.json");
        new LocalTutorialProgression(path, "ada").CompleteStage("a");
        // FileShare.None keeps the file from being opened a second time. The constructor has to
        // pass the IOException on: if it began with an empty list instead, a later save would wipe
        // out the stages.
        using (new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.None))
            Assert.Throws<IOException>(() => new LocalTutorialProgression(path, "ada"));
        Assert.True(new LocalTutorialProgression(path, "ada").HasCompleted("a"));
    }

    [Fact]
    public void Missing_entries_in_the_files_of_a_user_lock_nobody_out()
    {
        var folder = Directory.CreateTempSubdirectory("null-").FullName;
        var (tour, notes) = (Path.Combine(folder, "tour"), Path.Combine(folder, "notes"));
        File.WriteAllText(tour, """{"Version":"1","Json":"[null]"}""");
        File.WriteAllText(notes, """{"Version":"1","Json":"[null]"}""");
        new LocalTutorialProgression(tour, "ada").CompleteStage("a");
        Assert.True(new LocalTutorialProgression(tour, "ada").HasCompleted("a"));
        // Constructing the object is the whole step: it reads the list, drops the null entry and
        // writes the file back.
        _ = new LocalMessagePerLoginPersistence(notes);
        Assert.Equal("""{"Version":"1","Json":"[]"}""", File.ReadAllText(notes));
    }

    [Fact]
    public void Analytics_events_leave_out_unknown_values()
    {
        // The -1 is left out as unknown, whereas the duration 0 of LeaveRoom is a real value and
        // stays. A null chapter is written as NONE.
        ZORAnalytics.CancelGameInvite("Hearts", -1);
        ZORAnalytics.GameInvitePlayer("Hearts", 12.5);
        ZORAnalytics.LeaveRoom("Hearts", asHost: true, 3, 0);
        ZORAnalytics.TourSkipped(null);
        ZORAnalytics.MuteAudio("Hearts", "private", mute: true, self: false);
        Assert.Equal(
            [
                "cancel_game_invite game=Hearts", "game_invite duration=12.5",
                "leave_room game=Hearts, is_host=yes, player_count=3, duration=0", "tour_skipped skipped_at_chapter=NONE",
                "mute_audio game=Hearts, environment=private, state=muted, is_self=no",
            ],
            Logged.Select(line => line["[ZOR-ANALYTICS] ".Length..]));
    }
}
