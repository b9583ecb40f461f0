using static Tavorin.Zorvik.App.Links.LinkingConstants;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Boarding;

namespace Tavorin.Zorvik.App.Links;

public enum LinkType
{
    /// <summary>A place in the app.</summary>
    App,

    /// <summary>A page for the browser.</summary>
    Web,

    /// <summary>Something for developers.</summary>
    Test,
    None,
    Invalid,
}

/// <summary>Tells what a link is and where it leads, such as "app/store".</summary>
public static class LinkingHelper
{
    private static readonly (string Tag, LinkType Type)[] Tags = [(AppTag, LinkType.App), (WebTag, LinkType.Web), (TestTag, LinkType.Test)];

    /// <summary>Whatever follows these says where exactly a link leads.</summary>
    private static readonly string[] Beginnings = [LegalId, StoreId, SettingsId, GuestSettingsId, FullAccessSettingsId, SocialId];

    private static readonly string[] WholeLinks = [LogoutId, CloseId, PlayId, SidebarId, GamesId, RankingsId, InventoryId];

    /// <summary>Only the beginning counts: "application" is a link to a place in the app, too.</summary>
    public static LinkType GetType(string? link) =>
        string.IsNullOrEmpty(link) ? LinkType.None
        : Tags.Where(one => link.StartsWith(one.Tag, StringComparison.OrdinalIgnoreCase)).Select(one => one.Type).FirstOrDefault(LinkType.Invalid);

    /// <summary>What follows the tag and the one character behind it, whatever that is. No link gives null.</summary>
    public static string? RemoveTag(string? link, LinkType? type = null)
    {
        var known = type ?? GetType(link);
        var (tag, _) = Array.Find(Tags, one => one.Type == known);
        return tag is not null && link is not null ? link[Math.Min(tag.Length + 1, link.Length)..]
            : known == LinkType.Invalid ? link
            : null;
    }

    /// <summary>The part of the app that a link without its tag leads to. Where there is none, that is the games.</summary>
    public static string GetFlowId(string startLink) => FindFlowId(startLink) ?? GamesId;

    /// <summary>What follows that part's name and the one character behind it, whatever that is.</summary>
    public static string GetDetails(string startLink) => startLink[Math.Min(GetFlowId(startLink).Length + 1, startLink.Length)..];

    /// <summary>Whether a link without its tag leads to a part of the app.</summary>
    public static bool IsValidAppRedirectLink(string startLink) => FindFlowId(startLink) is not null;

    /// <summary>Whether a link without its tag is a page that may be opened.</summary>
    public static bool IsValidWebLink(string link) =>
        link.StartsWith(Web.Http, StringComparison.Ordinal) || link.StartsWith(Web.Https, StringComparison.Ordinal);

    /// <summary>What a shared address carries: all that follows "app_link=", as it stands. Null if it carries nothing.</summary>
    public static string? FindAppLink(string address)
    {
        const string Key = $"{AppLinkId}=";
        var start = address.IndexOf(Key, StringComparison.Ordinal);
        return start < 0 ? null : address[(start + Key.Length)..];
    }

    private static string? FindFlowId(string link) =>
        Array.Find(Beginnings, id => link.StartsWith(id, StringComparison.OrdinalIgnoreCase))
        ?? Array.Find(WholeLinks, id => id.Equals(link, StringComparison.OrdinalIgnoreCase));
}
