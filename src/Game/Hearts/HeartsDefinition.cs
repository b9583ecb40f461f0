/*
 * Describes Hearts to the code that runs games: it builds the first state, the flow, the computer
 * players, the byte format and the record. The rule settings affect only the length of a game
 * here, which CreateFlow gets from GetLength and hands to HeartsFlow.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Hearts;

public sealed class HeartsDefinition : GameDefinition<HeartsData>
{
    public override GameMode Mode => GameMode.Hearts;

    public override IReadOnlyList<GameRuleSettingOptions> Rules { get; } = [GameRules.ChooseQuickGames(GameMode.Hearts)];

    public override IReadOnlyList<(string Flag, GameRuleSetting Rule)> FlagRules { get; } =
        [(FeatureFlagsConstants.HeartsQuickGame, new(GameRules.QuickGames, "True"))];

    public override HeartsData NewGame(IEnumerable<uint> players, float timeLimit) => new(players, CardUtils.GenerateDeck(), timeLimit);

    /// <summary>
    /// The length is copied before CapRounds is set, so the shared value in HeartsRules stays as it
    /// is.
    /// </summary>
    public override GameFlow<HeartsData> CreateFlow(
        HeartsData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host) =>
        new HeartsFlow(start, GetLength(rules) with { CapRounds = isCapped }, host);

    /// <summary>
    /// The random source is not passed on, because HeartsComputerPlayer decides without chance.
    /// </summary>
    public override ComputerPlayer<HeartsData> CreateComputerPlayer(IDelay delay, Random random) => new HeartsComputerPlayer(delay);

    public override IReadOnlyDictionary<string, Func<IDelay, Random, ComputerPlayer<HeartsData>>> SimplePlayers { get; } =
        new Dictionary<string, Func<IDelay, Random, ComputerPlayer<HeartsData>>>
        {
            ["random"] = (delay, random) => new HeartsRandomAIBehaviour(delay, random),
        };

    /// <summary>
    /// Besides the other hands, the cards that the other three seats have chosen to pass are
    /// hidden. For seat 2 the sums are 3, 4 and 5, which modulo 4 are the seats 3, 0 and 1, so the
    /// regions 13, 10 and 11 are added and the player's own, 12, is not. This holds for a table of
    /// four.
    /// </summary>
    public override ImmutableArray<byte> GetHiddenRegions(int seat) =>
        [.. Regions.OtherHands(seat), .. Enumerable.Range(1, 3).Select(next => HeartsData.PassRegion((seat + next) % 4))];

    /// <summary>All players at once while they choose cards to pass, and otherwise the player in turn.</summary>
    public override bool MustAct(HeartsData data, uint player) =>
        base.MustAct(data, player) || (data.Phase == HeartsPhase.PassCards && !data.HasLockedIn(player));

    public override bool HasWon(HeartsData data, uint player) => data.GetScorePositions()[player] == 0;

    public override IStateFormat<HeartsData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer) =>
        new StateFormat<HeartsData>(new HeartsSerializer());

    public override GameRecord<HeartsData> CreateRecord(TextWriter output) => new HeartsRecord(output);

    public static GameLength GetLength(IReadOnlyList<GameRuleSetting> rules) =>
        GameRules.IsQuick(rules) ? HeartsRules.QuickLength : HeartsRules.NormalLength;
}
