using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Euchre;

/// <summary>The rules of a game, as its host chose them.</summary>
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

    /// <summary>With <see cref="StickTheDealer"/>: the dealer must do so in the first round already, and may name any suit.</summary>
    public bool StickDealerOneRound { get; init; }

    /// <summary>The up card goes to the player who orders it up, and not to the dealer.</summary>
    public bool PickerDrawsUpCard { get; init; }

    /// <summary>The up card goes to no player.</summary>
    public bool EraseUpCard { get; init; }

    /// <summary>A player may play alone only if the partner agrees.</summary>
    public bool ShouldAskPartnerForAlone { get; init; }

    /// <summary>For developers: every game ends in a tie.</summary>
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
