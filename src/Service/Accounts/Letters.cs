using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Codes that go out by mail only. Each is good for one use within a day.</summary>
internal static class Letters
{
    private const int SecondsToUse = 24 * 3600;

    /// <summary>Anybody can have letters sent to somebody else. Whoever has so many of a kind needs no other.</summary>
    private const int MostUnused = 5;

    public static void Send(Call call, LetterKind kind, long userId, string address)
    {
        if (call.Settings.Mail is not { } mail)
            return;
        call.Data.Execute("DELETE FROM mailed_code WHERE expires_at <= @Now", new { call.Now });
        var code = Guid.NewGuid();
        var isSent = call.Data.Execute(
            """
            INSERT INTO mailed_code (code, user_id, purpose, expires_at) SELECT @Code, @userId, @Purpose, @ExpiresAt
            WHERE (SELECT COUNT(*) FROM mailed_code WHERE user_id = @userId AND purpose = @Purpose) < @MostUnused
            """,
            new { Code = Sessions.Digest($"{code}"), userId, Purpose = $"{kind}", ExpiresAt = call.Now + SecondsToUse, MostUnused }) > 0;
        if (isSent)
            call.Afterwards(() => mail(new Letter(kind, address, userId, code)));
    }

    /// <summary>Accepts a code, which is then used up, or refuses the request.</summary>
    public static void Accept(Call call, LetterKind kind, long userId, Guid code)
    {
        var used = call.Data.Execute(
            "DELETE FROM mailed_code WHERE code = @Code AND user_id = @userId AND purpose = @Purpose AND expires_at > @Now",
            new { Code = Sessions.Digest($"{code}"), userId, Purpose = $"{kind}", call.Now });
        if (used == 0)
            throw new Refusal("WRONG_CODE", "The code is wrong, or too old.");
    }
}
