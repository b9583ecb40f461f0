/*
 * Checks that the time to confirm a score starts afresh with each round for a player who does not
 * react.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Game.Spades;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

public class LatePlayerTests : LoopTest
{
    [Fact]
    public void A_player_who_confirms_one_score_has_the_whole_time_for_the_next()
    {
        // The second score starts at 20 and is confirmed at 55. The first one, replaced by then,
        // must not add an action of its own.
        var late = new LatePlayer<SpadesData>(new TurnClock(), new PauseMoveTimer(), Input<SpadesData>.Never, scoreSeconds: 30, default);
        late.OnAction += action => Told.Add($"{Clock.Time:0}: {action}");

        late.PushGame(SpadesTable.New);
        late.PushAction(GameActions.EndRound);
        Loop.Step(20);
        late.PushGame(SpadesTable.New with { PlayedRounds = 1 });
        late.PushAction(GameActions.EndRound);
        Loop.Step(60);

        Assert.Equal(["55: RoundEnded"], Told);
    }
}
