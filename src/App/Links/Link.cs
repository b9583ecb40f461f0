using System.Globalization;
using System.Text.RegularExpressions;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Client;
using static Tavorin.Zorvik.App.Links.LinkingConstants;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Boarding;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Onboarding;

namespace Tavorin.Zorvik.App.Links;

/// <summary>A link, with a type for each kind. It prints as the link's text, without a friend's secret.</summary>
public abstract partial record Link
{
    private const RegexOptions AnyCase = RegexOptions.IgnoreCase | RegexOptions.CultureInvariant;

    /// <summary>Reads a link's text; null if there is none. Details that the page doesn't know are left out.</summary>
    public static Link? Read(string? text)
    {
        var rest = LinkingHelper.RemoveTag(text) ?? "";
        return LinkingHelper.GetType(text) switch
        {
            LinkType.None => null,
            LinkType.App when rest.StartsWith(FriendReferralId, StringComparison.OrdinalIgnoreCase) => Referral.Parse(rest),
            LinkType.App when rest.StartsWith(LegalId, StringComparison.OrdinalIgnoreCase) => new Legal(rest),
            LinkType.App when LinkingHelper.IsValidAppRedirectLink(rest) => ReadPlace(rest),
            LinkType.App => new Unreadable("invalid app location", rest),
            LinkType.Web when LinkingHelper.IsValidWebLink(rest) => new WebPage(rest),
            LinkType.Web => new Unreadable("invalid web address", rest),
            LinkType.Test => new Test(rest),
            _ => new Unreadable("invalid formatted link", rest),
        };
    }

    /// <summary>
    /// Finds the link in a text from another program or a person: a link, an address that contains one, or a message with
    /// such an address. Only links to pages of the app are accepted. Null for everything else.
    /// </summary>
    public static Link? ReadFromOutside(string text)
    {
        // A friend's address is long, so a program may have broken it into lines. It ends with the secret, whatever follows in the message.
        var friendly = UpToSecret().Match(Unescape(string.Concat(text.Where(one => !char.IsWhiteSpace(one)))));
        text = friendly.Success ? friendly.Value : Unescape(text);
        var address = SharedAddress().Match(text);
        var carried = address.Success ? address.Groups["link"].Value : text.Trim();
        var link = LinkingHelper.GetType(carried) == LinkType.App ? Read(carried) : null;
        return link is Referral friend && address.Groups["server"] is { Success: true } server ? friend with { Server = server.Value } : link;
    }

    /// <summary>An address with a link, which ends before anything that was added, such as "&amp;fbclid=…" or a full stop.</summary>
    [GeneratedRegex(
        $@"((?<server>https?://[^\s/?#@]+){ZorvikRemoteConfig.ServicePath}/link\S*?)?{AppLinkId}=(?<link>[a-z0-9_:/=-]*[a-z0-9])", AnyCase)]
    private static partial Regex SharedAddress();

    [GeneratedRegex($"^.*?{Referral.Hash}=[a-z0-9]+-[0-9a-f]{{16}}", AnyCase | RegexOptions.Singleline)]
    private static partial Regex UpToSecret();

    /// <summary>Messengers write ":" as "%3A", and as "%253A" if they put the whole address into one of their own, which may happen twice.</summary>
    private static string Unescape(string text) => Uri.UnescapeDataString(Uri.UnescapeDataString(Uri.UnescapeDataString(text)));

    private static Place ReadPlace(string link)
    {
        var details = LinkingHelper.GetDetails(link);
        return LinkingHelper.GetFlowId(link) switch
        {
            SocialId => Social.Parse(details),
            RankingsId => new Rankings(),
            StoreId => Store.Parse(details),
            InventoryId => new Inventory(),
            SidebarId => new SideMenu(),
            SettingsId => new Settings(Settings.ParsePage(details)),
            GuestSettingsId => new Settings(Settings.ParsePage(details), ForGuests: true),
            FullAccessSettingsId => new Settings(Settings.ParsePage(details), ForGuests: false),
            // Links for logging out, closing and playing only open the games.
            _ => new Games(),
        };
    }

    /// <summary>A link to a page of the lobby.</summary>
    /// <param name="Id">The page's name in links.</param>
    public abstract record Place(string Id) : Link
    {
        /// <summary>The text after the page's name.</summary>
        protected virtual string Details => "";

        public sealed override string ToString() => $"{AppTag}:{Id}{Details}";
    }

    public sealed record Games() : Place(GamesId);

    public sealed record Rankings() : Place(RankingsId);

    public sealed record Inventory() : Place(InventoryId);

    public sealed record SideMenu() : Place(SidebarId);

    /// <summary>Opens the friends page, such as "social/share/social_tab=friends".</summary>
    /// <param name="ShareUserId">Whether to share the user's id as soon as the page is open.</param>
    /// <param name="StartTab">The tab to open.</param>
    public sealed record Social(bool ShareUserId = false, SocialState StartTab = SocialState.None) : Place(SocialId)
    {
        private const string Tab = "social_tab=";
        private const string Share = "share";

