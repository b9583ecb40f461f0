using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// Goes through all accounts again and again, a few at a time. It erases those of guests who have only looked around and were away for a month.
/// An account whose address was never confirmed counts as a guest's. It also erases sessions and network addresses that a user has not used for
/// long.
/// </summary>
internal sealed class Forgetting
{
    /// <summary>Few, because no other request can write while they are erased.</summary>
    private const int AccountsAtOnce = 50;

    private const int SecondsToForgetGuests = 30 * 24 * 3600;

    /// <summary>The last account that was checked.</summary>
    private long last;

    public void GoOn(Call call)
    {
        var first = last + 1;
        var accounts = call.DataBefore.Query<long>(
            $"SELECT id FROM user WHERE id >= @first ORDER BY id LIMIT {AccountsAtOnce}", new { first }).AsList();
        // After the last account comes the first one.
        last = accounts.Count < AccountsAtOnce ? 0 : accounts[^1];
        if (accounts.Count == 0)
            return;
        // Users may come back at this moment, so the transaction looks again.
        if (FindIdle(call, call.DataBefore, accounts).Count > 0)
            Erasure.Erase(call, FindIdle(call, call.Data, accounts));
        Sessions.ForgetUnused(call, first, accounts[^1]);
    }

    private static List<long> FindIdle(Call call, DbConnection data, List<long> accounts) => data.Query<long>(
        $"""
        SELECT id FROM user WHERE id IN @accounts AND created_at < @Oldest AND NOT has_played
            AND (email IS NULL AND display_name = {Users.NameOfGuest} OR NOT activated AND display_name IS NULL)
            AND NOT EXISTS (SELECT 1 FROM session WHERE user_id = user.id AND used_at >= @Oldest)
            AND NOT EXISTS (SELECT 1 FROM familiar_address WHERE user_id = user.id AND used_at >= @Oldest)
            AND NOT EXISTS (SELECT 1 FROM player WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM solo_result WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM friend WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM picture WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM coin_purchase WHERE user_id = user.id)
            AND NOT EXISTS (SELECT 1 FROM user_item WHERE user_id = user.id AND item_id NOT IN @Free)
        """,
        new
        {
            accounts,
            Oldest = call.Now - SecondsToForgetGuests,
            Free = call.Stock.Items.Where(item => item.IsFree).Select(item => item.Id),
        }).AsList();
}
