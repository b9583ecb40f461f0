/*
 * Takes a fixed set of rooms through grouping and interpretation, with no file and no form.
 * RunTest logs the table after each step, so the input, the groups and the final report can be
 * compared.
 */
namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>Runs the fair-play analysis on ten built-in rooms, and writes each step to the log.</summary>
internal static class FairPlayValidationGeneratedExample
{
    /// <summary>The player who has left each room, and all its players.</summary>
    private static readonly (long DisconnectedUserId, string PlayerPositions)[] Rooms =
    [
        (1, "[{p: 0, u: 1}, {p: 0, u: 2}, {p: 0, u: 3}, {p: 0, u: 5}]"),
        (2, "[{p: 0, u: 5}, {p: 0, u: 3}, {p: 0, u: 2}, {p: 0, u: 1}]"),
        (3, "[{p: 0, u: 3}, {p: 0, u: 2}, {p: 0, u: 5}, {p: 0, u: 1}]"),
        (1, "[{p: 0, u: 3}, {p: 0, u: 5}, {p: 0, u: 2}, {p: 0, u: 1}]"),
        (7, "[{p: 0, u: 7}, {p: 0, u: 6}, {p: 0, u: 8}, {p: 0, u: 9}]"),
        (6, "[{p: 0, u: 6}, {p: 0, u: 10}, {p: 0, u: 1}, {p: 0, u: 11}]"),
        (23, "[{p: 0, u: 23}, {p: 0, u: 21}]"),
        (24, "[{p: 0, u: 24}, {p: 0, u: 21}]"),
        (22, "[{p: 0, u: 21}, {p: 0, u: 22}]"),
        (23, "[{p: 0, u: 21}, {p: 0, u: 23}]"),
    ];

    /// <summary>
    /// Ids are the indexes 0 to 9. Games last 1 to 19 minutes at random, but the analysis doesn't
    /// use the times, so groups and wins are the same in each run.
    /// </summary>
    public static FairPlayTable GenerateTestData()
    {
        var now = Clock.UtcNow.UtcDateTime;
        return new FairPlayTable(
        [
            .. Rooms.Select((room, i) => new FairPlayRow(
                i, room.DisconnectedUserId, room.PlayerPositions, now, now.AddMinutes(Random.Shared.Next(1, 20)))),
        ]);
    }

    public static void RunTest()
    {
        var table = GenerateTestData();
        Tell($"Generated test data:\n{table}");
        // Sorted by lowest player id and then by who left, rooms 0, 3, 1 and 2 become group 0,
        // room 5 group 1 and room 4 group 2.
        var validated = FairPlayValidator.FlagSuspiciousRows(table);
        Tell($"Validated test data:\n{validated}");
        // Default settings filter nobody and list no other players. User 21, for example, has won
        // 4 times, in rooms 8, 6, 9 and 7, and never lost.
        Tell($"Interpreting data:\n{FairPlayInterpreter.Interpret(validated).Log}");
    }

    private static void Tell(string message) => Log.Info($"[{nameof(FairPlayValidationGeneratedExample)}] {message}");
}
