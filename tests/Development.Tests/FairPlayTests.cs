/*
 * Checks a chain that reads played rooms from CSV text, groups rooms with the same players, and
 * reports for each user who won and lost with whom. A test writes its rooms in a short form, which
 * Csv turns into CSV text; Interpret then sends that text through ParseCsv, FlagSuspiciousRows and
 * FairPlayInterpreter.Interpret, in that order, as each step takes the result of the one before.
 * The expected strings are whole reports or their ends, so a change of wording, order or line
 * breaks in them breaks a test. One test works on the input form instead, and needs the scene of
 * the loop for it.
 */
using System.Text.Json;
using Tavorin.Zorvik.Development.FairPlay;

namespace Tavorin.Zorvik.Development.Tests;

public class FairPlayTests : LoopTest
{
    [Fact]
    public void Rooms_with_the_same_players_form_a_group()
    {
        // GroupBy keeps the order in which groups are first met, so one string pins both the
        // sorting and the grouping: rooms 0, 3, 1 and 2 come first and share a group, and room 5
        // follows with one of its own.
        var rows = FairPlayValidator.FlagSuspiciousRows(FairPlayValidationGeneratedExample.GenerateTestData()).Rows;

        Assert.Equal(
            "0,3,1,2 5 4 8 6,9 7",
            string.Join(' ', rows.GroupBy(row => row.SuspiciousGroup).Select(group => string.Join(',', group.Select(row => row.GroupData.Id)))));
        // Group numbers start at 0 and rise by one in row order, without gaps.
        Assert.Equal([0, 1, 2, 3, 4, 5], rows.Select(row => row.SuspiciousGroup).Distinct());
        // The second row is room 3. Its players come back with each place set to 0 and the users
        // in ascending order, so that equal tables give equal text wherever the players sat.
        Assert.Equal("""[{"p":0,"u":1},{"p":0,"u":2},{"p":0,"u":3},{"p":0,"u":5}]""", rows[1].GroupData.PlayerPositions);
    }

    /// <summary>
    /// Each room is written as the user who has left, and then all players. Rooms with the same players are no group if
    /// another room is sorted between them.
    /// </summary>
    [Theory]
    [InlineData("50:10,20,50 30:10,30,40 20:10,20,50", "2:0 1:1 0:2")]
    [InlineData("20:10,20 20:20,10 10:10", "0:0 1:0")]
    public void Rooms_are_sorted_by_their_lowest_user_and_by_who_has_left(string rooms, string groups) => Assert.Equal(
        groups,
        string.Join(' ', FairPlayValidator.FlagSuspiciousRows(FairPlayValidator.ParseCsv(Csv(rooms))).Rows
            .Select(row => $"{row.GroupData.Id}:{row.SuspiciousGroup}")));

    /// <summary>
    /// The last two cases have three and six values, where a room has five. ThrowsAny also accepts
    /// types derived from ArgumentException, and only the start of the message is compared because
    /// .NET may append the name of the parameter to it.
    /// </summary>
    [Theory]
    [InlineData("", "csvContent was empty or null.")]
    [InlineData("room,user,players,start,end", "There are no players")]
    [InlineData("""1,2,"[]" """, "csvContent has one or more invalid rows.")]
    [InlineData("""1,2,3,"[]",2026-01-05,2026-01-06""", "csvContent has one or more invalid rows.")]
    public void A_file_that_is_no_list_of_rooms_is_turned_down(string csv, string message) =>
        Assert.StartsWith(message, Assert.ThrowsAny<ArgumentException>(() => FairPlayValidator.ParseCsv(csv)).Message);

    [Fact]
    public void A_line_that_cannot_be_read_is_left_out_alone()
    {
        // Filled by the listener below, in the order in which the lines are read.
        var told = new List<string>();
        using var listening = Log.Listen(entry =>
        {
            // Other tests write to the same log at the same time.
            if (entry.Message.StartsWith("Failed to parse", StringComparison.Ordinal))
                told.Add(entry.Message);
        });
        // Only the second line is valid. The others fail at their first value, at their last one,
        // and for having no values at all.
        string[] lines =
        [
            """x,20,"[]",2026-01-05 18:00:00,2026-01-05 18:20:00""",
            """7,20,"[{""p"":1,""u"":10},{""p"":2,""u"":20}]",2026-01-05 18:00:00,2026-01-05 18:20:00""",
            """8,20,"[]",2026-01-05 18:00:00,later""",
            "",
        ];

        // Single fails if a broken line slips through as a room, and also if the good line is lost
        // with its neighbours.
        var room = Assert.Single(FairPlayValidator.ParseCsv(string.Join('\n', lines)).Rows);
        Assert.Equal((7, 20, new DateTime(2026, 1, 5, 18, 20, 0)), (room.Id, room.DisconnectedUserId, room.GameEnded));
        Assert.Equal(
            [
                $"Failed to parse line #0 because value #0 with data {lines[0]}\nRow ignored...",
                $"Failed to parse line #2 because value #4 with data {lines[2]}\nRow ignored...",
                $"Failed to parse line #3 because value #{-1} with data \nRow ignored...",
            ],
            told);
        // ParseCsv drops a bad line and goes on, but players that are no valid JSON end the whole
        // call here.
        Assert.Throws<JsonException>(() => FairPlayValidator.FlagSuspiciousRows(new([room with { PlayerPositions = "[{p: 1" }])));
    }

