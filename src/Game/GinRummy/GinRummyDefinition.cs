/*
 * Ties gin rummy to the general game code by handing out its parts: a first state, the flow that
 * plays rounds on it, computer players, a message format and a text record. The rule settings
 * matter in CreateFlow, where GetLength turns them into a limit on rounds and points; CreateFormat
 * takes them too but ignores them.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.GinRummy;

public sealed class GinRummyDefinition : GameDefinition<GinRummyData>
{
    public override GameMode Mode => GameMode.GinRummy;

    public override string OfflineFlag => FeatureFlagsConstants.GinRummyOffline;

    public override int Players => 2;

    public override IReadOnlyList<GameRuleSettingOptions> Rules { get; } = [GameRules.ChooseQuickGames(GameMode.GinRummy)];

    /// <summary>
    /// The deck goes in undealt, because the flow deals at the start of each round.
    /// </summary>
    public override GinRummyData NewGame(IEnumerable<uint> players, float timeLimit) => new(players, CardUtils.GenerateDeck(), timeLimit);

    /// <summary>
    /// A quick game gets 2 rounds and 50 points, a normal one 4 and 100; isCapped only sets
    /// CapRounds on that length.
    /// </summary>
    public override GameFlow<GinRummyData> CreateFlow(
        GinRummyData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host) =>
        new GinRummyFlow(start, GetLength(rules) with { CapRounds = isCapped }, host);

    public override ComputerPlayer<GinRummyData> CreateComputerPlayer(IDelay delay, Random random) =>
        new GinRummyComputerPlayer(delay, random);

    public override IReadOnlyDictionary<string, Func<IDelay, Random, ComputerPlayer<GinRummyData>>> SimplePlayers { get; } =
        new Dictionary<string, Func<IDelay, Random, ComputerPlayer<GinRummyData>>>
        {
            ["random"] = (delay, random) => new GinRummyRandomAiBehaviour(delay, random),
        };

    /// <summary>The opponent's hand and the stock.</summary>
    public override ImmutableArray<byte> GetHiddenRegions(int seat) => [.. Regions.OtherHands(seat, Players), GinRummyRegions.DrawPile];

    /// <summary>The time to lay out the melds, to lay off cards and to count the points.</summary>
    public override float SecondsOfRoundEnd => 18;

    public override bool HasWon(GinRummyData data, uint player) => data.GetWinner() == player;

    /// <summary>
    /// Each call needs its own queue, since it holds halves of states that wait for their partner.
    /// Two streams sharing one could pair a table with a foreign score.
    /// </summary>
    public override IStateFormat<GinRummyData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer) =>
        new GinRummyDataQueue();

    public override GameRecord<GinRummyData> CreateRecord(TextWriter output) => new GinRummyRecord(output);

    public static GameLength GetLength(IReadOnlyList<GameRuleSetting> rules) =>
        GameRules.IsQuick(rules) ? GinRummyRules.QuickLength : GinRummyRules.NormalLength;
}
