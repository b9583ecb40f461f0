namespace Tavorin.Zorvik.Game.Core;

public static class SeatOrder
{
    /// <summary>
    /// Seats partners opposite each other: the first players of both teams, then the second ones. Players whose teams
    /// are not two pairs keep their order.
    /// </summary>
    public static IReadOnlyList<uint> SortPlayersByTeam(IReadOnlyDictionary<string, IReadOnlyList<uint>> teams, IReadOnlyList<uint> fallback)
    {
        if (teams.Count == 2 && teams.Values.All(team => team.Count == 2) && fallback.All(player => teams.Values.Any(team => team.Contains(player))))
        {
            var pairs = teams.Values.Select(team => team.Order().ToArray()).ToArray();
            return [pairs[0][0], pairs[1][0], pairs[0][1], pairs[1][1]];
        }
        Log.Warning("Invalid team data, game may not be played with correct team mates!");
        return fallback;
    }
}
