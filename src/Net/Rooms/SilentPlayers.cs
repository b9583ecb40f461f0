namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// Who can't be heard on the game server at the moment. When several people fall silent at once, and nobody else is left to be heard, it is the
/// server that can't be reached: then none of them has left a game.
/// </summary>
internal sealed class SilentPlayers
{
    /// <summary>Connections that fall silent within so many seconds have one reason.</summary>
    private const double SecondsOfOneCause = 2;

    /// <summary>Whoever has given up a server that can be reached again may say so only now.</summary>
    private const double SecondsToSayGoodbye = 5;

    private readonly Dictionary<MatchClient, double> since = [];

    /// <param name="player">Can't be heard any more.</param>
    /// <param name="connected">How many are connected, silent or not.</param>
    public void Add(MatchClient player, int connected)
    {
        since[player] = Clock.Time;
        if (since.Count < connected)
            return;
        var together = since.Where(silent => silent.Value >= Clock.Time - SecondsOfOneCause).Select(silent => silent.Key).ToList();
        if (together.DistinctBy(silent => silent.UserID).Count() > 1)
            together.ForEach(silent => silent.ExcusedUntil = double.PositiveInfinity);
    }

    /// <summary>The player can be heard again.</summary>
    public void Remove(MatchClient player)
    {
        since.Remove(player);
        player.ExcusedUntil = Math.Min(player.ExcusedUntil, Clock.Time + SecondsToSayGoodbye);
    }

    /// <summary>The connection has ended.</summary>
    public void Forget(MatchClient player) => since.Remove(player);
}
