using static Tavorin.Zorvik.App.Linking.LinkingConstants.App.Boarding;
using static Tavorin.Zorvik.App.Linking.LinkingConstants.App.Onboarding;

namespace Tavorin.Zorvik.App.Linking;

/// <summary>Tells which journey a link belongs to, once its tag is gone. The journey itself reads the rest.</summary>
public static class AppLinks
{
    private const string UserHashTag = "user_hash=";

    private static readonly string[] Settings = [SettingsId, GuestSettingsId, FullAccessSettingsId];

    public static bool IsStoreAppLink(string? startLink) => StartsWith(startLink, StoreId);

    public static bool IsSocialAppLink(string? startLink) => StartsWith(startLink, SocialId);

    public static bool IsLegalAppLink(string? startLink) => StartsWith(startLink, LegalId);

    public static bool IsSettingsAppLink(string? startLink) => GetSettingsFlowId(startLink).Length > 0;

    public static bool IsFriendReferralLink(string? startLink) => StartsWith(startLink, FriendReferralId);

    /// <summary>Which settings are meant; empty if none are.</summary>
    public static string GetSettingsFlowId(string? startLink) => Settings.FirstOrDefault(id => StartsWith(startLink, id), "");

    /// <summary>Leads whoever follows it to a user who wants to be friends.</summary>
    public static string FriendReferral(string? userHash) => $"{FriendReferralId}/{UserHashTag}{userHash}";

    /// <summary>
    /// What such a link says of that user; null if it says nothing. Only the places in the link count, not what stands between them.
    /// </summary>
    public static string? GetReferrer(string? startLink)
    {
        var start = FriendReferralId.Length + 1 + UserHashTag.Length;
        return IsFriendReferralLink(startLink) && startLink!.Length > start ? startLink[start..] : null;
    }

    /// <summary>For the log: whoever reads a friend's whole link could become a friend, too.</summary>
    public static string? WithoutReferrer(string? link) =>
        link?.IndexOf(UserHashTag, StringComparison.OrdinalIgnoreCase) is >= 0 and var start ? $"{link[..start]}{UserHashTag}…" : link;

    private static bool StartsWith(string? link, string id) => link?.StartsWith(id, StringComparison.OrdinalIgnoreCase) == true;
}
