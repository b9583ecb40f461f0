/*
 * Covers the time a player gets for a move: how the limiter shortens and restores it after slow or
 * quick moves, and which limit a game starts with.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class MoveTimeLimitTests : LoopTest
{
    /// <summary>
    /// For "25 15 1 1 1" the limit falls to 20, then to 10, and quick moves do not raise it from
    /// there.
    /// </summary>
    [Theory]
    [InlineData("quick players keep their time", "12 14 12", "30 30 30")]
    [InlineData("slow twice in a row", "16 16", "30 20")]
    [InlineData("slow, but not in a row", "16 10 16", "30 30 30")]
    [InlineData("a moment before it is late", "24.9", "30")]
    [InlineData("late once, and late again", "25 15 1 1 1", "20 10 10 10 10")]
    [InlineData("two quick moves bring the time back", "16 16 10 10 16", "30 20 20 30 30")]
    [InlineData("but only once", "25 10 10 25 10 10 10", "20 20 30 20 20 20 20")]
    [InlineData("late, quick, late, late", "25 10 15 15", "20 20 20 10")]
    public void A_slow_player_gets_less_time(string story, string seconds, string limits)
    {
        var limiter = new ReputationMoveTimeLimiter([7], new EmptyLogger());

        // The limiter remembers earlier moves and Select is lazy, so the list must be run through
        // once, which string.Join does.
        var given = seconds.Split(' ').Select(move => limiter.CalculateMoveTimeLimit(7, 0, float.Parse(move, System.Globalization.CultureInfo.InvariantCulture)));

        Assert.True(limits == string.Join(' ', given), story);
    }

    /// <summary>
    /// Offline play beats the fast flag, and the fast flag beats the private table.
    /// </summary>
    [Theory]
    [InlineData(false, false, false, 30)]
    [InlineData(true, false, false, 60)]
    [InlineData(true, false, true, 1)]
    [InlineData(true, true, true, float.MaxValue)]
    public void The_first_limit_depends_on_the_kind_of_game(bool isPrivate, bool isOffline, bool isFast, float seconds)
    {
        FeatureFlags.SetEnabledFlags(isFast ? [FeatureFlagsConstants.FastAutoMove] : []);

        Assert.Equal(seconds, DefaultAutoPlayConstants.GetAutoMoveTime(isPrivate, isOffline));
    }
}
