using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A visit to the rankings. The boards are read anew each time.</summary>
/// <param name="header">The header above the page, which closes it.</param>
public sealed class RankingsFlow(AppPass app, IHeader header)
{
    /// <summary>The user can leave before the boards have come.</summary>
    public async Task<LandingSubFlowResult> Execute(CancellationToken ct)
    {
        await using var page = await app.Screens.Open(() => new RankingsView(), ct);
        await AsyncFlow.Branch()
            .AddBranch(header.SelectClose)
            .AddBranch(token => ShowBoards(page, token))
            .Await(ct);
        return new(new Link.Games());
    }

    private async Task ShowBoards(RankingsView page, CancellationToken ct)
    {
        page.SetData(await LoadLeaderboardsData(ct));
        await AsyncUtil.Infinite(ct);
    }

    private async Task<RankingsView.Data> LoadLeaderboardsData(CancellationToken ct)
    {
        await Task.WhenAll(app.Rankings.RefreshMyLeaderboards(), app.Rankings.RefreshLeaderboardTopX());
        ct.ThrowIfCancellationRequested();
        // A game for one player has no places, so its board would stay empty for ever.
        var own = (await app.Rankings.GetMyLeaderboards()).Where(board => board.Game?.PlayersMax != 1).ToList();
        var others = new List<LeaderBoardDTO>();
        foreach (var game in app.Games.GameList)
        {
            if (game.Playable && game.PlayersMax != 1 && !own.Any(board => board.Game?.GameId == game.GameId)
                && await app.Rankings.GetLeaderboardTopX(game.GameId) is { } board)
            {
                others.Add(board);
            }
        }
        return new RankingsView.Data(own, others, app.Friends.FriendList.Select(friend => friend.UserId).ToHashSet());
    }
}
