/*
 * Runs the guided tour in a simulated lobby and reads the texts of its bubbles as a user would see
 * them. SignIn prepares a guest or a registered user, Begin starts the tour, and the tests then
 * press buttons and step the loop, since animations and screens only move on when time does.
 * Progress is kept in a file and counted by chapter, so several tests begin the tour a second time
 * to see what was remembered. The last theory needs no tour: it checks the placing of the bubble
 * by numbers alone.
 */
using System.Numerics;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Tour;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>The guided tour for new users.</summary>
public sealed class TourTests : LobbyTest
{
    private const string Agree = "Yes, please";

    private static readonly string[] Stages = ["Settings", "Friends", "Leaderboard", "Games", "Inventory", "Store"];

    /// <summary>
    /// Stands for whatever may interrupt the tour from outside. It can be cancelled once per test,
    /// and Begin takes that into account.
    /// </summary>
    private readonly CancellationTokenSource pass = new();

    /// <summary>The tour's progress, read from its file.</summary>
    private ITutorialProgression Progress
    {
        get
        {
            // App.Tour can be null, so the registration has to come before the read.
            App.RegisterTutorialDependencies();
            return App.Tour!;
        }
    }

    /// <summary>
    /// Keeps the order of Stages, so the tests can compare it with a plain list.
    /// </summary>
    private IEnumerable<string> Done => Stages.Where(Progress.HasCompleted);

    /// <summary>The bubble's text, up to its first full stop.</summary>
    private string? Said => Seen<TutorialArrow>().SingleOrDefault()?.Object.FindAll<Label>().ElementAt(2).Text.Split('.', '?', ':')[0];

    [Fact]
    public void A_guest_sees_what_guests_can_do_and_is_not_asked_again()
    {
        SignIn(isGuest: true);
        var tour = Begin();
        Assert.Equal(
        [
            "This is you", "Here you make an account, whenever you like", "Here are the settings", "If you ever want to see this tour again, press here",
            "Is a game new to you", "Mark the games that you like best with a star", "Find people to play with online",
            "Play against the computer, at your own pace", "Card backs, tables and characters",
            "Here you get more cards, tables and characters for coins",
        ], SeeAll());
        // The bubbles are over, but the tour still waits for the user to confirm its last message.
        Assert.False(tour.IsCompleted);
        Press("OK");
        Loop.Step(1);
        Assert.True(tour.IsCompletedSuccessfully);
        Assert.Contains(Logged, line => line.Contains("tour_completed"));
        // Guests are not led through Friends and Leaderboard, so these two stay open. The tour
        // must still count as finished for a guest, which the second Begin below shows.
        Assert.Equal(["Settings", "Games", "Inventory", "Store"], Done);
        Assert.Empty(Seen<Screen>());
        Assert.True(Begin().IsCompletedSuccessfully);
    }