        protected override string Details => $"{(ShareUserId ? $"/{Share}" : "")}/{Tab}{$"{StartTab}".ToLowerInvariant()}";

        internal static Social Parse(string details)
        {
            var tab = details.Split(Tab, 2).ElementAtOrDefault(1);
            return new(
                details.StartsWith(Share, StringComparison.Ordinal),
                Enum.GetValues<SocialState>().FirstOrDefault(state => $"{state}".Equals(tab, StringComparison.OrdinalIgnoreCase)));
        }
    }

    /// <summary>Opens the store, such as "store/Back" or "store/42/detail".</summary>
    /// <param name="Type">The category to show.</param>
    /// <param name="ItemId">The offer to show, of any category.</param>
    /// <param name="OpenInDetail">Whether the offer's details are opened, too.</param>
    public sealed record Store(ItemType? Type = null, long? ItemId = null, bool OpenInDetail = false) : Place(StoreId)
    {
        private const string Detail = "detail";

        protected override string Details =>
            ItemId is { } id ? $"/{id.ToString(CultureInfo.InvariantCulture)}{(OpenInDetail ? $"/{Detail}" : "")}"
            : Type is { } type ? $"/{type}"
            : "";

        internal static Store Parse(string details)
        {
            if (ReadId(details) is { } id)
                return new(ItemId: id);
            if (Enum.GetNames<ItemType>().FirstOrDefault(name => name.Equals(details, StringComparison.OrdinalIgnoreCase)) is { } type)
                return new(Enum.Parse<ItemType>(type));
            return details.Length > Detail.Length && details.EndsWith(Detail, StringComparison.OrdinalIgnoreCase)
                && ReadId(details[..^(Detail.Length + 1)]) is { } shown
                ? new(ItemId: shown, OpenInDetail: true)
                : new();
        }

        private static long? ReadId(string text) => long.TryParse(text, NumberStyles.Any, CultureInfo.InvariantCulture, out var id) ? id : null;
    }

    /// <summary>Opens the settings, such as "settings/sound".</summary>
    /// <param name="Page">The page to open.</param>
    /// <param name="ForGuests">Whether the link is only for guests, or only for users with a full account. Null if it is for both.</param>
    public sealed record Settings(SettingState Page = SettingState.Status, bool? ForGuests = null)
        : Place(ForGuests is { } forGuests ? forGuests ? GuestSettingsId : FullAccessSettingsId : SettingsId)
    {
        /// <summary>The pages of the settings, in the order of the menu.</summary>
        public static readonly IReadOnlyList<SettingState> Pages =
            [SettingState.Status, SettingState.Account, SettingState.Legal, SettingState.Sound];

        protected override string Details => $"/{NameOf(Page)}";

        internal static SettingState ParsePage(string details) => Pages.FirstOrDefault(page => NameOf(page) == details);

        private static string NameOf(SettingState page) => $"{page}".ToLowerInvariant();
    }

    /// <summary>A link that makes the person who follows it a friend of the user who has shared it.</summary>
    /// <param name="UserHash">The id of the user who has shared the link, with a secret; null if the link has none.</param>
    /// <param name="Server">The address of the server that knows this user; null if the link doesn't say.</param>
    public sealed record Referral(string? UserHash, string? Server = null) : Link
    {
        internal const string Hash = "user_hash";

        /// <summary>The link with its secret, for the user's friends only.</summary>
        public string Text => $"{AppTag}:{FriendReferralId}/{Hash}={UserHash}";

        /// <summary>Removes the secret from a text for the log, since each person who knows it could become a friend.</summary>
        public static string HideSecret(string text) =>
            text.IndexOf(Hash, StringComparison.OrdinalIgnoreCase) is >= 0 and var start ? $"{text[..start]}{Hash}=…" : text;

        public override string ToString() => HideSecret(Text);

        /// <summary>Reads the id from its place in the link, without checking the text before it.</summary>
        internal static Referral Parse(string link)
        {
            var start = $"{FriendReferralId}/{Hash}=".Length;
            return new(link.Length > start ? link[start..] : null);
        }
    }

    /// <summary>Opens a legal document, such as "legal/privacy_policy". It can be read without signing in.</summary>
    public sealed record Legal(string Document) : Link
    {
        public override string ToString() => $"{AppTag}:{Document}";
    }

    /// <summary>Opens a web page in the browser.</summary>
    public sealed record WebPage(string Address) : Link
    {
        public override string ToString() => Referral.HideSecret($"{WebTag}:{Address}");
    }

    /// <summary>Starts a test for developers.</summary>
    public sealed record Test(string Name) : Link
    {
        public override string ToString() => Referral.HideSecret($"{TestTag}:{Name}");
    }

    /// <summary>A link that can't be read. The lobby reports it, and shows the games.</summary>
    public sealed record Unreadable(string Why, string Text) : Link
    {
        public override string ToString() => $"{Why}: {Referral.HideSecret(Text)}";
    }
}
