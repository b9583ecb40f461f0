/*
 * Plays whole games with computer players whose random source throws, to show that a failing
 * player neither stops a game nor goes unreported. Trouble builds the game, seats a computer
 * player for each id, and counts the questions that had to be asked twice. Delays are instant and
 * the host has its own seeded Random, so only the players' choices fail.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class ComputerPlayerTests : LoopTest
{
    /// <summary>In a game for one, a computer player without a good answer asks for new cards, again and again.</summary>
    public static TheoryData<GameMode> GamesForSeveral => [.. Games.All.Where(game => game.Players > 1).Select(game => game.Mode)];

    /// <summary>
    /// A result above 0 proves that the game reached its end and that some question really was
    /// repeated on the way.
    /// </summary>
    [Theory]
    [MemberData(nameof(GamesForSeveral))]
    public void Computer_players_without_a_good_answer_still_play_a_game_to_its_end(GameMode mode) =>
        Assert.True(Games.Of(mode).Accept(new Trouble(Loop)) > 0);

    [Fact]
    public void A_computer_player_that_fails_is_reported()
    {
        var reported = new List<Exception>();
        // The reporter must be in place before the game runs, as the failure happens during it.
        Failures.ReportTo(reported.Add);

        Games.Of(GameMode.Euchre).Accept(new Trouble(Loop));

        Assert.Contains(reported, error => error.Message == "Euchre AI died... due to There is no chance here.");
    }

    /// <summary>
    /// Plays a game in which the computer players fail to choose, because there is no chance. The first answer to each question has no move.
    /// Yields how many questions were asked again.
    /// </summary>
    private sealed class Trouble(GameLoop loop) : IGameVisitor<int>
    {
        public int Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            var host = new GameHost { Delay = new InstantDelay(), Random = new Random(1) };
            var start = game.NewGame(Enumerable.Range(1, game.Players).Select(player => (uint)player), Clock.NoLimit);
            var repeated = 0;
            // The flow is created once all players have sat down, so assembling and playing are
            // two separate runs of the loop.
            var flow = loop.RunUntilEnd(GameAssembly.Assemble(
                start.PlayerIds.Select(player => new Select<Seat<TData>>(_ => Task.FromResult(Sit(player)))),
                () => game.CreateFlow(start, [new(GameRules.QuickGames, "True")], isCapped: true, host),
                default));
            loop.RunUntilEnd(flow.Execute(default));
            return repeated;

            Seat<TData> Sit(uint player)
            {
                var computer = game.CreateComputerPlayer(host.Delay, new NoChance());
                TData? asked = null;
                var input = new Input<TData>(async (data, _, ct) =>
                {
                    // Unchanged data means that the last answer held no move. The first time, the
                    // data itself goes back as such an answer; when the same question returns it
                    // is counted, and the computer's own answer is given.
                    var isFirst = !data.Equals(asked);
                    asked = data;
                    repeated += isFirst ? 0 : 1;
                    var answer = await computer.Ask(data, player, ct);
                    return isFirst ? data : answer;
                });
                computer.OnAction += input.Act;
                // The wrapper passes on only games and actions, so the computer player is asked
                // through the input above and not a second time as a player.
                return new(
                    new GameClient<TData>(player, game.MustAct, [input, new Listener<TData>(computer)], default),
                    game.GetHiddenRegions(start.SeatOf(player)));
            }
        }
    }

    /// <summary>Only the listening part of a player.</summary>
    private sealed class Listener<TData>(IGameListener<TData> player) : IGameListener<TData>
    {
        public void PushGame(TData data) => player.PushGame(data);

        public void PushAction(string action) => player.PushAction(action);
    }

    /// <summary>
    /// Both overridden draws throw, and their message is the one that ends up in the reported
    /// error.
    /// </summary>
    private sealed class NoChance : Random
    {
        public override int Next(int minValue, int maxValue) => throw new InvalidOperationException("There is no chance here.");

        public override double NextDouble() => throw new InvalidOperationException("There is no chance here.");
    }
}
