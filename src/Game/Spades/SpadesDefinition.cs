/*
 * Supplies what the shared game code needs to run Spades: settings, first state, flow, computer
 * players, state format and record. The chosen settings reach the flow through GetLength, which
 * turns them into a number of rounds and a score, and SpadesRules.HasEnded later tests the state
 * against both. SpadesView calls GetLength too, so the table and the flow work with the same
 * limits.
 */
using System.Collections.Immutable;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Spades;

public sealed class SpadesDefinition : GameDefinition<SpadesData>
{
    public const string ScoreLimit = "score_limit";

    public override GameMode Mode => GameMode.Spades;

    public override bool HasTeams => true;

    public override IReadOnlyList<GameRuleSettingOptions> Rules { get; } =
    [
        GameRules.ChooseQuickGames(GameMode.Spades).Settling("True", ScoreLimit),
        GameRules.Choose(ScoreLimit, "250", "500"),
    ];

    public override IReadOnlyList<(string Flag, GameRuleSetting Rule)> FlagRules { get; } =
        [(FeatureFlagsConstants.SpadesQuickGame, new(GameRules.QuickGames, "True"))];

    public override SpadesData NewGame(IEnumerable<uint> players, float timeLimit) => new(players, CardUtils.GenerateDeck(), timeLimit);

    /// <summary>
    /// MaxRounds counts only while CapRounds is set; an uncapped game goes on until a team's score
    /// ends it.
    /// </summary>
    public override GameFlow<SpadesData> CreateFlow(
        SpadesData start, IReadOnlyList<GameRuleSetting> rules, bool isCapped, GameHost host) =>
        new SpadesFlow(start, GetLength(rules) with { CapRounds = isCapped }, host);

    public override ComputerPlayer<SpadesData> CreateComputerPlayer(IDelay delay, Random random) => new SpadesComputerPlayer(delay, random);

    public override IReadOnlyDictionary<string, Func<IDelay, Random, ComputerPlayer<SpadesData>>> SimplePlayers { get; } =
        new Dictionary<string, Func<IDelay, Random, ComputerPlayer<SpadesData>>>
        {
            ["random"] = (delay, random) => new SpadesRandomAIBehaviour(delay, random),
        };

    public override ImmutableArray<byte> GetHiddenRegions(int seat) => [.. Regions.OtherHands(seat)];

    /// <summary>
    /// Both partners of the leading team get position 1. A tie gives everybody 0, so then nobody
    /// has won.
    /// </summary>
    public override bool HasWon(SpadesData data, uint player) => data.GetScorePositions()[player] == 1;

    public override (string All, string One)? ShowCardsFlags =>
        (FeatureFlagsConstants.SpadesShowAiCards, FeatureFlagsConstants.SpadesShowOneRandomAiCards);

    public override IStateFormat<SpadesData> CreateFormat(IReadOnlyList<GameRuleSetting> rules, bool isOnServer) =>
        new StateFormat<SpadesData>(new SpadesSerializer());

    public override GameRecord<SpadesData> CreateRecord(TextWriter output) => new SpadesRecord(output);

    public static GameLength GetLength(IReadOnlyList<GameRuleSetting> rules)
    {
        // Tested first, so a quick game ignores any score limit among the rules.
        if (GameRules.IsQuick(rules))
            return SpadesRules.QuickLength;

        var length = SpadesRules.NormalLength;
        // Without a score limit among the rules the value is null, and the normal 250 points
        // stand.
        if (rules.FirstOrDefault(rule => rule.SettingKey == ScoreLimit).SettingValue is not { } limit)
            return length;
        // "500" changes only MaxScore and leaves MaxRounds at 4. "0" or "abc" falls through to the
        // warning; a limit of 0 would end the game at once, since every score reaches it.
        if (int.TryParse(limit, out var score) && score > 0)
            return length with { MaxScore = score };
        Log.Warning($"\"{NetworkLogger.Shorten(limit)}\" is no score to play Spades to; the game ends at {length.MaxScore}.");
        return length;
    }
}
