using Tavorin.Zorvik.App.Accounts;
using Tavorin.Zorvik.App.News;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Play;

/// <summary>The ratings of the players in each game. It keeps the boards that were read last. Failures are thrown.</summary>
public sealed class LeaderboardRankingHelper : IDisposable
{
    private readonly ApiClient backend;
    private readonly UserManager users;
    private readonly Func<IReadOnlyList<GamesData>> getGames;
    private readonly AnswerOrder answers = new();

    private IReadOnlyList<MyLeaderBoardDTO>? userLeaderBoardList;
    private Dictionary<long, LeaderBoardDTO>? topXLeaderboards;

    /// <param name="backend">Rates the players.</param>
    /// <param name="users">Knows the signed-in user.</param>
    /// <param name="getGames">The games that the backend offers.</param>
    public LeaderboardRankingHelper(ApiClient backend, UserManager users, Func<IReadOnlyList<GamesData>> getGames)
    {
        (this.backend, this.users, this.getGames) = (backend, users, getGames);
        users.OnUserChanged += ForgetOwn;
    }

    public void Dispose() => users.OnUserChanged -= ForgetOwn;

    /// <summary>Reads the boards of all games that the signed-in user has played.</summary>
    public async Task RefreshMyLeaderboards()
    {
        var user = users.UserProfile?.UserId ?? throw new InvalidOperationException("Only signed-in users have leaderboards of their own");
        var question = answers.Ask();
        var boards = await backend.Call(LeaderboardApi.GetUserLeaderboards.With(user));
        if (users.UserProfile?.UserId == user && answers.IsNews(question))
            userLeaderBoardList = boards;
    }

    /// <summary>
    /// Reads the best players of each game that can be played. If a game's
    /// board can't be read, that is reported, and the game has none.
    /// </summary>
    public async Task RefreshLeaderboardTopX()
    {
        var boards = new Dictionary<long, LeaderBoardDTO>();
        // All boards are read at once, so that several without an answer take no longer than one.
        await Task.WhenAll(getGames().Where(game => game.Playable).Select(game => AppManager.Try(
            async () => boards[game.GameId] = await backend.Call(LeaderboardApi.GetLeaderboardTopX.With(game.GameId)))));
        topXLeaderboards = boards;
    }

    public async Task<IReadOnlyList<MyLeaderBoardDTO>> GetMyLeaderboards()
    {
        if (userLeaderBoardList is null)
            await RefreshMyLeaderboards();
        return userLeaderBoardList ?? [];
    }

    /// <summary>The best players of a game. Null if the last reading has brought none.</summary>
    public async Task<LeaderBoardDTO?> GetLeaderboardTopX(long gameId)
    {
        if (topXLeaderboards is null)
            await RefreshLeaderboardTopX();
        return topXLeaderboards!.GetValueOrDefault(gameId);
    }

    public async Task<bool> HasUserPlayedGame(string gameCode) => await GetMyLeaderboard(gameCode) is not null;

    /// <summary>Null if the two users aren't friends, or if one of them hasn't played the game.</summary>
    public async Task<GameRatingDTO?> GetFriendLeaderboard(long userId, string gameCode) =>
        (await GetMyLeaderboard(gameCode))?.FriendScores?.Find(score => score?.UserProfilePublic?.UserId == userId);

    /// <summary>Null if the user has never played the game.</summary>
    public Task<GameRatingDTO?> GetOtherUserLeaderboard(long userId, long gameId) =>
        backend.Call(LeaderboardApi.GetLeaderboardUserGameRating.With(gameId, userId));

    public async Task<UserRatingData> GetUserRating(long userId, CancellationToken ct)
    {
        var ratings = await backend.Call(LeaderboardApi.GetLeaderboardUserRating.With(userId));
        ct.ThrowIfCancellationRequested();
        return new UserRatingData(ratings);
    }

    private void ForgetOwn() => userLeaderBoardList = null;

    private async Task<MyLeaderBoardDTO?> GetMyLeaderboard(string gameCode) =>
        (await GetMyLeaderboards()).FirstOrDefault(board => board.Game?.GameCode == gameCode);
}
