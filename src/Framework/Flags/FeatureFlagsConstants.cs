namespace Tavorin.Nimbrel.Flags;

/// <summary>The names of the feature flags, spelled as the gatekeeper sends them.</summary>
public static class FeatureFlagsConstants
{
    // Rules of the games.
    public const string SolitaireQuickGame = "solitaire_quck_game"; // The typing error is the gatekeeper's.
    public const string SolitaireFlipOneCard = "solitaire_flip_one";
    public const string SolitaireFlipThreeCards = "solitaire_flip_three"; // Wins over the flag for one card.
    public const string HeartsQuickGame = "hearts_quick_game";
    public const string SpadesQuickGame = "spades_quick_game";
    public const string EuchreQuickGame = "euchre_quick_game";
    public const string EuchreConfirmAlone = "euchre_confirm_alone";
    public const string EuchreDontStickTheDealer = "euchre_dont_stick_the_dealer";
    public const string EuchrePickerDrawsUpCard = "euchre_picker_draws_upcard";
    public const string EuchreAlwaysTie = "euchre_always_tie";
    public const string EuchreStickDealerOneRound = "euchre_stick_dealer_1_round"; // Players are asked once, then the dealer names any suit.
    public const string OrderItUpErase = "erase_upcard";

    // Other behaviour of the games.
    public const string SolitaireHints = "solitaire_hints";
    public const string SolitaireLoserExclamation = "solitaire_loser_exclamation"; // An exclamation also after a lost game.
    public const string SolitaireAILogging = "solitaire_ai_logging";
    public const string GinRummyCrazyDeal = "gin-rummy_crazy_deal";
    public const string GinRummyDontMeldFollowCards = "gin-rummy_no_follow_melds"; // No runs in melds and lay-offs.
    public const string GinRummyDontMeldSameFaceCards = "gin-rummy_no_face_melds"; // No sets in melds and lay-offs.
    public const string EuchreMinimalFlair = "euchre_minimal_flair";
    public const string EuchreGenericFlair = "euchre_generic_flair";
    public const string FastAutoMove = "fast_auto_move"; // Online games move for a player after 1 s.
    public const string DisconnectClientImmediate = "disconnect_client_immediate"; // Leaves the server at once, not 1 s later.
    public const string PublicProfileBadges = "public_profile_badges";
    public const string BotsWithSwag = "bots_with_swag"; // Computer players get random cosmetics.
    public const string UnlimitedBotsInPrivate = "unlimited_bots_in_private"; // Private rooms take any number of computer players.
    public const string VoiceAlwaysDisableVideoSurface = "voice_always_disable_video_surface";

    // Games offered offline only, and aids for testing offline games.
    public const string HeartsOffline = "hearts_offline";
    public const string SpadesOffline = "spades_offline";
    public const string SolitaireOffline = "solitaire_offline";
    public const string GinRummyOffline = "gin-rummy_offline";
    public const string EuchreOffline = "euchre_offline";
    public const string SolitaireRankedOnly = "solitaire_ranked_only"; // Opens a private room without asking how to play.
    public const string MockRankingsInOffline = "mock_rankings_in_offline"; // Offline games end with made-up rankings.
    public const string PauseInOffline = "pause_in_offline";
    public const string MockServerStatus = "mock_server_status";
    public const string EuchreShowAiCards = "euchre_show_ai_cards";
    public const string EuchreShowOneRandomAiCards = "euchre_show_one_random_ai_cards";
    public const string SpadesShowAiCards = "spades_show_ai_cards";
    public const string SpadesShowOneRandomAiCards = "spades_show_one_random_ai_cards";

    // Store and account screens.
    public const string PurchaseLoadingScreen = "purchase_loading_screen";
    public const string StoreFakeLimitedOfferDeals = "fake_limited_offer_deals"; // The store shows made-up limited offers.
    public const string UseMockStore = "use_mock_store";
    public const string FrontendAllowOwnedItemsInShop = "frontend_allow_owned_items_in_shop"; // Owned items stay in the store.
    public const string StoreEquipNowDisabled = "store_equip_now_disabled"; // No offer to equip an item that was just bought.
    public const string SimplifiedGuestBuyConfirmation = "simplified_guest_buy_confirmation"; // Works only with the international texts.
    public const string InternationalLegal = "international_legal";
    public const string DiscountCodeOnAccountValidation = "10discount_code_new_account"; // The e-mail validation offers a discount code.
    public const string CopyUserIdToClipboard = "copy_user_id_to_clipboard"; // Sharing the user id copies it.
    public const string ReferralShareImage = "referral_share_image";
    public const string HandleWrongAccessType = "handle_wrong_access_type"; // Notice for a settings link that is not for this account.