    /// <summary>User 20 leaves two rooms, and wins none.</summary>
    [Fact]
    public void Reports_tell_who_has_won_and_lost_with_whom()
    {
        // User 99 leaves the third room without being among its players, so 10 and 30 both win
        // there and nobody on the list loses.
        var result = Interpret("20:10,20,30 20:10,20,30 99:10,30", new() { ListUniqueUsersPerRoom = true, FlagWhenLossFromUserCountAbovePercentage = 1 });

        // The columns are user, wins, losses, rooms won, rooms lost and users met. User 10 met 30
        // in all three rooms and 20 in two, hence 30(3) before 20(2). The blank last line stands
        // for the line break that ends the text.
        Assert.Equal(
            """
            10,3,0,[0|1|2],[],[30(3)|20(2)]
            30,3,0,[0|1|2],[],[10(3)|20(2)]
            20,0,2,[],[0|1],[10(2)|30(2)]

            """,
            result.Csv);
        // The log names the other users only under the losses here, as user 20 has no win to list
        // them for.
        Assert.EndsWith(
            "#User 20\n##Won 0 times due to disconnect_other \n###In rooms []\n##Lost 2 times due to disconnect_self \n###In rooms [0|1]\n###From users [10(2)|30(2)]\n\n\n",
            result.Log);
        // User 10 has no losses and so stays without a flag, though the setting for losses is on.
        Assert.StartsWith(
            "<!DOCTYPE html>\n<html>\n<h1>Interpretations per user</h1><h2>Settings</h2>Will show users with wins >= 0.<br>Will show users with losses >= 0<br>"
            + "Will list unique users.<br>Will not filter specific users.<br>"
            + "Will add an additional flag to users when they have lost more than 100% of times to the same other user.<h2>Users</h2>\n<h3>User 10</h3>",
            result.Html);
        // User 20 lost two of two rooms with user 10. That share of 1 reaches the limit of 1, and
        // equality is enough for the flag. Without wins the list of rooms still has one empty
        // item, and the list of users is left out.
        Assert.EndsWith(
            "<h3>User 20 FLAGGED</h3>Won 0 times and lost 2 times due to disconnect<details>\n<summary>Details</summary>\n<p>"
            + "<details>\n<summary>Won 0 times due to disconnect_other</summary>\n<p><details>\n<summary>Rooms</summary>\n<p>\n<ul>\n<li>\n</li>\n</ul></p>\n</details></p>\n</details>"
            + "<details>\n<summary>Lost 2 times due to disconnect_self</summary>\n<p><details>\n<summary>Rooms</summary>\n<p>\n<ul>\n<li>0\n</li><li>1\n</li>\n</ul></p>\n</details>"
            + "<details>\n<summary>Users</summary>\n<p>\n<ul>\n<li>10(2)\n</li><li>30(2)\n</li>\n</ul></p>\n</details></p>\n</details></p>\n</details>\n</html>\n",
            result.Html);
    }

    /// <summary>
    /// Only the first line is compared, which is that of user 10. In the second case 20 and 30 are
    /// both met twice, but 20 is also in the last room and therefore comes after 30.
    /// </summary>
    [Theory]
    [InlineData("99:10,20,30 99:10,30", "30(2)|20(1)")]
    [InlineData("99:10,20 99:10,30 99:10,30 99:10,20", "30(2)|20(2)")]
    public void Users_who_were_met_more_often_come_first_and_of_equals_the_one_met_last_comes_last(string rooms, string met) =>
        Assert.EndsWith($"[{met}]", Interpret(rooms, new() { ListUniqueUsersPerRoom = true }).Csv.Split('\n')[0]);

