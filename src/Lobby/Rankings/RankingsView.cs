using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Rankings;

/// <summary>A board for each game, those that the user has played first.</summary>
public sealed partial class RankingsView : LobbyPage, IDataView<RankingsView.Data>, ISizeChanged
{
    private readonly SceneObject boards = Row(spacing: 16, new Insets(LandingView.Margin, 0), Align.Upper);
    private readonly InlineLoader loader = InlineLoader.Make();

    public override string DisplayName => "Rankings";

    /// <summary>Shows the boards in place of the spinner.</summary>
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

    /// <summary>In a wide window, the boards stand in the middle.</summary>
    void ISizeChanged.SizeChanged() => boards.GetOrAdd<LayoutItem>().MinWidth = Object.Width;

    protected override SceneObject BuildPage()
    {
        var view = Scroll(boards, horizontal: true).Filling().Object;
        // The boards scroll to the edge of the window, beyond the page's margin.
        view.SizeDelta = new(2 * LandingView.Margin, 0);
        return Layer().With(view, loader.Object.Centred());
    }

    private static MyLeaderBoardDTO WithoutUser(LeaderBoardDTO board) =>
        new() { Game = board.Game, SeasonName = board.SeasonName, Scores = board.Scores };

    /// <param name="UserLeaderBoardList">The boards of the games that the user has played.</param>
    /// <param name="OtherLeaderBoardList">The boards of the other games.</param>
    /// <param name="Friends">The ids of the user's friends, whose status is shown.</param>
    public sealed record Data(
        IReadOnlyList<MyLeaderBoardDTO> UserLeaderBoardList, IReadOnlyList<LeaderBoardDTO> OtherLeaderBoardList, IReadOnlySet<long> Friends);
}
