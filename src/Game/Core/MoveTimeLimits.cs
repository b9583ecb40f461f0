using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Game.Core;

public static class DefaultAutoPlayConstants
{
    /// <summary>How many seconds a player has for the first move, before it is made automatically. Private games give more.</summary>
    public static float GetAutoMoveTime(bool isPrivate, bool isOffline = false) =>
        isOffline ? Clock.NoLimit
        : FeatureFlags.Enabled(FeatureFlagsConstants.FastAutoMove) ? 1
        : isPrivate ? 60
        : 30;
}

/// <summary>Decides after every move how long the player has for the next one, in seconds.</summary>
public interface IMoveTimeLimiter
{
    float CalculateMoveTimeLimit(uint player, float currentLimit, float elapsedTime);
}

public sealed class InvariableMoveTimeLimiter : IMoveTimeLimiter
{
    public float CalculateMoveTimeLimit(uint player, float currentLimit, float elapsedTime) => currentLimit;
}

public enum Reputation
{
    Good,
    Neutral,
    Bad,
}

/// <summary>
/// For public games: a slow player gets 20 s a move in place of 30, and later only 10 s. Two moves in time give the 30 s back,
/// but only once, and never after the 10 s.
/// </summary>
public sealed class ReputationMoveTimeLimiter(IEnumerable<uint> players, IZorvikLogger logger) : IMoveTimeLimiter
{
    private static readonly float[] MoveTimes = [30, 20, 10];

    /// <summary>Moves made in the last seconds of the time count as late.</summary>
    private const float LastStretch = 5;

    private readonly Dictionary<uint, Record> records = players.ToDictionary(player => player, _ => new Record(Reputation.Good));

    public float CalculateMoveTimeLimit(uint player, float currentLimit, float elapsedTime)
    {
        var before = records[player];
        var after = Judge(before, elapsedTime, out var reason);
        records[player] = after;
        if (after.Reputation != before.Reputation)
        {
            var change = $"{before.Reputation} --> {after.Reputation}";
            logger.Info($"[REPUTATION] A player's reputation has changed {change} because PlayerId {player} {reason}");
        }
        return MoveTimes[(int)after.Reputation];
    }

    private static Record Judge(Record record, float time, out string reason)
    {
        reason = "";
        var limit = MoveTimes[(int)record.Reputation];
        var (late, wasLate) = (limit - time <= LastStretch, limit - record.LastMove <= LastStretch);
        switch (record.Reputation)
        {
            case Reputation.Good when late:
                reason = "waited till past last 5s.";
                return record with { Reputation = Reputation.Neutral, LastMove = time };
            case Reputation.Good when time >= limit / 2 && record.LastMove >= limit / 2:
                reason = $"waited past half time ({limit / 2}s) for 2 times in a row.";
                return record with { Reputation = Reputation.Neutral, LastMove = time };
            case Reputation.Neutral when !late && record.LastMove is not null && !wasLate && !record.HasBeenRedeemedOnce:
                reason = "played before last 5s for 2 times in a row";
                return new Record(Reputation.Good, HasBeenRedeemedOnce: true);
            case Reputation.Neutral when late && wasLate:
                reason = "waited past last 5s for 2 times in a row";
                return record with { Reputation = Reputation.Bad, LastMove = null };
            default:
                return record with { LastMove = time };
        }
    }

    private readonly record struct Record(Reputation Reputation, float? LastMove = null, bool HasBeenRedeemedOnce = false);
}
