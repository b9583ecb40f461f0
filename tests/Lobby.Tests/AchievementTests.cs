/*
 * Checks how AchievementsFlow announces a reward, pays it and keeps the shown coins up to date.
 * Each test starts the polling and moves the clock with Loop.Step; disposing of the polling ends
 * it. A reward is paid after its notice has gone, so tests compare Coins with Before on both sides
 * of that moment.
 */
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend.Api;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>A new guest, who has reached the goal of having joined.</summary>
public sealed class AchievementTests : LobbyTest
{
    private const string Welcome = "Pull up a chair";
    private const int Before = 250;

    public AchievementTests() => Start("Rowan");

    private int Coins => App.Coins.HardCurrency;

    [Theory]
    [InlineData(false, 5.5)]
    [InlineData(true, 1)]
    public void An_achievement_is_announced_and_then_paid(bool isTapped, double seconds)
    {
        using var polling = AchievementsFlow.StartPolling(App);
        Loop.Step(0.5);
        Assert.Contains(Welcome, Texts);
        Assert.Contains("Welcome! Here are 50 coins.", Texts);
        Assert.Equal(Before, Coins);
        if (isTapped)
            Loop.Pointer.Tap(Seen<Label>().Single(label => label.Text == Welcome));
        Loop.Step(seconds);
        Assert.DoesNotContain(Welcome, Texts);
        Assert.Equal(Before + 50, Coins);
        // Half a minute of further polling must not announce the same reward twice.
        Loop.Step(30);
        Assert.DoesNotContain(Welcome, Texts);
    }

    [Fact]
    public void An_achievement_that_was_announced_before_is_paid_without_a_notice()
    {
        Run(App.Backend.Client.Call(ProgressionApi.FlagUserEventRewardAsSeen.With(1, Users.UserProfile!.UserId)));
        using var polling = AchievementsFlow.StartPolling(App);
        Loop.Step(0.5);
        Assert.DoesNotContain(Welcome, Texts);
        Assert.Equal(Before + 50, Coins);
    }

    [Fact]
    public void Coins_that_the_backend_pays_at_midnight_are_in_the_wallet()
    {
        var backend = App.Backend.Client;
        // 86400 − 60 = 86340 seconds, one minute short of a full day.
        const int Evening = (24 * 3600) - 60;
        Loop.Step(Evening - 30, frame: 600);
        // The app and the backend have separate clocks, which the test moves by hand. The loop
        // stands at 86310 here and reaches 86340 with the 30 seconds below.
        Network.Time.Advance(Evening);
        using var polling = AchievementsFlow.StartPolling(App);
        Loop.Step(30);
        Assert.Equal(Before + 50, Coins);

        var game = Loop.RunUntilEnd(backend.Call(GameApi.CreateSoloGameResult.With(new() { GameId = 12 })));
        Network.Time.Advance(50);
        game.Data = new() { ["GameEndingMethod"] = "finished", ["GameEndingState"] = "loss", ["GameCode"] = "HEARTS" };
        // The backend's clock is at 86390, so the game ends ten seconds before the day does.
        Run(backend.Call(GameApi.UpdateSoloGameResult.With(game)));
        Network.Time.Advance(10);
        Loop.Step(60);
        Assert.Equal(Before + 50, Coins);
        // The app has just reached the end of the day and still shows 300. It fetches the new sum
        // within the next 70 seconds: 300 + 10.
        Loop.Step(70);
        Assert.Equal(Before + 60, Coins);
    }

    [Fact]
    public void Another_notice_and_a_lost_reply_only_delay_an_announcement()
    {
        Network.Lost = "/progression/";
        AchievementsNotifications.ShowNotification("Update", "", 20, hideOnPress: false, icon: null);
        using var polling = AchievementsFlow.StartPolling(App);
        Loop.Step(5);
        Network.Lost = null;
        // The lost request is counted too, so a single line means that no new attempt was made
        // within five seconds.
        Assert.Single(Network.Requests, line => line.Contains("/progression/"));
        // At 19 seconds the other notice, shown for 20, still has the screen; at 22 it has made
        // way.
        Loop.Step(14);
        Assert.DoesNotContain(Welcome, Texts);
        Loop.Step(3);
        Assert.Contains(Welcome, Texts);
    }

    [Fact]
    public void The_next_user_sees_no_achievement_of_the_one_before()
    {
        using (AchievementsFlow.StartPolling(App))
        {
            Loop.Step(1);
            Run(Users.Logout());
            Loop.Step(1);
            Assert.DoesNotContain(Welcome, Texts);
            Loop.Step(20);
            Assert.DoesNotContain(Network.Requests, line => line.EndsWith("/claim"));

            Run(Users.GuestRegister(default));
            Loop.Step(1);
            Assert.Contains(Welcome, Texts);
        }
        // The polling ended while the new guest's notice was up, so the notice goes and nothing is
        // paid.
        Loop.Step(20);
        Assert.DoesNotContain(Welcome, Texts);
        Assert.Equal(Before, Coins);
        Assert.DoesNotContain(Logged, line => line.Contains("Exception"));
    }
}
