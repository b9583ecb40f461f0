using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Zorvik.App.Services.Linking.LinkingConstants.App.Boarding;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A look at who is how good at what. The boards are read anew each time.</summary>
/// <param name="header">Stands above the page, and closes it.</param>
public sealed class RankingsFlow(IHeader header)
{
    private readonly LeaderboardRankingHelper rankings = DI.Get<LeaderboardRankingHelper>();

    public async Task<LandingSubFlowResult> Execute(CancellationToken ct)
    {
        var data = await Busy.Cover(LoadLeaderboardsData, ct);
        await using var page = await DI.Get<ViewController>().Open(() => new RankingsView(), ct);
        page.SetData(data);
        await header.SelectClose(ct);
        return LandingSubFlowResult.Create(GamesId);
    }

    private async Task<RankingsView.Data> LoadLeaderboardsData(CancellationToken ct)
    {
        await Task.WhenAll(rankings.RefreshMyLeaderboards(), rankings.RefreshLeaderboardTopX());
        ct.ThrowIfCancellationRequested();
        var own = await rankings.GetMyLeaderboards();
        var others = new List<LeaderBoardDTO>();
        foreach (var game in DI.Get<GameCatalogManager>().GameList)
        {
            if (game.Playable && !own.Any(board => board.Game?.GameId == game.GameId)
                && await rankings.GetLeaderboardTopX(game.GameId) is { } board)
            {
                others.Add(board);
            }
        }
        return new RankingsView.Data(own, others, DI.Get<FriendManager>().FriendList.Select(friend => friend.UserId).ToHashSet());
    }
}
