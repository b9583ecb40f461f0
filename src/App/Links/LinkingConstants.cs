namespace Tavorin.Zorvik.App.Links;

/// <summary>The words with which links are written.</summary>
public static class LinkingConstants
{
    // A link begins with one of these tags. One more character follows, and then the rest.
    public const string AppTag = "app";
    public const string WebTag = "web";
    public const string TestTag = "test";

    /// <summary>The parameter with the link in a shared address.</summary>
    public const string AppLinkId = "app_link";

    public static class Web
    {
        public const string Http = "http:";
        public const string Https = "https:";
    }

    public static class Test
    {
        public const string SecretMessage = "secret_message";
    }

    public static class App
    {
        public static class Onboarding
        {
            public const string FriendReferralId = "friend_referral";
        }

        public static class Boarding
        {
            public const string SocialId = "social";
            public const string GamesId = "games";
            public const string RankingsId = "rankings";
            public const string StoreId = "store";
            public const string LegalId = "legal";
            public const string InventoryId = "inventory";
            public const string SidebarId = "sidebar";
            public const string LogoutId = "logout";
            public const string PlayId = "play";
            public const string CloseId = "close";
            public const string SettingsId = "settings";
            public const string GuestSettingsId = "guest_settings";
            public const string FullAccessSettingsId = "full_access_settings";
        }
    }
}
