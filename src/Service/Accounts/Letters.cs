using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Codes that go out by mail only. Each is good for one use within a day.</summary>
internal static class Letters
{
    private const int SecondsToUse = 24 * 3600;

    /// <summary>
    /// Sends a letter to the user of an address. If there is none, all the same is done but for that: neither the answer nor the time it
    /// takes tells whether somebody has an account.
    /// </summary>
    /// <returns>False if no letter can be sent. Then none is counted.</returns>
    public static bool Send(Call call, LetterKind kind, string address)
    {
        var (mailbox, network) = ($"{kind} {MailboxOf(address)}", call.Request.Sender);
        Use[] uses =
        [
            new(Limit.Letters, network), new(Limit.LettersToOne, $"{mailbox} {network}"), new(Limit.LettersToOneFromAll, mailbox),
        ];
        if (call.Settings.Mail is not { } mail || !call.Usage.TryTake(uses))
            return false;

        // A new account stays without its letter, and nobody else has to wait for the outbox.
        call.Complete();
        try
        {
            var user = call.DataBefore.ExecuteScalar<long?>("SELECT id FROM user WHERE email = @address", new { address });
            var letter = new Letter(kind, address, user ?? 0, Guid.NewGuid());
            mail(letter);
            // Only now: what was never sent leaves nothing behind.
            call.Data.Execute(
                """
                DELETE FROM mailed_code WHERE expires_at <= @Now;
                INSERT INTO mailed_code (code, user_id, purpose, expires_at) VALUES (@Code, @user, @Purpose, @ExpiresAt)
                """,
                new { Code = Sessions.Digest($"{letter.Code}"), user, Purpose = $"{kind}", ExpiresAt = call.Now + SecondsToUse, call.Now });
            call.Complete();
            return true;
        }
        catch (Exception error)
        {
            call.Usage.GiveBack(uses);
            if (call.Usage.TryTake(new Use(Limit.Complaints, "letters")))
                Log.Exception(error, "[Service] Letters can't be sent");
            return false;
        }
    }

    /// <summary>Whether a user has got a code that can still be used.</summary>
    public static bool IsUnderWay(Call call, LetterKind kind, long userId) => call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM mailed_code WHERE user_id = @userId AND purpose = @Purpose AND expires_at > @Now AND NOT used)",
        new { userId, Purpose = $"{kind}", call.Now });

    /// <summary>Uses up a code, or refuses the request. From then on the user is no stranger at the network address of the request.</summary>
    public static void Accept(Call call, LetterKind kind, long userId, Guid code)
    {
        Check(call, call.Data, kind, userId, code);
        call.Data.Execute("UPDATE mailed_code SET used = 1 WHERE code = @Code", new { Code = Sessions.Digest($"{code}") });
        Sessions.NoteAddress(call, userId);
    }

    /// <summary>Refuses the request if its code can't be used.</summary>
    public static void Check(Call call, DbConnection data, LetterKind kind, long userId, Guid code)
    {
        var used = data.ExecuteScalar<bool?>(
            "SELECT used FROM mailed_code WHERE code = @Code AND user_id = @userId AND purpose = @Purpose AND expires_at > @Now",
            new { Code = Sessions.Digest($"{code}"), userId, Purpose = $"{kind}", call.Now });
        if (used != false)
            throw used == true ? new Refusal("USED_CODE", "The code was used already.") : new Refusal("WRONG_CODE", "The code is wrong, or too old.");
    }

    /// <summary>Letters to "ada+cards@example.org" lie in Ada's mailbox, too.</summary>
    private static string MailboxOf(string address)
    {
        var place = address.LastIndexOf('@');
        return $"{address[..Math.Max(place, 0)].Split('+')[0]}{address[Math.Max(place, 0)..]}".ToUpperInvariant();
    }
}
