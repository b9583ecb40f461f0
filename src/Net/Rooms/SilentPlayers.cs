namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// The players whose connections are silent at the moment. If several fall silent at once, and most players are silent now, it is the
/// server that can't be reached, except from the home where it stands. Then leaving doesn't count against them. It does count in a room
/// where they aren't the majority. Otherwise a player could leave a lost game by cutting off two devices of their own.
/// </summary>
internal sealed class SilentPlayers
{
    /// <summary>Connections that fall silent within so many seconds have one reason.</summary>
    private const double SecondsOfOneCause = 2;

    /// <summary>A device may have given up the server meanwhile. It can say so only when the server is reached again.</summary>
    private const double SecondsToSayGoodbye = 5;

    private readonly Dictionary<MatchClient, double> since = [];

    /// <param name="player">The player whose connection has fallen silent.</param>
    /// <param name="connected">The number of all connected players, silent or not.</param>
    public void Add(MatchClient player, int connected)
    {
        since[player] = Clock.Time;
        var start = Clock.Time - SecondsOfOneCause;
        var together = since.Where(silent => silent.Value >= start).Select(silent => silent.Key);
        if (since.Count * 2 <= connected || together.All(silent => silent.UserID == player.UserID))
            return;
        // Thousands may fall silent in one frame. Most of them are excused already when this runs for the next one.
        foreach (var silent in together.Where(silent => silent.ExcusedUntil < double.PositiveInfinity))
        {
            var people = silent.Room?.People ?? [];
            if (people.Count(person => Since(person) >= start) * 2 > people.Count())
                silent.ExcusedUntil = double.PositiveInfinity;
        }
    }

    /// <summary>When the player's connection fell silent; null if it isn't.</summary>
    public double? Since(MatchClient player) => since.TryGetValue(player, out var time) ? time : null;

    /// <summary>The player's connection is no longer silent.</summary>
    public void Remove(MatchClient player)
    {
        since.Remove(player);
        player.ExcusedUntil = Math.Min(player.ExcusedUntil, Clock.Time + SecondsToSayGoodbye);
    }

    /// <summary>The player's connection has ended.</summary>
    public void Forget(MatchClient player) => since.Remove(player);
}
