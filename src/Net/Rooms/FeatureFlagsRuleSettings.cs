using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>The rules that feature flags choose for a game, unless its players choose others.</summary>
public static class FeatureFlagsRuleSettings
{
    public static IReadOnlyDictionary<string, string> Get(GameMode gameMode) => Games.Of(gameMode).FlagRules
        .Where(choice => FeatureFlags.Enabled(choice.Flag))
        .DistinctBy(choice => choice.Rule.SettingKey)
        .ToDictionary(choice => choice.Rule.SettingKey, choice => choice.Rule.SettingValue);
}
