using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>
/// Goes through all accounts again and again, a few at a time. It erases guests who have only looked around and were away for a month, and
/// network addresses that a user has not used for long.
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
        var accounts = call.DataBefore.Query<(long Id, bool HasOnlyLookedIn)>(
            $"""
            SELECT id, email IS NULL AND display_name = {Users.NameOfGuest}
                AND NOT EXISTS (SELECT 1 FROM session WHERE user_id = user.id AND used_at >= @Oldest)
                AND NOT EXISTS (SELECT 1 FROM player WHERE user_id = user.id)
                AND NOT EXISTS (SELECT 1 FROM solo_result WHERE user_id = user.id)
                AND NOT EXISTS (SELECT 1 FROM picture WHERE user_id = user.id)
                AND NOT EXISTS (SELECT 1 FROM coin_purchase WHERE user_id = user.id)
                AND NOT EXISTS (SELECT 1 FROM user_item WHERE user_id = user.id AND item_id NOT IN @Free)
            FROM user WHERE id >= @first ORDER BY id LIMIT {AccountsAtOnce}
            """,
            new
            {
                first,
                Oldest = call.Now - SecondsToForgetGuests,
                Free = call.Stock.Items.Where(item => item.IsFree).Select(item => item.Id),
            }).AsList();
        // After the last account comes the first one.
        last = accounts.Count < AccountsAtOnce ? 0 : accounts[^1].Id;
        if (accounts.Count == 0)
            return;
        var idle = accounts.FindAll(account => account.HasOnlyLookedIn);
        if (idle.Count > 0)
            Erasure.Erase(call, [.. idle.Select(account => account.Id)]);
        Sessions.ForgetAddresses(call, first, accounts[^1].Id);
    }
}
