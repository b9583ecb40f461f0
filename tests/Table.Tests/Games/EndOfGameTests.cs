using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Euchre;
using Tavorin.Zorvik.Table.Hearts;
using Tavorin.Zorvik.Table.Solitaire;
using Tavorin.Zorvik.Table.Spades;

namespace Tavorin.Zorvik.Table.Tests.Games;

public sealed class EndOfGameTests : PlayedGameTest
{
    [Theory]
    [InlineData(GameMode.Spades)]
    [InlineData(GameMode.Hearts)]
    [InlineData(GameMode.Euchre)]
    [InlineData(GameMode.Solitaire)]
    public void Every_game_tells_how_it_changed_the_rating(GameMode mode)
    {
        IView view = mode switch
        {
            GameMode.Spades => Start<SpadesView>(mode, players: 4),
            GameMode.Hearts => Start<HeartsView>(mode, players: 4),
            GameMode.Euchre => Start<EuchreView>(mode, players: 4),
            _ => Start<SolitaireView>(mode, players: 1),
        };
        var boards = view.View.Object.Find<CoreScoreboard>()!;
        boards.UpdateRankings([new RankingData("You", RankDelta: 1, RatingDelta: -0.25, NewRank: 2, ShowRating: true)]);
        boards.ShowEndGameScoreboard(ScoreboardSelection.Quit).Forget();
        Loop.Step(1);

        Assert.Contains("You lost 0.25 ranking points", Texts);
        Assert.Contains("2nd in the rankings", Texts);
    }
}
