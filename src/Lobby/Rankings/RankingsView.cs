using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A board for each game, those that the user has played first.</summary>
public sealed partial class RankingsView : LobbyPage, IDataView<RankingsView.Data>
{
    private readonly SceneObject boards = Row(spacing: 16, align: Align.UpperLeft);

    public override string DisplayName => "Rankings";

    public void SetData(Data data)
    {
        boards.DestroyChildren();
        foreach (var board in data.UserLeaderBoardList.Concat(data.OtherLeaderBoardList.Select(WithoutUser)))
        {
            var card = MyLeaderboardControl.Make(data.Friends.Contains);
            card.SetData(board);
            boards.With(card);
        }
    }

    protected override SceneObject BuildPage() => Scroll(boards, horizontal: true).Object;

    private static MyLeaderBoardDTO WithoutUser(LeaderBoardDTO board) =>
        new() { Game = board.Game, SeasonName = board.SeasonName, Scores = board.Scores };

    /// <param name="UserLeaderBoardList">Of the games that the user has played.</param>
    /// <param name="OtherLeaderBoardList">Of the others.</param>
    /// <param name="Friends">The ids of those whose presence the user may see.</param>
    public sealed record Data(
        IReadOnlyList<MyLeaderBoardDTO> UserLeaderBoardList, IReadOnlyList<LeaderBoardDTO> OtherLeaderBoardList, IReadOnlySet<long> Friends);
}