    // Start-up, updates and diagnosis.
    public const string GuestAutoLogin = "guest_login"; // A stored guest account is signed in again.
    public const string Tutorial = "tutorial";
    public const string DeepLinkingDisabled = "deep_linking_disabled";
    public const string DeepLinkingInputTest = "deep_linking_input_test";
    public const string Logging = "logging"; // Loggers write in release builds too.
    public const string StopBroadcastExceptions = "stop_broadcast_exceptions"; // Failures aren't sent to the backend.
    public const string SuppressAndSendReviewError = "suppress_and_send_review_error"; // Errors of the review dialog go to the backend, not the log.
    public const string DisablePlannedUpdate = "disable_planned_update"; // Planned updates are neither looked for nor ever in progress.
    public const string IgnoreUpdatesOnEditor = "ignore_updates_for_debug"; // Debug builds need no update.
    public const string IgnorePlannedUpdatesOnEditor = "ignore_planned_updates_for_debug"; // Debug builds ignore planned updates.
    public const string MockPlannedUpdateApi = "mock_planned_update_api";
    public const string MockPlannedUpdateFiveMinutes = "mock_planned_update_5_minutes";
    public const string MockUpdateInProgress = "mock_update_in_progress";
    public const string PlannedUpdateLogger = "planned_update_logger";

    /// <summary>The flags that are on unless the gatekeeper says otherwise. The game server uses these alone.</summary>
    public static List<string> DefaultFeatureFlags =>
    [
        Tutorial, PurchaseLoadingScreen, SolitaireLoserExclamation, VoiceAlwaysDisableVideoSurface,
    ];

    /// <summary>The flags that a developer can switch by hand. Only the gatekeeper can switch the others.</summary>
    public static List<string> AllFeatureFlags =>
    [
        MockRankingsInOffline, PauseInOffline, MockServerStatus, StoreFakeLimitedOfferDeals, SolitaireQuickGame,
        SolitaireFlipOneCard, SolitaireFlipThreeCards, GinRummyCrazyDeal, GinRummyDontMeldFollowCards,
        GinRummyDontMeldSameFaceCards, OrderItUpErase, FastAutoMove, EuchreDontStickTheDealer,
        EuchrePickerDrawsUpCard, EuchreConfirmAlone, EuchreQuickGame, HeartsQuickGame, SpadesQuickGame,
        EuchreStickDealerOneRound, EuchreOffline, SpadesOffline, HeartsOffline, GinRummyOffline, SolitaireOffline,
        PurchaseLoadingScreen, UseMockStore, GuestAutoLogin, Tutorial, BotsWithSwag, SolitaireHints,
        SolitaireLoserExclamation, SolitaireAILogging, EuchreMinimalFlair, DisconnectClientImmediate, EuchreAlwaysTie,
        VoiceAlwaysDisableVideoSurface, EuchreGenericFlair, StoreEquipNowDisabled, UnlimitedBotsInPrivate,
        PublicProfileBadges, InternationalLegal, EuchreShowAiCards, EuchreShowOneRandomAiCards,
        SimplifiedGuestBuyConfirmation, MockPlannedUpdateFiveMinutes, IgnoreUpdatesOnEditor,
        IgnorePlannedUpdatesOnEditor, DisablePlannedUpdate, MockUpdateInProgress, SpadesShowAiCards,
        SpadesShowOneRandomAiCards, MockPlannedUpdateApi, PlannedUpdateLogger, DiscountCodeOnAccountValidation,
        DeepLinkingDisabled, HandleWrongAccessType, Logging, DeepLinkingInputTest, CopyUserIdToClipboard,
        StopBroadcastExceptions,
    ];
}
