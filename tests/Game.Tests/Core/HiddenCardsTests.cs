/*
 * Plays each game for several players to its end and looks at what each seat would be sent. Peek
 * hides the regions that the game names for a seat, then checks that the other hands and the draw
 * pile show no faces.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class HiddenCardsTests : LoopTest
{
    /// <summary>In a game for one, nobody gains anything from the cards that lie face down.</summary>
    public static TheoryData<GameMode> GamesForSeveral => [.. Games.All.Where(game => game.Players > 1).Select(game => game.Mode)];

    [Theory]
    [MemberData(nameof(GamesForSeveral))]
    public void No_device_is_sent_the_cards_in_other_hands_or_in_the_stock(GameMode game) => Games.Of(game).Accept(new Peek(Loop));

    private sealed class Peek(GameLoop loop) : IGameVisitor<bool>
    {
        public bool Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            // Later stages are left out of the check.
            foreach (var state in WholeGame.Play(game, loop).Where(state => state.Stage is RoundStage.Deal or RoundStage.Preparation or RoundStage.Play))
            {
                for (var seat = 0; seat < game.Players; seat++)
                {
                    // The check builds its own list of regions instead of reusing
                    // GetHiddenRegions, so a region missing there makes the test fail with its
                    // name.
                    var sent = state.Hide(game.GetHiddenRegions(seat)).Cards;
                    foreach (var region in Regions.OtherHands(seat, game.Players).Append(Regions.DrawPile))
                        Assert.True(sent.In(region).All(card => card.Face == CardFace.DEFAULT), $"GetHiddenRegions({seat}) lacks region {region}.");
                }
            }
            return true;
        }
    }
}
