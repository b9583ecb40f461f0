using static Tavorin.Zorvik.App.Links.LinkingConstants;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Boarding;

namespace Tavorin.Zorvik.App.Links;

public enum LinkType
{
    /// <summary>The link opens a page of the app.</summary>
    App,

    /// <summary>The link opens a web page.</summary>
    Web,

    /// <summary>The link starts a test for developers.</summary>
    Test,
    None,
    Invalid,
}

/// <summary>Takes a link such as "app/store" apart.</summary>
public static class LinkingHelper
{
    private static readonly (string Tag, LinkType Type)[] Tags = [(AppTag, LinkType.App), (WebTag, LinkType.Web), (TestTag, LinkType.Test)];

    /// <summary>The pages of the app whose name in a link may be followed by details, such as the tab to open.</summary>
    private static readonly string[] Beginnings = [LegalId, StoreId, SettingsId, GuestSettingsId, FullAccessSettingsId, SocialId];

    private static readonly string[] WholeLinks = [LogoutId, CloseId, PlayId, SidebarId, GamesId, RankingsId, InventoryId];

    /// <summary>The link's kind. Only the beginning counts: "application" is a link to a page of the app, too.</summary>
    public static LinkType GetType(string? link) =>
        string.IsNullOrEmpty(link) ? LinkType.None
        : Tags.Where(one => link.StartsWith(one.Tag, StringComparison.OrdinalIgnoreCase)).Select(one => one.Type).FirstOrDefault(LinkType.Invalid);

    /// <summary>The link without its tag and the one character after it. Null if there is no link.</summary>
    public static string? RemoveTag(string? link, LinkType? type = null)
    {
        var known = type ?? GetType(link);
        var (tag, _) = Array.Find(Tags, one => one.Type == known);
        return tag is not null && link is not null ? link[Math.Min(tag.Length + 1, link.Length)..]
            : known == LinkType.Invalid ? link
            : null;
    }

    /// <summary>The name of the page that a link without its tag opens. If it names none, it opens the games.</summary>
    public static string GetFlowId(string startLink) => FindFlowId(startLink) ?? GamesId;

    /// <summary>The details of a link without its tag: the text after the page's name and one more character.</summary>
    public static string GetDetails(string startLink) => startLink[Math.Min(GetFlowId(startLink).Length + 1, startLink.Length)..];

    /// <summary>Whether a link without its tag names a page of the app.</summary>
    public static bool IsValidAppRedirectLink(string startLink) => FindFlowId(startLink) is not null;

    /// <summary>Whether a link without its tag is the address of a web page.</summary>
    public static bool IsValidWebLink(string link) =>
        link.StartsWith(Web.Http, StringComparison.Ordinal) || link.StartsWith(Web.Https, StringComparison.Ordinal);

    /// <summary>The link in a shared address: everything after "app_link=". Null if there is none.</summary>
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
