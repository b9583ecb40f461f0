/*
 * Holds the choices that shape a game of Solitaire and turns the sent settings into them. Read
 * starts from the defaults and lets each setting that parses replace one value, so a later setting
 * with the same key wins and unknown keys are passed over. The game then asks the result for the
 * draw size, the tools and the points of a move.
 */
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Solitaire;

/// <summary>The rules that the player chose before the game.</summary>
/// <param name="NextTalonCardsCount">How many cards are drawn at a time.</param>
/// <param name="EnableTools">Whether undo, hints and the automatic finish are offered.</param>
public sealed record SolitaireRuleConfig(int NextTalonCardsCount = 3, bool EnableTools = true)
{
    public const string CardsToFlip = "cards_to_flip";
    public const string Tools = "solitaire_tools";

    public static SolitaireRuleConfig Read(IEnumerable<GameRuleSetting> rules)
    {
        var config = new SolitaireRuleConfig();
        foreach (var rule in rules)
        {
            // A count of "0" parses but fails the last test, so it ends in the warning below and
            // the count so far stays, 3 by default. With zero, a draw would move no card and the
            // stock would never run out.
            if (rule.SettingKey == CardsToFlip && int.TryParse(rule.SettingValue, out var count) && count > 0)
                config = config with { NextTalonCardsCount = count };
            else if (rule.SettingKey == Tools && bool.TryParse(rule.SettingValue, out var enabled))
                config = config with { EnableTools = enabled };
            else if (rule.SettingKey is CardsToFlip or Tools)
            {
                var given = NetworkLogger.Shorten(rule.SettingValue);
                Log.Warning($"\"{given}\" makes no sense for {rule.SettingKey} in Solitaire; the game goes on without it.");
            }
        }
        return config;
    }

    /// <summary>
    /// Points for a single move. The score multiplies them by the times achieved, so two turns of
    /// the stock cost 40 when three cards are drawn at a time, but 200 when it is one.
    /// </summary>
    public int GetScoreForMove(SolitaireMoveType moveType) => moveType switch
    {
        SolitaireMoveType.FlipTableauCard => 5,
        SolitaireMoveType.PlayedToFoundation => 10,
        SolitaireMoveType.PlayedTalonToTableau => 5,
        SolitaireMoveType.ResetStock => NextTalonCardsCount == 1 ? -100 : -20,
        SolitaireMoveType.PlayedFromFoundation => -15,
        _ => 0,
    };
}
