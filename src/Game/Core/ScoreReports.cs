namespace Tavorin.Zorvik.Game.Core;

public enum RoomEndMethod
{
    GameFinished,
    PlayerDisconnected,
    RoomError,
    GameRestart,
}

/// <summary>What a game did to one player's place in the rankings.</summary>
public sealed record RankingData(string UserId, int RankDelta, double RatingDelta, int NewRank, bool ShowRating);

/// <summary>Reports the start and the end of a game.</summary>
public interface IScoreSender
{
    Task BeginGameScore(CancellationToken ct);

    Task RestartGameScore(CancellationToken ct);

    /// <summary>Reports the positions and who ended the game by leaving, or <see cref="GameData.NoPlayer"/>.</summary>
    Task<IReadOnlyList<RankingData>> EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct);
}

/// <summary>Shows the players what the game did to their rankings.</summary>
public interface IRankingSender
{
    void SendToPlayers(IReadOnlyList<RankingData> rankings);
}

/// <summary>Reports nothing, for games that don't count.</summary>
public class EmptyScoreSender : IScoreSender
{
    public Task BeginGameScore(CancellationToken ct)
    {
        Log.Info("Fake start game");
        return Task.CompletedTask;
    }

    public virtual Task RestartGameScore(CancellationToken ct) => BeginGameScore(ct);

    public Task<IReadOnlyList<RankingData>> EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct)
    {
        Log.Info("Fake end game");
        return Task.FromResult<IReadOnlyList<RankingData>>([]);
    }
}

public sealed class EmptyRankingSender : IRankingSender
{
    public void SendToPlayers(IReadOnlyList<RankingData> rankings)
    {
    }
}

/// <summary>Shows rankings on the device on which the game runs.</summary>
public sealed class MockRankingsSender : IRankingSender
{
    public event Action<IReadOnlyList<RankingData>>? OnRankingsReceived;

    public void SendToPlayers(IReadOnlyList<RankingData> rankings) => OnRankingsReceived?.Invoke(rankings);
}

/// <summary>Makes up rankings, to see them without a server. It needs the user id of every player.</summary>
public sealed class MockScoreSender(IReadOnlyDictionary<uint, string> userIds, Random random) : IScoreSender
{
    public Task BeginGameScore(CancellationToken ct) => Task.CompletedTask;

    public Task RestartGameScore(CancellationToken ct) => Task.CompletedTask;

    public Task<IReadOnlyList<RankingData>> EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct) =>
        Task.FromResult<IReadOnlyList<RankingData>>([.. positions.Select(player => new RankingData(
            userIds[player.Key],
            RankDelta: random.Next(positions.Count),
            RatingDelta: random.NextDouble() * (player.Value < 2 ? 50 : -50),
            NewRank: random.Next(positions.Count),
            ShowRating: true))]);
}

/// <summary>
/// Reports the games of a match on the game server, each start and each end once.
/// A report that fails is logged and may be made again; it never ends the game.
/// </summary>
public sealed class MatchScoreSender(
    Guid matchId, INetworkManager network, IReadOnlyDictionary<uint, string> userIds) : IScoreSender
{
    private StartState state;

    public async Task BeginGameScore(CancellationToken ct)
    {
        if (state == StartState.Started)
        {
            Refuse("BeginGameScore was already called once for this room, call ignored. Can only be called again after EndGameScore is called");
            return;
        }
        try
        {
            await network.BeginGameScore(matchId, ct);
            state = StartState.Started;
        }
        catch (Exception error)
        {
            Log.Exception(error, $"For matchID {matchId}: The start of the game could not be reported");
        }
    }

    public Task RestartGameScore(CancellationToken ct)
    {
        network.RestartGameScore(matchId, ct).Forget();
        return Task.CompletedTask;
    }

    public async Task<IReadOnlyList<RankingData>> EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct)
    {
        if (state != StartState.Started)
        {
            Refuse(state == StartState.New
                ? "EndGameScore will be ignored since BeginGameScore has not yet been called for this room."
                : "EndGameScore was already called once for this room, call ignored. Can only be called again after BeginGameScore is called");
            return [];
        }
        // The next deal may begin before the backend has answered.
        state = StartState.Ended;
        try
        {
            var byUser = positions.ToDictionary(player => userIds[player.Key], player => player.Value);
            return await network.EndGameScore(matchId, byUser, endMethod, userIds.GetValueOrDefault(disconnectedPlayer), ct);
        }
        catch (Exception error)
        {
            state = StartState.Started;
            Log.Exception(error, $"For matchID {matchId}: The end of the game could not be reported");
            return [];
        }
    }

    private void Refuse(string why) => Log.Error($"For matchID {matchId}: {why}");

    private enum StartState
    {
        New,
        Started,
        Ended,
    }
}
