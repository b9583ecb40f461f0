/*
 * Checks what the quitters do with the connection when a game is left. LocalGameQuitter may wait
 * for the nested Player's Left task before it disconnects, while ClientGameQuitter passes the
 * reason to the server. The tests read the requests from the fake network's Asked list, and
 * Loop.Step drives what runs after a wait.
 */
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class QuitterTests : LoopTest
{
    private readonly Network network = new();

    [Fact]
    public void A_finished_offline_game_stays_until_the_player_leaves_it()
    {
        var player = new Player();
        var quitter = new LocalGameQuitter(network, player);

        quitter.QuitGame(QuitInfo.Finished);
        Loop.Step(60);
        Assert.Empty(network.Asked);

        player.Left.SetResult(new QuitInfo(1, QuitReason.PressedQuit));
        Loop.Step();
        Assert.Equal(["disconnect"], network.Asked);
        Assert.Contains("Local game stopped with reason GameEnded", Logged);
    }

    [Fact]
    public void An_offline_game_is_left_when_the_player_quits_and_when_the_wait_is_cancelled()
    {
        new LocalGameQuitter(network, new Player()).QuitGame(new QuitInfo(1, QuitReason.PressedQuit));
        Assert.Equal(["disconnect"], network.Asked);

        // A token that is already cancelled ends the wait at once, yet the connection is closed
        // all the same.
        new LocalGameQuitter(network, new Player(), new CancellationToken(canceled: true)).QuitGame(QuitInfo.Finished);
        Assert.Equal(["disconnect", "disconnect"], network.Asked);
    }

    [Fact]
    public void The_game_server_hears_who_left_an_online_game_and_why()
    {
        new ClientGameQuitter(network).QuitGame(new QuitInfo(7, QuitReason.PressedQuit));
        Assert.Equal(["disconnect 010700000001"], network.Asked);
    }

    private sealed class Player : IQuit
    {
        public TaskCompletionSource<QuitInfo> Left { get; } = new();

        /// <summary>
        /// The token ends only this wait and leaves Left pending.
        /// </summary>
        public Task<QuitInfo> SelectQuit(CancellationToken ct) => Left.Task.WaitAsync(ct);
    }
}
