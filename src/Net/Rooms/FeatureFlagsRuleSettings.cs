using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The rules that feature flags choose for a game, unless its players choose others.</summary>
public static class FeatureFlagsRuleSettings
{
    /// <summary>Of two flags for one rule, the first counts.</summary>
    private static readonly (GameMode Game, string Flag, string Key, string Value)[] Settings =
    [
        (GameMode.Euchre, FeatureFlagsConstants.EuchreQuickGame, "quick_games", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreConfirmAlone, "confirm_alone", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreDontStickTheDealer, "stick_the_dealer", "False"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchrePickerDrawsUpCard, "picker_draws_up_card", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreAlwaysTie, "always_tie", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreStickDealerOneRound, "stick_dealer_one_round", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.OrderItUpErase, "erase_up_card", "True"),
        (GameMode.Hearts, FeatureFlagsConstants.HeartsQuickGame, "quick_games", "True"),
        (GameMode.Spades, FeatureFlagsConstants.SpadesQuickGame, "quick_games", "True"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireQuickGame, "quick_games", "True"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireFlipThreeCards, "cards_to_flip", "3"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireFlipOneCard, "cards_to_flip", "1"),
    ];

    public static IReadOnlyDictionary<string, string> Get(GameMode gameMode) => Settings
        .Where(setting => setting.Game == gameMode && FeatureFlags.Enabled(setting.Flag))
        .DistinctBy(setting => setting.Key)
        .ToDictionary(setting => setting.Key, setting => setting.Value);
}
