using System.Text;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>Finds the users who win because others leave and those who lose by leaving, and the players they meet there.</summary>
internal static class FairPlayInterpreter
{
    /// <summary>Reports on each user that the settings select: first those who have won, then those who have only lost.</summary>
    public static Result Interpret(FairPlayValidationTable input, Settings? settings = null)
    {
        settings ??= new Settings();
        var (won, lost, members) = ExtractInfo(input);
        var (html, log, csv) = (new StringBuilder($"{FairPlayWriter.HtmlHeader(settings)}\n"), new StringBuilder(), new StringBuilder());
        foreach (var user in won.Keys.Union(lost.Keys))
        {
            var (wonIn, lostIn) = (won.GetValueOrDefault(user, []), lost.GetValueOrDefault(user, []));
            if (!IsWanted(user, wonIn.Count, lostIn.Count))
                continue;
            var (wonFrom, lostFrom) = (UniqueUsersInRooms(wonIn, user), UniqueUsersInRooms(lostIn, user));
            var report = new UserReport(
                user, wonIn, lostIn, wonFrom, lostFrom,
                IsFlagged(settings.FlagWhenWinFromUserCountAbovePercentage, wonIn, wonFrom)
                || IsFlagged(settings.FlagWhenLossFromUserCountAbovePercentage, lostIn, lostFrom));
            html.Append(FairPlayWriter.RowToLogHtmlString(report)).Append('\n');
            log.Append(FairPlayWriter.RowToLogString(report)).Append('\n');
            csv.Append(FairPlayWriter.RowToCsvString(report)).Append('\n');
        }
        return new Result($"{html}</html>\n", $"{log}", $"{csv}");

        bool IsWanted(long user, int timesWon, int timesLost) =>
            (settings.UsersToLookAt.Count == 0 || settings.UsersToLookAt.Contains(user))
            && (settings.IgnoreWinThreshold || timesWon >= settings.WinThreshold)
            && (settings.IgnoreLossThreshold || timesLost >= settings.LossThreshold);

        // Users who were met more often come first. Of those who were met equally often, the one who was met last comes last.
        IReadOnlyList<(long UserId, int Count)> UniqueUsersInRooms(IEnumerable<long> rooms, long self) => !settings.ListUniqueUsersPerRoom ? [] :
        [
            .. rooms.SelectMany(room => members[room]).Where(user => user != self)
                .Select((user, i) => (User: user, Time: i)).GroupBy(meeting => meeting.User)
                .OrderByDescending(meetings => meetings.Count()).ThenBy(meetings => meetings.Last().Time)
                .Select(meetings => (meetings.Key, meetings.Count())),
        ];
    }

    /// <summary>Whether a number is a share, from 0 to 1. Any other number means that the flag is off.</summary>
    public static bool IsShare(float share) => share is >= 0 and <= 1;

    /// <summary>
    /// Finds the rooms that each user has won because another player left, the rooms that each user has lost by leaving, and
    /// the players of each room. A room that is listed twice counts twice.
    /// </summary>
    private static (OrderedDictionary<long, List<long>> Won, OrderedDictionary<long, List<long>> Lost, Dictionary<long, List<long>> Members)
        ExtractInfo(FairPlayValidationTable input)
    {
        var (won, lost) = (new OrderedDictionary<long, List<long>>(), new OrderedDictionary<long, List<long>>());
        var members = new Dictionary<long, List<long>>();
        foreach (var room in input.Rows.Select(row => row.GroupData))
        {
            members.TryAdd(room.Id, []);
            foreach (var player in FairPlayValidator.ReadPlayers(room))
            {
                if (!members[room.Id].Contains(player.UserId))
                    members[room.Id].Add(player.UserId);
                var rooms = player.UserId == room.DisconnectedUserId ? lost : won;
                rooms.TryAdd(player.UserId, []);
                rooms[player.UserId].Add(room.Id);
            }
        }
        return (won, lost, members);
    }

    private static bool IsFlagged(float share, IReadOnlyList<long> rooms, IReadOnlyList<(long UserId, int Count)> others) =>
        IsShare(share) && others.Any(other => other.Count >= share * rooms.Count);

    /// <summary>Selects the users to report on.</summary>
    public sealed record Settings
    {
        /// <summary>Users with fewer wins are left out.</summary>
        public uint WinThreshold { get; init; }

        /// <summary>Users with fewer losses are left out.</summary>
        public uint LossThreshold { get; init; }

        /// <summary>The only users to report on. If the list is empty, there is no such limit.</summary>
        public IReadOnlyList<long> UsersToLookAt { get; init; } = [];

        /// <summary>Whether to list the other players in a user's rooms. Without that, no user is flagged.</summary>
        public bool ListUniqueUsersPerRoom { get; init; }

        public bool IgnoreWinThreshold { get; init; }

        public bool IgnoreLossThreshold { get; init; }

        /// <summary>
        /// From 0 to 1: flags users who were with the same other player in at
        /// least this share of the rooms that they have won. -1 flags no user.
        /// </summary>
        public float FlagWhenWinFromUserCountAbovePercentage { get; init; } = -1;

        /// <summary>As <see cref="FlagWhenWinFromUserCountAbovePercentage"/>, for the rooms that users have lost.</summary>
        public float FlagWhenLossFromUserCountAbovePercentage { get; init; } = -1;
    }

    /// <summary>The reports as a web page, as a text and as a table.</summary>
    public sealed record Result(string Html, string Log, string Csv);
}
