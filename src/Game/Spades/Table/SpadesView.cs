/*
 * Connects the rules of Spades to the shared table view. Ask brings in the player's input and
 * returns the next state, while the other overrides turn a state into hints, seat texts and
 * scores. CreateScoreboard sets the scores field, so it has to run before Sides, GetPoints,
 * ShowScores or UpdateRankings is used.
 */
using System.Globalization;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Table;
using Tavorin.Zorvik.Game.Table.Boards;

namespace Tavorin.Zorvik.Game.Spades.Table;

/// <summary>The table of Spades: what it tells, and how it asks for a bid and a card.</summary>
public sealed class SpadesView : SeatedGameView<SpadesData>
{
    private const string Texts = "view.maingame.spades.";
    private const string Flairs = "view.maingame.spades_scoreboard.";

    private readonly BidPickerUI bidPicker = new();
    private SpadesScoreboard scores = null!;

    public override string DisplayName => "SpadesView";

    protected override GameLength Length => SpadesDefinition.GetLength(Game.Rules);

    protected override IReadOnlyList<(string Name, Color Color)> Sides => scores.Sides;

    /// <summary>
    /// The cast holds as long as CreateCards returns a SpadesCardVisualizer.
    /// </summary>
    private SpadesCardVisualizer Table => (SpadesCardVisualizer)Cards;

    public override async Task<SpadesData> Ask(SpadesData data, uint player, CancellationToken ct)
    {
        switch (data.Phase)
        {
            case SpadesPhase.Bid:
                // The limit comes from the state being asked about, so a bid that the partner has
                // already made lowers the highest button on offer.
                var bid = await bidPicker.SelectBid((Texts + "pick_bid").Localise(), data.GetMaxBid(player), ct);
                var next = SpadesRules.Bid.Apply(data, player, bid);
                // The table shows the bid before the new state goes back to the caller.
                ShowMove(next);
                return next;
            case SpadesPhase.Play:
                return await Table.AskCard(SpadesRules.PlayCard, ct);
            // Other phases have nothing to ask, so the state goes back unchanged.
            default:
                return data;
        }
    }

    public override void UpdateRankings(IReadOnlyList<RankingData> rankings) => scores.UpdateRankings(rankings);

    protected override SceneObject Build()
    {
        var page = base.Build();
        Front.With(new SceneObject("bid picker").Add(bidPicker));
        return page;
    }

    protected override CardVisualizer<SpadesData> CreateCards(SceneObject place) => new SpadesCardVisualizer(place, Game);

    protected override CoreScoreboard CreateScoreboard()
    {
        scores = new SpadesScoreboard(Game.Start, Players);
        return new CoreScoreboard(scores.Boards.Round, scores.Boards.Final);
    }

    /// <summary>
    /// The arms are tried from the top, so without a player in turn the hint is empty in every
    /// phase. The local player's own bid reaches the last arm and gets no hint, as the bid picker
    /// shows its own question.
    /// </summary>
    protected override string GetHint(SpadesData data) => (data.Phase, data.InTurnId) switch
    {
        (_, GameData.NoPlayer) => "",
        (SpadesPhase.Play, var player) when player == Local => TurnHint(Texts + "play_card", data),
        (SpadesPhase.Play, var player) => NameHint(Texts + "it_is_opponent_turn", player),
        (SpadesPhase.Bid, var player) when player != Local => NameHint(Texts + "it_is_opponent_bid", player),
        _ => "",
    };

    /// <summary>
    /// When a round has ended this is the local player, whoever is in turn; in the remaining phases
    /// it is nobody.
    /// </summary>
    protected override uint GetCountedPlayer(SpadesData data) => data.Phase switch
    {
        SpadesPhase.Bid or SpadesPhase.Play => data.InTurnId,
        SpadesPhase.EndRound => Local,
        _ => GameData.NoPlayer,
    };

    /// <summary>
    /// Tricks taken, then tricks bid, such as "3/4". A nil starts as "0/0", which keeps it apart
    /// from the "-" of a player who has not bid yet.
    /// </summary>
    protected override string GetSeatText(SpadesData data, uint player) => data.HasBid(player)
        ? string.Create(CultureInfo.InvariantCulture, $"{data.TrickScore[player]}/{data.Bids[player]}")
        : "-";

    protected override IEnumerable<int> GetPoints(SpadesData data) => scores.GetPoints(data);

    protected override bool IsRoundOver(SpadesData data) => data.Phase == SpadesPhase.EndRound;

    protected override bool IsRoundStarting(SpadesData data) => data.Phase is SpadesPhase.StartingRound or SpadesPhase.Deal;

    protected override void ShowScores(SpadesData data) => scores.Update(data);

    /// <summary>How the round went for the local player: nil is a matter of one's own, all other bids are the team's.</summary>
    protected override string GetFlair()
    {
        // The local nil is tested first and looks only at the local tricks. Otherwise tricks and
        // bids of both partners are added up: bids of 3 and 4 with 2 and 5 tricks make 7 of 7,
        // which is achieved. If the partner bid nil, that adds 0 to the bid, but the partner's
        // tricks still count.
        var partner = Data.GetPartnerPlayerId(Local);
        var key = Data.Bids[Local] == 0
            ? Data.TrickScore[Local] == 0 ? "nil_achieved" : "nil_failed"
            : Data.TrickScore[Local] + Data.TrickScore[partner] < Data.Bids[Local] + Data.Bids[partner] ? "bid_failed" : "bid_achieved";
        return (Flairs + key).Localise();
    }
}
