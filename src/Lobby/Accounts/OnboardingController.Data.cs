using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Lobby.Accounts;

public sealed partial class OnboardingController
{
    /// <summary>What the first page offers, and its localised texts.</summary>
    public sealed record Data
    {
        private Data()
        {
        }

        public bool AllowGuest { get; private init; }

        /// <summary>The friend whose link the user has followed.</summary>
        public UserProfilePublicData? Referral { get; private init; }

        public bool CanQuit { get; private init; }

        public required string LoginTitle { get; init; }

        public string RegisterTitle { get; } = "view.login.label.register_title".Localise();

        public string? LoginDescription { get; private init; }

        public required string RegisterDescription { get; init; }

        public static Data CreateStandard() => new()
        {
            AllowGuest = true,
            LoginTitle = "view.login.label.title".Localise(),
            RegisterDescription = "view.login.label.register_text".Localise(),
        };

        /// <summary>For a user who follows a friend's link. Guests have no friends, so the page doesn't offer to play as one.</summary>
        public static Data CreateFriendReferral(UserProfilePublicData referral)
        {
            var friend = Label.Escape(referral.DisplayName ?? "");
            return new()
            {
                Referral = referral,
                CanQuit = true,
                LoginTitle = "friend_referral.login.title".Localise(),
                LoginDescription = "friend_referral.login.body".LocaliseAndFormat(friend),
                RegisterDescription = "friend_referral.register.body".LocaliseAndFormat(friend),
            };
        }
    }
}
