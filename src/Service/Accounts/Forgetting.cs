using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// Goes through all accounts again and again, a few at a time. It erases those of guests who have only looked around and were away for a month,
/// and the photos of all guests who were away for so long. An account whose address was never confirmed counts as a guest's, unless the service
/// sends no letters, or the user has friends from such a time. It also erases sessions and network addresses that a user has not used for long.
/// </summary>
internal sealed class Forgetting
{
    /// <summary>Few, because no other request can write while they are erased.</summary>
    private const int AccountsAtOnce = 50, PhotosAtOnce = 5;

    private const int SecondsToForgetGuests = 30 * 24 * 3600;

    /// <summary>An SQL query for those of "@accounts" that belong to guests who were away for a month.</summary>
    private const string AwayGuests =
        """
        SELECT id FROM user WHERE id IN @accounts AND created_at < @Oldest AND (email IS NULL OR NOT (activated OR @NeedsNoLetter))
            AND NOT EXISTS (SELECT 1 FROM session WHERE user_id = user.id AND used_at >= @Oldest)
            AND NOT EXISTS (SELECT 1 FROM familiar_address WHERE user_id = user.id AND used_at >= @Oldest)
            AND NOT EXISTS (SELECT 1 FROM friend WHERE user_id = user.id)
        """;

    /// <summary>The last account that was checked.</summary>
    private long last;

    public void GoOn(Call call)
    {
        var before = last;
        var accounts = call.DataBefore.Query<long>(
            $"SELECT id FROM user WHERE id > @before ORDER BY id LIMIT {AccountsAtOnce}", new { before }).AsList();
        // After the last account comes the first one.
        last = accounts.Count < AccountsAtOnce ? 0 : accounts[^1];
        if (accounts.Count == 0)
            return;
        // Otherwise strangers could fill the disk with photos that nobody sees: guests have no friends.
        var photos = call.Data.Execute(
            $"DELETE FROM picture WHERE id IN (SELECT id FROM picture WHERE user_id IN ({AwayGuests}) LIMIT {PhotosAtOnce})",
            new { accounts, Oldest = call.Now - SecondsToForgetGuests, NeedsNoLetter = call.Settings.Mail is null });
        call.MustEmptyLog |= photos > 0;
        if (photos == PhotosAtOnce)
        {
            // The same accounts may have more.
            last = before;
            return;
        }
        if (FindIdle(call, accounts) is { Count: > 0 } idle)
            Erasure.Erase(call, idle);
        Sessions.ForgetUnused(call, accounts[0], accounts[^1]);
    }

    private static List<long> FindIdle(Call call, List<long> accounts) => call.Data.Query<long>(
        $"""
        {AwayGuests} AND NOT has_played AND COALESCE(display_name, {Users.NameOfGuest}) = {Users.NameOfGuest}
            AND NOT EXISTS (SELECT 1 FROM player WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM solo_result WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM coin_purchase WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM user_item WHERE user_id = user.id AND item_id NOT IN @Free)
        """,
        new
        {
            accounts,
            Oldest = call.Now - SecondsToForgetGuests,
            NeedsNoLetter = call.Settings.Mail is null,
            Free = call.Stock.Items.Where(item => item.IsFree).Select(item => item.Id),
        }).AsList();
}
