using System.Globalization;
using System.Text.Json;
using System.Text.RegularExpressions;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>Reads exported rooms, and puts those with the same players together.</summary>
internal static partial class FairPlayValidator
{
    /// <summary>
    /// Reads a room from each line: its id, the player who has left, the players as a quoted JSON array, the beginning and
    /// the end. There is no heading. If the id, the player or a time can't be read, only that line is left out.
    /// </summary>
    /// <exception cref="ArgumentException">The text is no list of rooms.</exception>
    public static FairPlayTable ParseCsv(string csvContent)
    {
        if (string.IsNullOrEmpty(csvContent))
            throw new ArgumentException("csvContent was empty or null.");
        var rows = new List<FairPlayRow>();
        foreach (var (i, line) in csvContent.Split('\n').Index())
        {
            var wrongValue = ReadRow(line, out var row);
            if (row is not null)
                rows.Add(row);
            else
                Log.Info(RowFailedLog(i, wrongValue, line));
        }
        return new FairPlayTable(rows);
    }

    /// <summary>Numbers the groups of rooms with the same players. Rooms with fewer than two players are left out.</summary>
    /// <exception cref="JsonException">The players of a room can't be read.</exception>
    public static FairPlayValidationTable FlagSuspiciousRows(FairPlayTable table)
    {
        var rooms = table.Rows
            .Select(row => (Row: row, Players: ReadPlayers(row).OrderBy(player => player.UserId).ToList()))
            .Where(room => room.Players.Count >= 2)
            .OrderBy(room => room.Players[0].UserId).ThenBy(room => room.Row.DisconnectedUserId);
        var rows = new List<FairPlayValidationRow>();
        List<PlayerPositionsJsonClass>? group = null;
        var number = 0;
        foreach (var (row, players) in rooms)
        {
            if (group is not null && !IsEqual(group, players))
                number++;
            group = players;
            rows.Add(new FairPlayValidationRow(number, row with { PlayerPositions = JsonSerializer.Serialize(players) }));
        }
        return new FairPlayValidationTable(rows);
    }

    public static IReadOnlyList<PlayerPositionsJsonClass> ReadPlayers(FairPlayRow row) =>
        JsonSerializer.Deserialize<List<PlayerPositionsJsonClass>>(BareName.Replace(row.PlayerPositions, "\"$1\":")) ?? [];

    /// <summary>Whether both rooms had the same players. Their positions don't matter.</summary>
    private static bool IsEqual(IReadOnlyCollection<PlayerPositionsJsonClass> first, IReadOnlyCollection<PlayerPositionsJsonClass> second) =>
        first.Count == second.Count && first.All(player => second.Any(other => other.UserId == player.UserId));

    private static string RowFailedLog(int i, int valueNumber, string rowString) =>
        $"Failed to parse line #{i} because value #{valueNumber} with data {rowString}\nRow ignored...";

    /// <summary>Without a row, returns the number of the value that can't be read, or -1 for an empty line.</summary>
    private static int ReadRow(string line, out FairPlayRow? row)
    {
        row = null;
        if (line.Length == 0)
            return -1;
        var fields = Cut(line);
        if (!long.TryParse(fields[0], out var id))
            return 0;
        if (!long.TryParse(fields[1], out var disconnectedUserId))
            return 1;
        if (!DateTime.TryParse(fields[3], CultureInfo.InvariantCulture, out var started))
            return 3;
        if (!DateTime.TryParse(fields[4], CultureInfo.InvariantCulture, out var ended))
            return 4;
        row = new FairPlayRow(id, disconnectedUserId, fields[2], started, ended);
        return 0;
    }

    /// <summary>Splits a line at its commas. The list of players has commas of its own, so it is found by its brackets.</summary>
    private static string[] Cut(string line)
    {
        var (start, end) = (line.IndexOf('['), line.IndexOf(']'));
        if (start < 2 || end < start || end + 3 > line.Length)
            throw new ArgumentOutOfRangeException(null, $"There are no players in quotes and square brackets in this line: {line}");
        string[] fields =
        [
            .. line[..(start - 2)].Split(','),
            line[start..(end + 1)].Replace("\"", ""),
            .. line[(end + 3)..].Split(','),
        ];
        return fields.Length == 5 ? fields : throw new ArgumentException("csvContent has one or more invalid rows.");
    }

    /// <summary>The name of a member that lacks its quotes.</summary>
    [GeneratedRegex(@"(\w+)\s*:")]
    private static partial Regex BareName { get; }
}
