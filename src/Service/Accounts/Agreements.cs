/*
 * Compares the version that a user last signed with the one set here in the code. Both signing
 * methods store that current version, and the check reads it back through the same file name.
 */
using Dapper;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>What each user has agreed to. A new version of a document has to be signed again.</summary>
internal static class Agreements
{
    /// <summary>
    /// The file name is also the key of the stored signatures: under a new name, all users would
    /// count as unsigned.
    /// </summary>
    private static readonly Document Eula = new("eula.md", 3), Privacy = new("privacy_policy.md", 3);

    public static LegalDTO Of(Call call, long userId) => new() { Eula = Check(call, userId, Eula), Privacy = Check(call, userId, Privacy) };

    public static void SignEula(Call call, long userId) => Sign(call, userId, Eula);

    public static void SignPrivacy(Call call, long userId) => Sign(call, userId, Privacy);

    private static LegalDocDTO Check(Call call, long userId, Document document)
    {
        // Without a row, this gives 0, so a new user has to agree: 0 < 3. After signing, 3 < 3 is
        // false.
        var signed = call.Data.ExecuteScalar<double>(
            "SELECT version FROM signature WHERE user_id = @userId AND document = @File", new { userId, document.File });
        return new LegalDocDTO
        {
            RequiresUserAgreement = signed < document.Version,
            CurrentVersionURL = Files.AddressOf(call, document.File),
            SignedVersionNumber = signed,
            CurrentVersionNumber = document.Version,
        };
    }

    /// <summary>
    /// The values have no column names, so their order must match that of the table.
    /// </summary>
    private static void Sign(Call call, long userId, Document document) => call.Data.Execute(
        "INSERT OR REPLACE INTO signature VALUES (@userId, @File, @Version, @Now)", new { userId, document.File, document.Version, call.Now });

    private sealed record Document(string File, double Version);
}
