using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Net.Play;

namespace Tavorin.Zorvik.App.Tests.Store;

public sealed class ProgressTests : StoreTest
{
    private const long GinRummy = 14;

    [Fact]
    public void A_game_won_offline_brings_coins_once_they_are_claimed()
    {
        var ada = Start(SignUp());
        var events = new EventManager(ada.Backend, ada.Users, "trophy");
        events.OnRewardClaimed += reward => Told.Add($"{reward.Diamonds} make {ada.Wallet.HardCurrency}");
        Claim("first_hearts");
        Assert.Empty(Told);

        var results = new OfflineGameResultHelper(new SoloGameApi(ada.Backend));
        Win();
        Claim("first_hearts");
        Assert.Equal(["25 make 275"], Told);
        Win();
        // Two of three wins bring nothing, and neither does a second claim.
        Claim("daily_wins");
        Claim("first_hearts");
        Assert.Single(Told);
        Win();
        Claim("daily_wins");
        Assert.Equal("30 make 305", Told[1]);

        void Win()
        {
            var start = Clock.UtcNow.UtcDateTime;
            Loop.RunUntilEnd(results.CreateOfflineGameResult(12, default));
            Network.Time.Advance(60);
            Loop.RunUntilEnd(results.UpdateOfflineGameResult(new GamePlayedInfo("HEARTS", "finished", "win", start, start), default));
        }

        void Claim(string goal)
        {
            var all = Loop.RunUntilEnd(events.GetAchievements(ada.Users.UserProfile!.UserId, default));
            Loop.RunUntilEnd(events.ClaimReward(all.Single(one => one.Goal.Name == $"achievement.{goal}.name").Reward, default));
        }
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Coins_are_there_even_if_the_answer_got_lost_or_the_page_was_closed(bool isLost)
    {
        var ada = Start(SignUp());
        var events = new EventManager(ada.Backend, ada.Users, null);
        var user = ada.Users.UserProfile!.UserId;
        var welcome = Loop.RunUntilEnd(events.GetAchievements(user, default)).First().Reward;
        if (isLost)
            Network.Unanswered = $"PUT /progression/rewards/event-goal/{welcome.EventGoalId}/users/{user}/claim";
        Page = new CancellationTokenSource();
        Assert.Equal(isLost, Record.Exception(() => Loop.RunUntilEnd(events.ClaimReward(welcome, Page.Token))) is HttpRequestException);
        Assert.Equal(300, ada.Wallet.HardCurrency);
    }

    [Fact]
    public void Rankings_tell_how_good_people_are_and_are_asked_for_once()
    {
        var (ada, bob) = (Start(Register("ada@example.org")), Start(Register("bob@example.org")));
        var (adaId, bobId) = (ada.Users.UserProfile!.UserId, bob.Users.UserProfile!.UserId);
        PlayOnline(ada, bob);
        List<GamesData> games = [.. Loop.RunUntilEnd(ada.Backend.Call(GameApi.GetGamesList)).Select(DtoExtensions.Convert)];
        var rankings = new LeaderboardRankingHelper(ada.Backend, ada.Users, () => games);
        Network.Requests.Clear();

        Assert.Equal([410, 390], Loop.RunUntilEnd(rankings.GetLeaderboardTopX(GinRummy))!.Scores!.Select(score => score.Rating));
        Assert.Empty(Loop.RunUntilEnd(rankings.GetLeaderboardTopX(12))!.Scores!);
        Assert.Null(Loop.RunUntilEnd(rankings.GetLeaderboardTopX(99)));
        Assert.True(Loop.RunUntilEnd(rankings.HasUserPlayedGame("GIN_RUMMY")));
        Assert.False(Loop.RunUntilEnd(rankings.HasUserPlayedGame("gin_rummy")));
        Assert.Null(Loop.RunUntilEnd(rankings.GetFriendLeaderboard(bobId, "GIN_RUMMY")));
        Assert.Equal([.. games.Select(game => $"GET /leaderboard/{game.GameId}/top"), $"GET /leaderboard/{adaId}/all"], Network.Requests);

        Assert.Equal(390, Loop.RunUntilEnd(rankings.GetOtherUserLeaderboard(bobId, GinRummy))!.Rating);
        Assert.Equal(390, Loop.RunUntilEnd(rankings.GetUserRating(bobId, default)).Ratings[GameMode.GinRummy]!.Rating);

        // A board that can't be read doesn't affect the others, and is read again only on request.
        Network.Unanswered = $"GET /leaderboard/{games[2].GameId}/top";
        Loop.RunUntilEnd(rankings.RefreshLeaderboardTopX());
        Assert.Null(Loop.RunUntilEnd(rankings.GetLeaderboardTopX(games[2].GameId)));
        Assert.NotNull(Loop.RunUntilEnd(rankings.GetLeaderboardTopX(GinRummy)));

        var carl = SignUp();
        Loop.RunUntilEnd(ada.Users.Login(new UserCredentialsData(null, null, carl.AccessToken, carl.RefreshToken), default));
        Assert.Empty(Loop.RunUntilEnd(rankings.GetMyLeaderboards()));
    }

    /// <summary>Plays an online game, which the first player wins.</summary>
    private void PlayOnline(params Customer[] players)
    {
        foreach (var player in players)
            Loop.RunUntilEnd(player.Backend.Call(LobbyApi.JoinLobby.With(GinRummy, new())));
        var room = Loop.RunUntilEnd(players[0].Backend.Call(RoomApi.CheckForLobbyRoom)).Room!.RoomId;
        var server = Network.GameServer();
        Loop.RunUntilEnd(server.Call(GameserverApi.EventStartedGame.With(room)));
        Loop.RunUntilEnd(server.Call(GameserverApi.EventEndedGame.With(room, new()
        {
            EndMethod = RoomEndMethodEnumDTO.Gamefinished,
            PlayerPositions = players.Index().ToDictionary(one => $"{one.Item.Users.UserProfile!.UserId}", one => one.Index + 1),
        })));
    }
}
