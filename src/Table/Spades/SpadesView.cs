/*
 * Connects the Spades rules to the four-player table. The local player's move is either a bid from
 * the picker or a card from the visualizer, and both give back the next state. Hints, seat texts,
 * points and the closing exclamation are worked out from the state on each call, while one
 * scoreboard serves the boards, sides and points.
 */
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Spades;

/// <summary>The table of Spades. It asks for bids and cards.</summary>
public sealed class SpadesView(TableSetup<SpadesData> game) : SeatedGameView<SpadesData>(game)
{
    private const string Texts = "view.maingame.spades.";
    private const string Flairs = "view.maingame.spades_scoreboard.";

    private readonly BidPickerUI bidPicker = new();
    /// <summary>
    /// Its constructor already shows the start state, so the boards are filled before the first
    /// call of ShowScores.
    /// </summary>
    private readonly SpadesScoreboard scores = new(game.Start, game.Players);

    public override string DisplayName => "SpadesView";

    protected override GameLength Length => SpadesDefinition.GetLength(Game.Rules);

    protected override IReadOnlyList<(string Name, Color[] Colors)> Sides => scores.Teams.Sides;

    protected override TrickCardVisualizer<SpadesData> Cards { get; } =
        new(game, SpadesRules.PlayCard, SpadesRules.AwardTrick, SpadesRules.CardsToDeal, packets: [5, 4]);

    protected override (ScorePanel Round, ScorePanel Final) Boards => (scores.Teams.Boards.Round, scores.Teams.Boards.Final);

    /// <summary>
    /// Every phase but Play leads to the bid question, so the caller must ask only when the local
    /// player has a move to make.
    /// </summary>
    protected override async Task<SpadesData> AskMove(SpadesData data, CancellationToken ct)
    {
        if (data.Phase == SpadesPhase.Play)
            return await Cards.AskCard(ct);
        var bid = await bidPicker.SelectBid((Texts + "pick_bid").Localise(), data.GetMaxBid(Local), ct);
        return SpadesRules.Bid.Apply(data, Local, bid);
    }

    protected override SceneObject Build()
    {
        AddQuestion(bidPicker, y: -60);
        return base.Build();
    }

    protected override CardSuit GetEmblem(SpadesData data) => CardSuit.Spades;

    /// <summary>
    /// The order of the arms matters. A full trick with nobody in turn gets its hint from the
    /// result of AwardTrick, and any other state without a player in turn has none. The local
    /// player's own bid also ends in the empty text, as the picker asks that question.
    /// </summary>
    protected override string GetHint(SpadesData data) => (data.Phase, data.InTurnId) switch
    {
        (SpadesPhase.Play, GameData.NoPlayer) when data.IsTrickFull => TrickHint(data.AwardTrick()),
        (_, GameData.NoPlayer) => "",
        (SpadesPhase.Play, var player) when player == Local => TurnHint(Texts + "play_card", data),
        (SpadesPhase.Play, var player) => NameHint(Texts + "it_is_opponent_turn", player),
        (SpadesPhase.Bid, var player) when player != Local => NameHint(Texts + "it_is_opponent_bid", player),
        _ => "",
    };

    /// <summary>The player's tricks and bid.</summary>
    protected override string GetSeatText(SpadesData data, uint player) => data.HasBid(player)
        ? (Texts + (data.Bids[player] == 0 ? "seat.nil" : "seat.tricks")).LocaliseAndFormat(data.TrickScore[player], data.Bids[player])
        : data.InTurnId == player ? (Texts + "seat.bidding").Localise() : "-";

    protected override IEnumerable<(int Points, string Note)> GetPoints(SpadesData data) => scores.GetPoints(data);

    protected override void ShowScores(SpadesData data) => scores.Update(data);

    /// <summary>The exclamation after a round. A nil bid counts for the player alone, all other bids count for the team.</summary>
    protected override string GetFlair()
    {
        var partner = Data.GetPartnerPlayerId(Local);
        // For example, bids of 4 and 3 need 7 tricks together: 5 + 2 achieves them, 4 + 2 fails. A
        // partner's nil adds 0 to the bids, but the partner's tricks still count.
        var key = Data.Bids[Local] == 0
            ? Data.TrickScore[Local] == 0 ? "nil_achieved" : "nil_failed"
            : Data.TrickScore[Local] + Data.TrickScore[partner] < Data.Bids[Local] + Data.Bids[partner] ? "bid_failed" : "bid_achieved";
        return (Flairs + key).Localise();
    }
}
