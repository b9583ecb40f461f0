using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The rules that feature flags choose for a game, unless its players choose others.</summary>
public static class FeatureFlagsRuleSettings
{
    /// <summary>Of two flags for one rule, the first counts.</summary>
    private static readonly (GameMode Game, string Flag, string Key, string Value)[] Settings =
    [
        (GameMode.Euchre, FeatureFlagsConstants.EuchreQuickGame, GameRules.QuickGames, "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreConfirmAlone, "confirm_alone", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreDontStickTheDealer, "stick_the_dealer", "False"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchrePickerDrawsUpCard, "picker_draws_up_card", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreAlwaysTie, "always_tie", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.EuchreStickDealerOneRound, "stick_dealer_one_round", "True"),
        (GameMode.Euchre, FeatureFlagsConstants.OrderItUpErase, "erase_up_card", "True"),
        (GameMode.Hearts, FeatureFlagsConstants.HeartsQuickGame, GameRules.QuickGames, "True"),
        (GameMode.Spades, FeatureFlagsConstants.SpadesQuickGame, GameRules.QuickGames, "True"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireQuickGame, GameRules.QuickGames, "True"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireFlipThreeCards, SolitaireRuleConfig.CardsToFlip, "3"),
        (GameMode.Solitaire, FeatureFlagsConstants.SolitaireFlipOneCard, SolitaireRuleConfig.CardsToFlip, "1"),
    ];

    public static IReadOnlyDictionary<string, string> Get(GameMode gameMode) => Settings
        .Where(setting => setting.Game == gameMode && FeatureFlags.Enabled(setting.Flag))
        .DistinctBy(setting => setting.Key)
        .ToDictionary(setting => setting.Key, setting => setting.Value);
}
