using System.Globalization;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Backend.Client;
using static Tavorin.Zorvik.App.Links.LinkingConstants;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Boarding;
using static Tavorin.Zorvik.App.Links.LinkingConstants.App.Onboarding;

namespace Tavorin.Zorvik.App.Links;

/// <summary>Where a link leads. It prints as the link's text, without a friend's secret.</summary>
public abstract record Link
{
    /// <summary>What people and programs put around an address.</summary>
    private const string AroundAddresses = "\"'`“”„‘’«»()[]<>*_.,;:!?";

    /// <summary>Null if there is no link. What a place can't read of its details is left out.</summary>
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
    /// Finds what another program or a person wants to open: a link, an address that carries one, or a message with such an address in it. That
    /// may be a place in the app, and nothing more. Null for everything else.
    /// </summary>
    public static Link? ReadFromOutside(string text)
    {
        var address = text.Split((char[]?)null).FirstOrDefault(word => LinkingHelper.FindAppLink(word) is not null)?.Trim([.. AroundAddresses]);
        var carried = address is null ? text : LinkingHelper.FindAppLink(address);
        var link = LinkingHelper.GetType(carried) == LinkType.App ? Read(carried) : null;
        return link is Referral friend && address?.IndexOf(ZorvikRemoteConfig.ServicePath, StringComparison.Ordinal) is > 0 and var end
            ? friend with { Server = address[..end] }
            : link;
    }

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
            // Nobody is sent here to leave or to play.
            _ => new Games(),
        };
    }

    /// <summary>Somewhere in the lobby.</summary>
    /// <param name="Id">What links call it.</param>
    public abstract record Place(string Id) : Link
    {
        /// <summary>What follows the id.</summary>
        protected virtual string Details => "";

        public sealed override string ToString() => $"{AppTag}:{Id}{Details}";
    }

    public sealed record Games() : Place(GamesId);

    public sealed record Rankings() : Place(RankingsId);

    public sealed record Inventory() : Place(InventoryId);

    public sealed record SideMenu() : Place(SidebarId);

    /// <summary>The friends, such as "social/share/social_tab=friends".</summary>
    /// <param name="ShareUserId">Whether the user's id is handed on at once.</param>
    /// <param name="StartTab">The tab to begin with.</param>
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

    /// <summary>The store, such as "store/Back" or "store/42/detail".</summary>
    /// <param name="Type">The category to move to.</param>
    /// <param name="ItemId">The offer to move to, whatever the category.</param>
    /// <param name="OpenInDetail">Whether that offer is shown closely at once.</param>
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

    /// <summary>The settings, such as "settings/sound".</summary>
    /// <param name="Page">The page to begin with.</param>
    /// <param name="ForGuests">Who may come here: guests, or those with a full account. Null for both.</param>
    public sealed record Settings(SettingState Page = SettingState.Status, bool? ForGuests = null)
        : Place(ForGuests is { } forGuests ? forGuests ? GuestSettingsId : FullAccessSettingsId : SettingsId)
    {
        /// <summary>As the menu lists them.</summary>
        public static readonly IReadOnlyList<SettingState> Pages =
            [SettingState.Status, SettingState.Account, SettingState.Legal, SettingState.Sound];

        protected override string Details => $"/{NameOf(Page)}";

        internal static SettingState ParsePage(string details) => Pages.FirstOrDefault(page => NameOf(page) == details);

        private static string NameOf(SettingState page) => $"{page}".ToLowerInvariant();
    }

    /// <summary>To a user who wants to be friends.</summary>
    /// <param name="UserHash">The user's id with a secret; null if the link doesn't say.</param>
    /// <param name="Server">The address of the server that knows this user; null if the link doesn't say.</param>
    public sealed record Referral(string? UserHash, string? Server = null) : Link
    {
        private const string Hash = "user_hash=";

        /// <summary>To be given to friends, with the secret.</summary>
        public string Text => $"{AppTag}:{FriendReferralId}/{Hash}{UserHash}";

        /// <summary>For the log: whoever reads the secret could become a friend, too.</summary>
        public static string HideSecret(string text) =>
            text.IndexOf(Hash, StringComparison.OrdinalIgnoreCase) is >= 0 and var start ? $"{text[..start]}{Hash}…" : text;

        public override string ToString() => HideSecret(Text);

        /// <summary>Only the places in the link count, not what stands between them.</summary>
        internal static Referral Parse(string link)
        {
            var start = FriendReferralId.Length + 1 + Hash.Length;
            return new(link.Length > start ? link[start..] : null);
        }
    }

    /// <summary>A legal document, such as "legal/privacy_policy". Nobody has to be signed in to read it.</summary>
    public sealed record Legal(string Document) : Link
    {
        public override string ToString() => $"{AppTag}:{Document}";
    }

    /// <summary>A page for the browser.</summary>
    public sealed record WebPage(string Address) : Link
    {
        public override string ToString() => Referral.HideSecret($"{WebTag}:{Address}");
    }

    /// <summary>Something for developers.</summary>
    public sealed record Test(string Name) : Link
    {
        public override string ToString() => Referral.HideSecret($"{TestTag}:{Name}");
    }

    /// <summary>The lobby reports it, and shows the games.</summary>
    public sealed record Unreadable(string Why, string Text) : Link
    {
        public override string ToString() => $"{Why}: {Referral.HideSecret(Text)}";
    }
}