    /// <summary>User 10 wins four rooms, two of them because user 20 has left.</summary>
    [Theory]
    [InlineData(0.5f, true, true)]
    [InlineData(0.51f, true, false)]
    [InlineData(0.5f, false, false)]
    [InlineData(-1, true, false)]
    [InlineData(1.5f, true, false)]
    public void A_user_who_wins_from_the_same_other_one_is_flagged(float share, bool listsUsers, bool isFlagged) => Assert.Equal(
        isFlagged,
        Interpret("20:10,20 20:10,20 30:10,30 40:10,40", new() { ListUniqueUsersPerRoom = listsUsers, FlagWhenWinFromUserCountAbovePercentage = share })
            .Html.Contains("User 10 FLAGGED"));

    /// <summary>
    /// User 10 wins twice, 30 wins once, and 20 loses twice.
    /// </summary>
    [Fact]
    public void Only_those_users_are_reported_that_the_settings_ask_for()
    {
        // Both thresholds start at 0, which lets everyone through.
        Assert.Equal("10 30 20", Users(new()));
        Assert.Equal("10", Users(new() { WinThreshold = 2 }));
        // With the wins ignored, only the losses decide; otherwise user 20 would fail for having
        // no win.
        Assert.Equal("20", Users(new() { WinThreshold = 2, IgnoreWinThreshold = true, LossThreshold = 2 }));
        // The list of users selects but doesn't sort: 30 is asked for first and still comes
        // second.
        Assert.Equal("10 30", Users(new() { UsersToLookAt = [30, 10] }));

        static string Users(FairPlayInterpreter.Settings settings) => string.Join(
            ' ', Interpret("20:10,20 20:10,20,30", settings).Csv.Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(line => line.Split(',')[0]));
    }

    [Fact]
    public void Fields_that_cannot_be_read_count_as_empty()
    {
        var input = FairPlayInput.Make("");
        input.Object.Parent = Loop.Scene.Root;
        // The fields are told apart only by the order in which FindAll gives them, so a field
        // added to the form shifts the texts below.
        var (fields, toggles) = (input.Object.FindAll<TextField>().ToList(), input.Object.FindAll<Toggle>().ToList());
        foreach (var (field, text) in fields.Zip(["", "12, x, ,40", "3", "some", "0.5", "0,5"]))
            field.Text = text;
        // "some" is read as 0. Both shares are -1 although their fields hold numbers, because
        // their toggles are still off; a share of -1 flags nobody.
        Assert.Equal((3u, 0u, -1, -1), Numbers(input.GetInterpretationSettings()));
        // "x" and the blank between the commas are skipped, and the numbers around them are kept.
        Assert.Equal([12, 40], input.GetInterpretationSettings().UsersToLookAt);

        // Every toggle is turned over, whatever it was, which switches the shares on and closes
        // the two threshold fields.
        foreach (var toggle in toggles)
            toggle.IsOn = !toggle.IsOn;
        // A point and a comma both serve as decimal sign. The thresholds keep their values though
        // their fields can't be edited now.
        Assert.Equal((3u, 0u, 0.5f, 0.5f), Numbers(input.GetInterpretationSettings()));
        fields[^1].Text = "half";
        // A share that can't be read counts as switched off, not as 0.
        Assert.Equal((3u, 0u, 0.5f, -1), Numbers(input.GetInterpretationSettings()));
        Assert.Equal([true, true, false, false, true, true], fields.Select(field => field.Interactable));

        static (uint, uint, float, float) Numbers(FairPlayInterpreter.Settings settings) => (
            settings.WinThreshold, settings.LossThreshold,
            settings.FlagWhenWinFromUserCountAbovePercentage, settings.FlagWhenLossFromUserCountAbovePercentage);
    }

    /// <summary>
    /// Takes the rooms in the short form that Csv explains.
    /// </summary>
    private static FairPlayInterpreter.Result Interpret(string rooms, FairPlayInterpreter.Settings settings) =>
        FairPlayInterpreter.Interpret(FairPlayValidator.FlagSuspiciousRows(FairPlayValidator.ParseCsv(Csv(rooms))), settings);

    /// <summary>
    /// Turns "20:10,20" into the line of a room that user 20 has left, with 10 at place 1 and 20 at
    /// place 2. The id of a room is its position in the text, from 0, and the quotes inside the
    /// JSON are doubled as CSV demands.
    /// </summary>
    private static string Csv(string rooms) => string.Join('\n', rooms.Split(' ').Select((room, i) =>
    {
        var (left, players) = (room.Split(':')[0], room.Split(':')[1].Split(','));
        return $"{i},{left},\"[{string.Join(',', players.Select((user, place) => $"{{\"\"p\"\":{place + 1},\"\"u\"\":{user}}}"))}]\",2026-01-05 18:00:00,2026-01-05 18:20:00";
    }));
}
