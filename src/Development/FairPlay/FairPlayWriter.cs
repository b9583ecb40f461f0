using static Tavorin.Zorvik.Development.FairPlay.FairPlayInterpreter;

namespace Tavorin.Zorvik.Development.FairPlay;

/// <summary>A user's wins and losses in games that a player has left too early.</summary>
/// <param name="UserId">The user.</param>
/// <param name="WonIn">The rooms that the user has won because others left.</param>
/// <param name="LostIn">The rooms that the user has lost by leaving.</param>
/// <param name="WonFrom">The other players in the rooms that were won, and how often each was there.</param>
/// <param name="LostFrom">The other players in the rooms that were lost, and how often each was there.</param>
/// <param name="IsFlagged">Whether one of these players was there strikingly often.</param>
internal sealed record UserReport(
    long UserId, IReadOnlyList<long> WonIn, IReadOnlyList<long> LostIn,
    IReadOnlyList<(long UserId, int Count)> WonFrom, IReadOnlyList<(long UserId, int Count)> LostFrom, bool IsFlagged);

/// <summary>Writes reports on users. Other programs read them, so each character stays as it is.</summary>
internal static class FairPlayWriter
{
    public static string RowToCsvString(UserReport user) =>
        $"{user.UserId},{user.WonIn.Count},{user.LostIn.Count},{List(user.WonIn)},{List(user.LostIn)}"
        + Users(",", user.WonFrom) + Users(",", user.LostFrom);

    public static string RowToLogString(UserReport user) =>
        $"#User {user.UserId}"
        + $"\n##Won {user.WonIn.Count} times due to disconnect_other \n###In rooms {List(user.WonIn)}{Users("\n###From users ", user.WonFrom)}"
        + $"\n##Lost {user.LostIn.Count} times due to disconnect_self \n###In rooms {List(user.LostIn)}{Users("\n###From users ", user.LostFrom)}"
        + "\n\n";

    public static string RowToLogHtmlString(UserReport user) =>
        $"<h3>User {user.UserId}{(user.IsFlagged ? " FLAGGED" : "")}</h3>"
        + $"Won {user.WonIn.Count} times and lost {user.LostIn.Count} times due to disconnect"
        + AsCollapsableHtml(
            "Details",
            AsCollapsableHtml($"Won {user.WonIn.Count} times due to disconnect_other", DetailsHtml(user.WonIn, user.WonFrom))
            + AsCollapsableHtml($"Lost {user.LostIn.Count} times due to disconnect_self", DetailsHtml(user.LostIn, user.LostFrom)));

    /// <summary>The beginning of the page, which names the settings.</summary>
    public static string HtmlHeader(Settings settings) => string.Concat(
        "<!DOCTYPE html>\n<html>\n<h1>Interpretations per user</h1><h2>Settings</h2>",
        settings.IgnoreWinThreshold
            ? "Will not filter based on win count.<br>" : $"Will show users with wins >= {settings.WinThreshold}.<br>",
        settings.IgnoreLossThreshold
            ? "Will not filter based on loss count.<br>" : $"Will show users with losses >= {settings.LossThreshold}<br>",
        settings.ListUniqueUsersPerRoom ? "Will list unique users.<br>" : "Will not list unique users.<br>",
        settings.UsersToLookAt.Count > 0
            ? $"Will filter specific users.<br>{AsCollapsableHtml("Will only show following users", ListHtml(List(settings.UsersToLookAt)))}"
            : "Will not filter specific users.<br>",
        FlagHtml("won", "from", settings.FlagWhenWinFromUserCountAbovePercentage),
        FlagHtml("lost", "to", settings.FlagWhenLossFromUserCountAbovePercentage),
        "<h2>Users</h2>");

    private static string FlagHtml(string done, string whom, float share) => IsShare(share)
        ? $"Will add an additional flag to users when they have {done} more than {share * 100}% of times {whom} the same other user."
        : "";

    private static string DetailsHtml(IReadOnlyList<long> rooms, IReadOnlyList<(long UserId, int Count)> users) =>
        AsCollapsableHtml("Rooms", ListHtml(List(rooms))) + (users.Count > 0 ? AsCollapsableHtml("Users", ListHtml(Users("", users))) : "");

    private static string AsCollapsableHtml(string collapseName, string summation) =>
        $"<details>\n<summary>{collapseName}</summary>\n<p>{summation}</p>\n</details>";

    private static string ListHtml(string list) =>
        list.Replace("|", "\n</li><li>").Replace("[", "\n<ul>\n<li>").Replace("]", "\n</li>\n</ul>");

    /// <summary>A text, and then a list of users. Both are left out if there are no users.</summary>
    private static string Users(string before, IReadOnlyList<(long UserId, int Count)> users) =>
        users.Count == 0 ? "" : before + List(users.Select(user => $"{user.UserId}({user.Count})"));

    private static string List<T>(IEnumerable<T> entries) => $"[{string.Join('|', entries)}]";
}
