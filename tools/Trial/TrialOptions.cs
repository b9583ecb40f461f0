using System.Collections.Immutable;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Solitaire;

namespace Tavorin.Zorvik.Trial;

internal sealed record TrialOptions(int Seed = 1, int Games = 1, bool Capped = false, bool Record = false, bool Summary = false)
{
    /// <summary>The rules of the game as a host would choose them.</summary>
    public ImmutableArray<GameRuleSetting> Rules { get; private init; } = [];

    /// <summary>Nothing when the words make no sense.</summary>
    public static TrialOptions? Parse(ReadOnlySpan<string> words)
    {
        var options = new TrialOptions();
        while (words is [var word, .. var rest])
        {
            switch (word)
            {
                case "--seed" when rest is [var value, ..] && int.TryParse(value, out var seed):
                    options = options with { Seed = seed };
                    rest = rest[1..];
                    break;
                case "--games" when rest is [var value, ..] && int.TryParse(value, out var games) && games > 0:
                    options = options with { Games = games };
                    rest = rest[1..];
                    break;
                case "--cards" when rest is [var value, ..] && int.TryParse(value, out var cards) && cards > 0:
                    options = options with { Rules = options.Rules.Add(new GameRuleSetting(SolitaireRuleConfig.CardsToFlip, value)) };
                    rest = rest[1..];
                    break;
                case "--rule" when rest is [var value, ..] && value.Split('=', 2) is [var key, var choice]:
                    options = options with { Rules = options.Rules.Add(new GameRuleSetting(key, choice)) };
                    rest = rest[1..];
                    break;
                case "--capped":
                    options = options with { Capped = true };
                    break;
                case "--quick":
                    options = options with { Capped = true, Rules = options.Rules.Add(new GameRuleSetting(GameRules.QuickGames, "true")) };
                    break;
                case "--record":
                    options = options with { Record = true };
                    break;
                case "--summary":
                    options = options with { Summary = true };
                    break;
                default:
                    return null;
            }
            words = rest;
        }
        return options;
    }
}
