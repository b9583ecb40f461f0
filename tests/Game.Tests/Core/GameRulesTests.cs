/*
 * Checks which of the chosen Spades rules FindUnusual reports, with rules written as key=value
 * words.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests.Core;

public sealed class GameRulesTests
{
    /// <summary>
    /// A score limit of 250 is the usual one. With quick games the limit of 500 has no effect and
    /// is left out, and unknown options or keys are skipped without an error.
    /// </summary>
    [Theory]
    [InlineData("", "")]
    [InlineData("score_limit=250", "")]
    [InlineData("score_limit=500", "score_limit=500")]
    [InlineData("score_limit=500 quick_games=True", "quick_games=True")]
    [InlineData("score_limit=7 unknown=True", "")]
    public void Rules_that_are_not_the_usual_ones_are_found_unless_another_leaves_them_without_effect(string chosen, string unusual)
    {
        var choice = chosen.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(rule => rule.Split('='))
            .Select(rule => new GameRuleSetting(rule[0], rule[1])).ToList();
        var found = GameRules.FindUnusual(Games.Of(GameMode.Spades).Rules, choice);
        Assert.Equal(unusual, string.Join(' ', found.Select(rule => $"{rule.Rule.Key}={rule.Option.Value}")));
    }
}
