using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A board for each game, those that the user has played first.</summary>
public sealed partial class RankingsView : LobbyPage, IDataView<RankingsView.Data>
{
    private readonly SceneObject boards = Row(spacing: 16, new Insets(LandingView.Margin, 0), Align.UpperLeft);
    private readonly InlineLoader loader = InlineLoader.Make();

    public override string DisplayName => "Rankings";

    /// <summary>Until then the page shows that they are on their way.</summary>
    public void SetData(Data data)
    {
        loader.Hidden();
        boards.DestroyChildren();
        foreach (var board in data.UserLeaderBoardList.Concat(data.OtherLeaderBoardList.Select(WithoutUser)))
        {
            var card = MyLeaderboardControl.Make(data.Friends.Contains);
            card.SetData(board);
            boards.With(card);
        }
    }

    protected override SceneObject BuildPage()
    {
        var view = Scroll(boards, horizontal: true).Filling().Object;
        // Boards go out of sight at the edge of the window, not before.
        view.SizeDelta = new(2 * LandingView.Margin, 0);
        return Layer().With(view, loader.Object.Centred());
    }

    private static MyLeaderBoardDTO WithoutUser(LeaderBoardDTO board) =>
        new() { Game = board.Game, SeasonName = board.SeasonName, Scores = board.Scores };

    /// <param name="UserLeaderBoardList">Of the games that the user has played.</param>
    /// <param name="OtherLeaderBoardList">Of the others.</param>
    /// <param name="Friends">The ids of those whose presence the user may see.</param>
    public sealed record Data(
        IReadOnlyList<MyLeaderBoardDTO> UserLeaderBoardList, IReadOnlyList<LeaderBoardDTO> OtherLeaderBoardList, IReadOnlySet<long> Friends);
}
