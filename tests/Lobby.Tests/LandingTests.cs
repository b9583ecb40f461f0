using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Games;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Rankings;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Lobby.Store;

namespace Tavorin.Zorvik.Lobby.Tests;

/// <summary>Round and round in the lobby.</summary>
public sealed class LandingTests : LobbyTest
{
    [Fact]
    public void A_guest_is_invited_to_get_an_account_before_friends_and_rankings()
    {
        Visit(isGuest: true);
        Press("Rankings");
        Loop.Step(0.5);
        Seen<GuestRegisterPopupView>().Single().Object.FindNamed("view.guest_register_popup.back")!.Get<Button>()!.Click();
        Loop.Step(0.3);
        // This may still be meant for the last page.
        Press("Friends");
        Loop.Step(1);
        Assert.Equal((0, 1), (Seen<GuestRegisterPopupView>().Count(), Seen<GameCatalogView>().Count()));
    }

    [Fact]
    public void The_tabs_lead_to_pages_that_lead_back_and_a_badge_tells_who_waits()
    {
        Visit(isGuest: false);
        var marlowe = SignUp("Marlowe");
        Run(marlowe.Call(UserApi.SendFriendRequest.With(Id(marlowe), Users.UserProfile!.UserId)));
        Run(DI.Get<FriendManager>().UpdateAll(default));
        Loop.Step(1);
        Assert.Contains("1", Texts);

        Press("Rankings");
        Loop.Step(2);
        Assert.Single(Seen<RankingsView>());
        Assert.Null(FindButton("Friends"));
        Press("close");
        Loop.Step(2);
        Press("Friends");
        Loop.Step(2);
        Assert.Single(Seen<FriendsView>());
    }

    [Fact]
    public void The_back_key_leads_out_of_a_page_and_nowhere_while_it_moves()
    {
        Visit(isGuest: false);
        var beyond = BackHandler.SelectBack(default);
        Press("My items");
        Loop.Step(3);
        PressBack(0.2);
        PressBack(3);
        Press("Store");
        Loop.Step(4);
        Loop.Pointer.Tap(Seen<StoreCard>().MaxBy(card => card.Object.Scale.X)!.Picture);
        Loop.Step(0.2);
        PressBack(3);
        Assert.Single(Seen<StoreView>());
        PressBack(3);
        PressBack(3);
        Assert.Single(Seen<GameCatalogView>());
        Assert.False(beyond.IsCompleted);
        PressBack(0.1);
        Assert.True(beyond.IsCompleted);

        void PressBack(double wait)
        {
            BackHandler.KeyReleased();
            Loop.Step(wait);
        }
    }

    [Fact]
    public void Signing_out_is_asked_for_and_begins_everything_anew()
    {
        var visit = Visit(isGuest: false);
        SignOut("Stay");
        Assert.Equal((true, false), (Users.LoggedIn, visit.IsCompleted));
        Assert.Single(Seen<GameCatalogView>());
        SignOut("Sign out");
        Assert.Equal((false, true, null), (Users.LoggedIn, visit.IsCompleted, visit.Result));

        void SignOut(string answer)
        {
            Loop.Pointer.Tap(Seen<PrivateProfilePictureControl>().Single());
            Loop.Step(1);
            Press("Sign out");
            Loop.Step(1);
            Seen<Button>().Last(button => button.Object.Find<Label>()?.Text == answer).Click();
            Loop.Step(2);
        }
    }

    [Fact]
    public void Whoever_is_signed_out_elsewhere_begins_anew_too()
    {
        var visit = Visit(isGuest: false);
        Network.Refused = "/";
        Loop.Step(30);
        Assert.Equal((false, true, null), (Users.LoggedIn, visit.IsCompleted, visit.Result));
    }

    [Fact]
    public void Whoever_begins_a_game_before_a_planned_update_is_warned()
    {
        FeatureFlags.SetEnabledFlags([]);
        Visit(isGuest: false);
        FeatureFlags.SetEnabledFlags([FeatureFlagsConstants.MockPlannedUpdateApi, FeatureFlagsConstants.MockPlannedUpdateFiveMinutes]);
        Loop.Step(20);
        Seen<GameCard>().First().Object.FindNamed("view.games.play")!.Get<Button>()!.Click();
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("0h, 4m"));
        Press("OK");
        Loop.Step(1);
        Assert.Single(Seen<PlayGameView>());
    }

    [Theory]
    [InlineData("app:rankings", null, 1)]
    [InlineData("app/play", null, 0)]
    [InlineData("app:nowhere", "Tried to link to invalid app location: nowhere. Will link to games catalog instead.", 0)]
    [InlineData("ftp:x", "Tried to link to invalid formatted link: ftp:x. Will link to games catalog instead.", 0)]
    [InlineData("web:ftp:x", "Tried to link to invalid web address: ftp:x. Will link to games catalog instead.", 0)]
    public void A_link_leads_to_its_place_or_to_the_games(string link, string? complaint, int rankings)
    {
        Visit(isGuest: false, link);
        Loop.Step(1);
        Assert.Equal((rankings, 1 - rankings), (Seen<RankingsView>().Count(), Seen<GameCatalogView>().Count()));
        Assert.Equal(complaint is null ? 0 : 1, Logged.Count(line => complaint is not null && line.Contains(complaint)));
    }

    private Task<SelectGameResult?> Visit(bool isGuest, string? link = null)
    {
        Start("Rowan");
        DI.Register(new Favorite(new Preferences(), DI.Get<GameCatalogManager>()));
        DI.Register(new InAppReviewManager(new Preferences(), ""));
        if (!isGuest)
            Run(Users.UpgradeGuestUser(new("rowan@example.org", "five aces", MarketingMails: false, Referral: null), default));
        Run(Header.DisposeAsync().AsTask());
        var visit = new LandingController().Execute(link, default);
        Loop.Step(1.5);
        return visit;
    }
}
