using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>How the game is played, as its host chose it.</summary>
public sealed record EuchreGameConfig
{
    public const string StickTheDealerKey = "stick_the_dealer";
    public const string StickDealerOneRoundKey = "stick_dealer_one_round";
    public const string PickerDrawsUpCardKey = "picker_draws_up_card";
    public const string EraseUpCardKey = "erase_up_card";
    public const string ConfirmAloneKey = "confirm_alone";
    public const string AlwaysTieKey = "always_tie";

    public GameLength Length { get; init; } = new(MaxRounds: 4, MaxScore: 10);

    public EuchrePoints Points { get; init; } = EuchrePoints.Normal;

    /// <summary>The dealer must make trump when all others have passed.</summary>
    public bool StickTheDealer { get; init; } = true;

    /// <summary>With <see cref="StickTheDealer"/>: when all others have passed on the up card. The dealer may then name any suit.</summary>
    public bool StickDealerOneRound { get; init; }

    /// <summary>Whoever orders up the up card takes it, in place of the dealer.</summary>
    public bool PickerDrawsUpCard { get; init; }

    /// <summary>Nobody takes the up card.</summary>
    public bool EraseUpCard { get; init; }

    /// <summary>Only a player whose partner agrees plays alone.</summary>
    public bool ShouldAskPartnerForAlone { get; init; }

    /// <summary>Every game ends in a tie, to see what that looks like.</summary>
    public bool AlwaysTie { get; init; }

    public static EuchreGameConfig Read(IReadOnlyList<GameRuleSetting> rules) => new()
    {
        Points = GameRules.IsQuick(rules) ? EuchrePoints.Quick : EuchrePoints.Normal,
        StickTheDealer = GameRules.IsOn(rules, StickTheDealerKey, byDefault: true),
        StickDealerOneRound = GameRules.IsOn(rules, StickDealerOneRoundKey),
        PickerDrawsUpCard = GameRules.IsOn(rules, PickerDrawsUpCardKey),
        EraseUpCard = GameRules.IsOn(rules, EraseUpCardKey),
        ShouldAskPartnerForAlone = GameRules.IsOn(rules, ConfirmAloneKey),
        AlwaysTie = GameRules.IsOn(rules, AlwaysTieKey),
    };
}
