/*
 * Checks how SpecificDisconnectHandler turns raw network events into one report per player. The
 * test class is the network: Happen translates a step of a story into one of the two disconnect
 * events, and the handler's reports go to Told with their time. A player who is merely gone is
 * reported after 5 seconds, which leaves time for a reason to arrive.
 */
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;
using Tavorin.Zorvik.Game.Core.Online;

namespace Tavorin.Zorvik.Game.Tests.Core.Online;

public class LeavingTests : LoopTest, IOnlineNetwork
{
    private static readonly Guid Match = Guid.NewGuid();

    /// <summary>
    /// Takes the calls that have nothing to do with leaving.
    /// </summary>
    private readonly Network network = new();

    public event Action<uint, Guid>? OnAnyClientDisconnected;

    public event Action<uint, Guid, byte[]?>? OnAnyClientDisconnectedWithInfo;

    public event Action? OnDisconnected
    {
        add { }
        remove { }
    }

    /// <summary>
    /// The steps of a story all happen at second 0. A reason that comes after "is gone" changes
    /// what is reported, but not the time: the report still comes at 5. A message that cannot be
    /// read, or that names another player than its sender, counts for the sender with the reason
    /// Undefined.
    /// </summary>
    [Theory]
    [InlineData("7 says that he quits", "0: 7 PressedQuit")]
    [InlineData("7 says that he quits; 7 is gone", "0: 7 PressedQuit")]
    [InlineData("7 says nothing that makes sense", "0: 7 Undefined")]
    [InlineData("7 says that 8 quits", "0: 7 Undefined")]
    [InlineData("7 is gone", "5: 7 Undefined")]
    [InlineData("7 is gone; 7 says that he quits", "5: 7 PressedQuit")]
    [InlineData("7 is gone; 8 says that he quits", "0: 8 PressedQuit; 5: 7 Undefined")]
    [InlineData("7 is gone; 8 is gone", "5: 7 Undefined; 5: 8 Undefined")]
    [InlineData("7 leaves another match", "")]
    public void Each_player_who_leaves_is_reported_once_with_the_reason_if_there_is_one(string story, string told)
    {
        using var disconnects = new SpecificDisconnectHandler(this, Match);
        disconnects.OnDisconnected += info => Told.Add($"{Clock.Time:0}: {info.PlayerId} {info.Reason}");
        foreach (var step in story.Split("; "))
            Happen(step);
        Loop.Step(10);
        // Ten seconds are enough for each report to be out. Repeating the first step then shows
        // that a player who was already reported is not reported again.
        Happen(story.Split("; ")[0]);
        Loop.Step(10);
        Assert.Equal(told, string.Join("; ", Told));
    }

    [Fact]
    public void A_match_that_is_over_waits_for_no_reasons()
    {
        var disconnects = new SpecificDisconnectHandler(this, Match);
        disconnects.OnDisconnected += info => Told.Add($"{info}");
        Happen("7 is gone");
        Loop.Step(1);
        // Disposed at second 1, while the wait for 7 is still running. That wait must end without
        // a report, and the event for 8 must find no listener.
        disconnects.Dispose();
        Happen("8 says that he quits");
        Loop.Step(10);
        Assert.Empty(Told);
    }

    void INetworkManager.DisconnectClient(byte[]? info) => network.DisconnectClient(info);

    void INetworkManager.AddGamePausedListener(Guid matchId, Action<string, bool> listener) => network.AddGamePausedListener(matchId, listener);

    void INetworkManager.RemoveGamePausedListener(Guid matchId) => network.RemoveGamePausedListener(matchId);

    void INetworkManager.PauseGame(bool pause) => network.PauseGame(pause);

    Task INetworkManager.BeginGameScore(Guid matchId, CancellationToken ct) => network.BeginGameScore(matchId, ct);

    Task INetworkManager.RestartGameScore(Guid matchId, CancellationToken ct) => network.RestartGameScore(matchId, ct);

    Task<IReadOnlyList<RankingData>> INetworkManager.EndGameScore(
        Guid matchId, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId, CancellationToken ct) =>
        network.EndGameScore(matchId, positions, endMethod, disconnectedUserId, ct);

    /// <summary>
    /// The first character is the player, so numbers have one digit. The ending of the step picks
    /// the event, and any other wording means a message from the player.
    /// </summary>
    private void Happen(string step)
    {
        var player = uint.Parse(step[..1]);
        if (step.EndsWith("is gone"))
            OnAnyClientDisconnected?.Invoke(player, Match);
        else if (step.EndsWith("another match"))
            OnAnyClientDisconnected?.Invoke(player, Guid.NewGuid());
        else
            OnAnyClientDisconnectedWithInfo?.Invoke(player, Match, step.EndsWith("sense") ? [1, 2] : Quit(step.Contains("that 8") ? 8 : player));
    }

    /// <summary>
    /// The player in the message can differ from the one who sends it, which the story about 8
    /// relies on.
    /// </summary>
    private static byte[] Quit(uint player) => new QuitSerializer().Serialize(new QuitInfo(player, QuitReason.PressedQuit));
}