    [Fact]
    public void The_tour_leaves_out_ways_to_play_that_the_device_lacks()
    {
        SignIn(isGuest: false);
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.Tutorial, FeatureFlagsConstants.HeartsOffline]);
        Begin();
        // The last bubble, about the store, is cut off. For a guest with the usual flags, "Find
        // people to play with online" stands between the star and the computer; here it must be
        // missing.
        Assert.Equal(
            ["Mark the games that you like best with a star", "Play against the computer, at your own pace", "Card backs, tables and characters"],
            SeeAll().TakeLast(4).SkipLast(1));
    }

    [Fact]
    public void A_press_on_the_explained_element_only_leads_to_the_next_step()
    {
        SignIn(isGuest: false);
        Begin();
        Press(Agree);
        Loop.Step(1);
        // Only the explained element can be pressed.
        Press("Rankings");
        Loop.Step(1);
        Assert.Equal("This is you", Said);
        // From here on the test presses the explained elements themselves and not "Next". Each
        // press has to move the tour on by one step.
        Loop.Pointer.Tap(Seen<LandingView>().Single().SideMenuLocation);
        Loop.Step(1.5);
        Assert.Equal("This is your id", Said);
        Loop.Pointer.Tap(Seen<CopyUserIdVisual>().Single());
        Loop.Step(1);
        Press("Settings");
        Loop.Step(1.5);
        Press("See it again");
        Loop.Step(2);
        Press("Friends");
        Loop.Step(1.5);
        Assert.Equal("Do you know a friend’s id", Said);
        Assert.Single(Seen<PrivateProfilePictureControl>(), face => face.Object.FindAbove<FriendsViewInvitePanel>() is not null);
        // The id was tapped above, yet nothing was copied: during the tour a press counts as "go
        // on" and does not set off the element's own action.
        Assert.Equal("", Loop.Machine.Clipboard);
    }

    [Fact]
    public void An_interrupted_tour_goes_on_later_and_one_that_the_user_leaves_does_not()
    {
        SignIn(isGuest: false);
        var tour = Begin();
        Press(Agree);
        Loop.Step(1);
        // Goes on to the first bubble of the Leaderboard chapter. Settings and Friends are then
        // complete, and Leaderboard has begun but is not done.
        while (Said != "See how you are doing in each game, and who plays best of all")
        {
            Press("Next");
            Loop.Step(2);
        }
        pass.Cancel();
        Loop.Step(1);
        Assert.True(tour.IsCanceled);
        Assert.Equal(["Settings", "Friends"], Done);

        tour = Begin();
        Press(Agree);
        Loop.Step(1);
        // The tour asks for consent again, but then skips the finished chapters and starts at the
        // first open one.
        Assert.Equal("See how you are doing in each game, and who plays best of all", Said);
        Press("Next");
        Loop.Step(1.5);
        // Leaving by Escape is the user's own choice. The task therefore completes instead of
        // being cancelled, and all chapters are marked as done, even those not yet shown.
        Escape();
        Assert.True(tour.IsCompletedSuccessfully);
        Assert.Contains(Logged, line => line.Contains("tour_skipped skipped_at_chapter=Leaderboard"));
        Assert.Equal(Stages, Done);
        Assert.Empty(Seen<Screen>());

        // The settings can reset the tour.
        Progress.Reset();
        // After the reset the tour offers itself again. A refusal at the first question is logged
        // as a skip "At Start" and marks all chapters as done, just as Escape does.
        tour = Begin();
        Press("No, thanks");
        Loop.Step(1);
        Assert.True(tour.IsCompletedSuccessfully);
        Assert.Contains(Logged, line => line.Contains("tour_skipped skipped_at_chapter=At Start"));
        Assert.Equal(Stages, Done);
    }

    /// <param name="steps">How many steps the user has seen. With 12, the next one leads to the table of the user's items.</param>
    /// <param name="isSignedOut">Whether the user is signed out. Otherwise a link leads elsewhere.</param>
    [Theory]
    [InlineData(0, false)]
    [InlineData(1, true)]
    [InlineData(3, false)]
    [InlineData(3, true)]
    [InlineData(6, false)]
    [InlineData(12, true)]
    [InlineData(12, false)]
    public void An_interrupted_tour_leaves_no_screen_open(int steps, bool isSignedOut)
    {
        SignIn(isGuest: false);
        var tour = Begin();
        Press(Agree);
        Loop.Step(1);
        for (var i = 0; i < steps; i++)
        {
            Press("Next");
            Loop.Step(2);
        }
        // Signing out has to cancel the tour by itself, as the token is left alone in that case.
        if (isSignedOut)
            Users.Logout().Forget();
        else
            pass.Cancel();
        Loop.Step(1.5);
        Assert.True(tour.IsCanceled);
        Assert.Empty(Seen<Screen>());
    }

    [Fact]
    public void A_tour_whose_progress_cannot_be_saved_ends_and_does_not_begin_again()
    {
        SignIn(isGuest: false);
        var tour = Begin();
        var file = Path.Combine(App.Storage.PersistentDataPath, "TutorialProgress.json");
        File.Delete(file);
        // A folder that is not empty now has the name of the file, so the progress can't be
        // written there.
        Directory.CreateDirectory(Path.Combine(file, "in the way"));
        Press(Agree);
        Loop.Step(1);
        // Four steps make up the Settings chapter. The tour then ends quietly, without an
        // exception, instead of going on to Friends.
        for (var i = 0; i < 4; i++)
        {
            Press("Next");
            Loop.Step(2);
        }
        Assert.True(tour.IsCompletedSuccessfully);
        Assert.Empty(Seen<Screen>());
        // Nothing could be written, but the tour must not bother the user again in the same
        // session.
        Assert.True(Begin().IsCompletedSuccessfully);
    }

    [Theory]
    // In the middle, the bubble stands to the right; if that is too narrow, to the left.
    [InlineData(960, 540, 100, 50, 1315, 540, 0, 0.5, 180)]
    [InlineData(1400, 540, 100, 50, 1045, 540, 1, 0.5, 0)]
    // At an edge, the bubble stands above or below its target.
    [InlineData(960, 1050, 60, 60, 960, 865, 0.5, 1, 90)]
    [InlineData(960, 30, 60, 60, 960, 215, 0.5, 0, -90)]
    // In the corners, the bubble stays in sight.
    [InlineData(1800, 1050, 60, 60, 1600, 865, 0.8333, 1, 90)]
    [InlineData(120, 1050, 60, 60, 320, 865, 0.1667, 1, 90)]
    [InlineData(120, 60, 60, 60, 455, 170, 0, 0.1333, 180)]
    [InlineData(1800, 60, 60, 60, 1465, 170, 1, 0.1333, 0)]
    [InlineData(1890, 1050, 60, 60, 1600, 865, 0.9133, 1, 90)]
    public void The_bubble_stays_in_sight_and_points_at_its_target(
        float x, float y, float width, float height, float atX, float atY, float pointerX, float pointerY, float degrees)
    {
        // The first case in numbers: half the target (50), a gap of 5 and half the bubble (300)
        // put the bubble's centre at 960 + 355 = 1315. At x = 1400 it would reach to 2055, beyond
        // the width of 1920, so it goes to 1400 - 355 = 1045.
        var bubble = new Vector2(600, 300);
        var target = Around(new(x, y), new(width, height));
        var place = TutorialArrow.CalculateDialogPositioning(target, new(default, new(1920, 1080)), bubble, bubble);
        var pointer = TutorialArrow.CalculatePointerPositioning(target, Around(place.Position, bubble), place);
        Assert.Equal(new(atX, atY), place.Position);
        // The anchor is a share of the bubble's size. For a target at x = 1800, the bubble is kept
        // 20 from the edge and spans 1300 to 1900, so the pointer sits at 500 / 600 = 0.8333.
        // Rounding makes such values comparable.
        Assert.Equal((pointerX, pointerY, degrees), (MathF.Round(pointer.Anchor.X, 4), MathF.Round(pointer.Anchor.Y, 4), pointer.Rotation));

        // An area is given by its corner and size, so half the size is taken off the centre: (960,
        // 540) with (100, 50) begins at (910, 515).
        static Area Around(Vector2 centre, Vector2 size) => new(centre - (size / 2), size);
    }

    /// <summary>Takes the whole tour. Answers with the texts of its bubbles.</summary>
    private List<string> SeeAll()
    {
        Press(Agree);
        Loop.Step(1);
        var said = new List<string>();
        // The text is added before "Next" is pressed, and the pause lets the next bubble appear
        // before Said is read again.
        for (; Said is { } text; Press("Next"), Loop.Step(1.5))
            said.Add(text);
        return said;
    }

    private void SignIn(bool isGuest)
    {
        // Start leaves the user a guest; the upgrade below turns the guest into a registered user.
        Start("Rowan");
        if (!isGuest)
            Run(Users.UpgradeGuestUser(new("rowan@example.org", "five aces", MarketingMails: false, Referral: null), default));
        Run(Header.DisposeAsync().AsTask());
    }

    /// <summary>Starts the tour as the app does after each sign-in.</summary>
    private Task Begin()
    {
        App.RegisterTutorialDependencies();
        // Once pass has been cancelled, its token would end a new tour at once. A later Begin
        // therefore gets a token that can't be cancelled.
        var tour = new TutorialFlow(App).Execute(pass.IsCancellationRequested ? default : pass.Token);
        Loop.Step(1);
        return tour;
    }
}
