/*
 * Plugs Euchre into the general game code by supplying its rule options, feature flags, state,
 * flow, computer players, serializer and record. Rule settings arrive as a list, and
 * EuchreGameConfig.Read turns them into the config that the flow and the serializer work with. A
 * game begins with the state from NewGame, which CreateFlow then completes with that config.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Euchre;

public sealed class EuchreDefinition : GameDefinition<EuchreData>
{
    public override GameMode Mode => GameMode.Euchre;

    public override bool HasTeams => true;

    /// <summary>
    /// Two options matter only under another one. The flow looks at the one-round setting only if
    /// the dealer must name a suit, and the computer player counts the up card towards a hand only
    /// if that card is not erased.
    /// </summary>
    public override IReadOnlyList<GameRuleSettingOptions> Rules { get; } =
    [
        GameRules.ChooseQuickGames(GameMode.Euchre),
        GameRules.Choose(EuchreGameConfig.StickTheDealerKey, "True", "False").Settling("False", EuchreGameConfig.StickDealerOneRoundKey),
        GameRules.Choose(EuchreGameConfig.StickDealerOneRoundKey, "False", "True"),
        GameRules.Choose(EuchreGameConfig.EraseUpCardKey, "False", "True").Settling("True", EuchreGameConfig.PickerDrawsUpCardKey),
        GameRules.Choose(EuchreGameConfig.PickerDrawsUpCardKey, "False", "True"),
        GameRules.Choose(EuchreGameConfig.ConfirmAloneKey, "False", "True"),
    ];

    /// <summary>
    /// Each flag stands for one rule with a fixed value. The flag against sticking the dealer gives
    /// "False", the others "True". The rule for AlwaysTieKey appears here but not among the options
    /// in Rules.
    /// </summary>
    public override IReadOnlyList<(string Flag, GameRuleSetting Rule)> FlagRules { get; } =
    [
        (FeatureFlagsConstants.EuchreQuickGame, new(GameRules.QuickGames, "True")),
        (FeatureFlagsConstants.EuchreConfirmAlone, new(EuchreGameConfig.ConfirmAloneKey, "True")),
        (FeatureFlagsConstants.EuchreDontStickTheDealer, new(EuchreGameConfig.StickTheDealerKey, "False")),
        (FeatureFlagsConstants.EuchrePickerDrawsUpCard, new(EuchreGameConfig.PickerDrawsUpCardKey, "True")),
        (FeatureFlagsConstants.EuchreAlwaysTie, new(EuchreGameConfig.AlwaysTieKey, "True")),
        (FeatureFlagsConstants.EuchreStickDealerOneRound, new(EuchreGameConfig.StickDealerOneRoundKey, "True")),
        (FeatureFlagsConstants.OrderItUpErase, new(EuchreGameConfig.EraseUpCardKey, "True")),
    ];

    public override (string All, string One)? ShowCardsFlags =>
        (FeatureFlagsConstants.EuchreShowAiCards, FeatureFlagsConstants.EuchreShowOneRandomAiCards);

    /// <summary>
    /// The computer player builds its list of unseen cards from the same EuchreRules.Faces, so both
    /// must keep to one set of faces. Otherwise it would reckon with cards that are not in the
    /// game.
    /// </summary>
    public override EuchreData NewGame(IEnumerable<uint> players, float timeLimit) =>
        new(players, CardUtils.GenerateDeck(EuchreRules.Faces), timeLimit);

    public override GameFlow<EuchreData> CreateFlow(
        EuchreData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host)
    {
        // The isCapped argument replaces whatever cap on rounds the rules gave. The nested copies
        // leave the start state of the caller as it was.
        var config = EuchreGameConfig.Read(rules);
        return new EuchreFlow(start with { Config = config with { Length = config.Length with { CapRounds = isCapped } } }, host);
    }

    public override ComputerPlayer<EuchreData> CreateComputerPlayer(IDelay delay, Random random) => new EuchreComputerPlayer(delay, random);

    /// <summary>
    /// Holds factories rather than players, so each call makes a new one with the delay and random
    /// source passed to it.
    /// </summary>
    public override IReadOnlyDictionary<string, Func<IDelay, Random, ComputerPlayer<EuchreData>>> SimplePlayers { get; } =
        new Dictionary<string, Func<IDelay, Random, ComputerPlayer<EuchreData>>>
        {
            ["random"] = (delay, random) => new EuchreAIRandomBehaviour(delay, random),
            ["compliant"] = (delay, random) => new EuchreAICompliantBehaviour(delay, random),
        };

    /// <summary>The other hands, and the cards that were put away or not dealt.</summary>
    public override ImmutableArray<byte> GetHiddenRegions(int seat) => [.. Regions.OtherHands(seat), Regions.DrawPile];

    /// <summary>
    /// Positions count from 0, so a player at position 1 has not won.
    /// </summary>
    public override bool HasWon(EuchreData data, uint player) => data.GetScorePositions()[player] == 0;

    public override IStateFormat<EuchreData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer) =>
        new StateFormat<EuchreData>(new EuchreSerializer(EuchreGameConfig.Read(rules)));

    public override GameRecord<EuchreData> CreateRecord(TextWriter output) => new EuchreRecord(output);
}
