/*
 * Describes Solitaire to the shared game code: its rules, its first state, and the objects that
 * run, play, send and record it. The chosen rules are read into a SolitaireRuleConfig twice, for
 * the flow and for the format. As the config isn't sent with the state, both have to be given the
 * same rules.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Solitaire;

public sealed class SolitaireDefinition : GameDefinition<SolitaireData>
{
    public override GameMode Mode => GameMode.Solitaire;

    public override int Players => 1;

    public override IReadOnlyList<GameRuleSettingOptions> Rules { get; } =
        [GameRules.Choose(SolitaireRuleConfig.CardsToFlip, "3", "1"), GameRules.Choose(SolitaireRuleConfig.Tools, "True", "False")];

    /// <summary>
    /// The values for CardsToFlip are the same texts that Rules offers.
    /// </summary>
    public override IReadOnlyList<(string Flag, GameRuleSetting Rule)> FlagRules { get; } =
    [
        (FeatureFlagsConstants.SolitaireQuickGame, new(GameRules.QuickGames, "True")),
        (FeatureFlagsConstants.SolitaireFlipThreeCards, new(SolitaireRuleConfig.CardsToFlip, "3")),
        (FeatureFlagsConstants.SolitaireFlipOneCard, new(SolitaireRuleConfig.CardsToFlip, "1")),
    ];

    /// <summary>The only player may take any time.</summary>
    public override SolitaireData NewGame(IEnumerable<uint> players, float timeLimit) => new(players.Single(), CardUtils.GenerateDeck());

    /// <summary>
    /// NewGame leaves the default Config in the state, so the chosen rules have to be put in before
    /// the flow starts to deal.
    /// </summary>
    public override GameFlow<SolitaireData> CreateFlow(
        SolitaireData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host) =>
        new SolitaireFlow(start with { Config = SolitaireRuleConfig.Read(rules) }, host);

    public override ComputerPlayer<SolitaireData> CreateComputerPlayer(IDelay delay, Random random) => new SolitaireComputerPlayer(delay);

    public override ImmutableArray<byte> GetHiddenRegions(int seat) => [];

    /// <summary>
    /// SolitaireFlow sets Play and clears HasPlayed before each question, which makes this true
    /// again. A request for a new deal makes it false, even if HasPlayed is still unset.
    /// </summary>
    public override bool MustAct(SolitaireData data, uint player) =>
        data is { Phase: SolitairePhase.Play, HasPlayed: false, HasRequestedPlayerReset: false };

    /// <summary>
    /// This asks the state itself. The player doesn't matter, as there is only one.
    /// </summary>
    public override bool HasWon(SolitaireData data, uint player) => data.HasWon();

    public override IStateFormat<SolitaireData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer) =>
        new StateFormat<SolitaireData>(new SolitaireSerializer(SolitaireRuleConfig.Read(rules), isOnServer));

    public override GameRecord<SolitaireData> CreateRecord(TextWriter output) => new SolitaireRecord(output);
}
