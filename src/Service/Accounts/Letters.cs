using System.Data.Common;
using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Codes that are sent by mail. Each can be used once, within a day.</summary>
internal static class Letters
{
    private const int SecondsToUse = 24 * 3600;

    /// <summary>Mail services that ignore some characters before the "@". Each has the same mailboxes under several names.</summary>
    private static readonly (string[] Places, string Ignored)[] LenientServices =
        [(["GMAIL.COM", "GOOGLEMAIL.COM"], "."), (["PROTON.ME", "PROTONMAIL.COM", "PM.ME"], ".-_")];

    /// <summary>
    /// Sends a letter to the user with an address. If there is no such user, only the letter is left out, so that neither the answer nor its
    /// time tells whether the address has an account.
    /// </summary>
    /// <returns>False if no letter can be sent. Then it doesn't count towards the limits.</returns>
    public static bool Send(Call call, LetterKind kind, string address)
    {
        var (mailbox, network) = ($"{kind} {MailboxOf(address)}", call.Request.Sender);
        // Strangers can sign up with any address, but not confirm it.
        var owner = call.DataBefore.ExecuteScalar<long?>("SELECT id FROM user WHERE email = @address AND activated", new { address });
        Use[] uses =
        [
            new(Limit.Letters, network), new(Limit.LettersToOne, $"{mailbox} {network}"),
            // Strangers who ask for many letters don't keep the owner from one on familiar networks.
            new(Limit.LettersToOneFromAll, Sessions.IsFamiliar(call, owner) ? null : mailbox),
        ];
        if (call.Settings.Mail is not { } mail || !call.Usage.TryTake(uses))
            return false;

        // A new account stays even if its letter fails, and no other request has to wait for the outbox.
        call.Complete();
        try
        {
            var user = call.DataBefore.ExecuteScalar<long?>("SELECT id FROM user WHERE email = @address", new { address });
            var letter = new Letter(kind, address, user ?? 0, Guid.NewGuid());
            mail(letter);
            // The code is stored only after the letter was sent. It opens nothing if the user has given another address meanwhile.
            call.Data.Execute(
                """
                DELETE FROM mailed_code WHERE expires_at <= @Now;
                INSERT INTO mailed_code (code, user_id, purpose, expires_at)
                VALUES (@Code, (SELECT id FROM user WHERE id = @user AND email = @address), @Purpose, @ExpiresAt)
                """,
                new { Code = Sessions.Digest($"{letter.Code}"), user, address, Purpose = $"{kind}", ExpiresAt = call.Now + SecondsToUse, call.Now });
            call.Complete();
            return true;
        }
        catch (Exception error)
        {
            call.Usage.GiveBack(uses);
            if (!call.Usage.TryTake(new Use(Limit.Complaints, "letters")))
                return false;
            // The host can solve these problems, such as a full disk.
            if (error is IOException or UnauthorizedAccessException or DbException)
                Log.Error($"Letters can't be sent. ({error.Message})");
            else
                Log.Exception(error, "[Service] Letters can't be sent");
            return false;
        }
    }

    /// <summary>Whether a user was sent a code that can still be used.</summary>
    public static bool IsUnderWay(Call call, LetterKind kind, long userId) => call.Data.ExecuteScalar<bool>(
        "SELECT EXISTS (SELECT 1 FROM mailed_code WHERE user_id = @userId AND purpose = @Purpose AND expires_at > @Now AND NOT used)",
        new { userId, Purpose = $"{kind}", call.Now });

    /// <summary>Uses up a code, or refuses the request. From then on, the network address of the request is familiar for the user.</summary>
    public static void Accept(Call call, LetterKind kind, long userId, Guid code)
    {
        Check(call, call.Data, kind, userId, code);
        call.Data.Execute("UPDATE mailed_code SET used = 1 WHERE code = @Code", new { Code = Sessions.Digest($"{code}") });
        Sessions.NoteAddress(call, userId);
    }

    /// <summary>Uses up all codes of a kind that a user was sent.</summary>
    public static void UseUp(Call call, LetterKind kind, long userId) => call.Data.Execute(
        "UPDATE mailed_code SET used = 1 WHERE user_id = @userId AND purpose = @Purpose", new { userId, Purpose = $"{kind}" });

    /// <summary>Makes the codes in all letters to a user useless, since they have gone to another person's address.</summary>
    public static void Revoke(Call call, long userId) => call.Data.Execute("DELETE FROM mailed_code WHERE user_id = @userId", new { userId });

    /// <summary>Refuses the request if its code can't be used.</summary>
    public static void Check(Call call, DbConnection data, LetterKind kind, long userId, Guid code)
    {
        var used = data.ExecuteScalar<bool?>(
            "SELECT used FROM mailed_code WHERE code = @Code AND user_id = @userId AND purpose = @Purpose AND expires_at > @Now",
            new { Code = Sessions.Digest($"{code}"), userId, Purpose = $"{kind}", call.Now });
        if (used != false)
            throw used == true ? new Refusal("USED_CODE", "The code was used already.") : new Refusal("WRONG_CODE", "The code is wrong, or too old.");
    }

    /// <summary>Letters to "ada+cards@example.org" arrive in Ada's mailbox, too.</summary>
    private static string MailboxOf(string address)
    {
        var at = address.LastIndexOf('@');
        var (name, place) = (address[..Math.Max(at, 0)].Split('+')[0].ToUpperInvariant(), address[(at + 1)..].ToUpperInvariant());
        foreach (var (places, ignored) in LenientServices)
        {
            if (places.Contains(place))
                return $"{string.Concat(name.Split([.. ignored]))}@{places[0]}";
        }
        return $"{name}@{place}";
    }
}
