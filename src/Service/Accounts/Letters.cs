using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>Codes that go out by mail only. Each is good for one use within a day.</summary>
internal static class Letters
{
    private const int SecondsToUse = 24 * 3600;

    /// <summary>Anybody can ask for letters to anybody. Whoever has got as many of a kind, and used none, needs no more.</summary>
    private const int MostUnused = 10;

    public static void Send(Call call, LetterKind kind, long userId, string address)
    {
        if (call.Settings.Mail is not { } mail)
            return;
        var (code, purpose) = (Guid.NewGuid(), $"{kind}");
        var unused = call.Data.ExecuteScalar<int>(
            """
            DELETE FROM mailed_code WHERE expires_at <= @Now;
            SELECT COUNT(*) FROM mailed_code WHERE user_id = @userId AND purpose = @purpose
            """,
            new { call.Now, userId, purpose });
        if (unused >= MostUnused)
            return;

        call.Data.Execute(
            "INSERT INTO mailed_code (code, user_id, purpose, expires_at) VALUES (@Code, @userId, @purpose, @ExpiresAt)",
            new { Code = Sessions.Digest($"{code}"), userId, purpose, ExpiresAt = call.Now + SecondsToUse });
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
