/*
 * Supplies what the seated table needs to show Euchre: questions, hints, seat texts, marks and the
 * exclamation after a round. AskMove lets the phase choose between the two dialogs and the cards,
 * and gives back the state after the move. Hints, seat texts and marks are worked out from the
 * state that is passed in, while GetFlair reads Data. Teams and points come from a single
 * EuchreScoreboard, whose first team is treated as the local player's own.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Util;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Euchre;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Euchre;

/// <summary>The table of Euchre. It shows trump and the player who made it, and asks for trump and for cards.</summary>
public sealed class EuchreView(TableSetup<EuchreData> game) : SeatedGameView<EuchreData>(game)
{
    private const string Texts = "view.maingame.euchre.";
    private const string Inputs = Texts + "input.";
    private const string PipSet = "trump_pips";

    private readonly AskBoolDialog askBoolDialog = new();
    private readonly AskSuitDialog askSuitDialog = new();
    private readonly EuchreScoreboard scores = new(game.Players);

    /// <summary>
    /// Runs once, before the first view exists, so the pictures are registered before
    /// GetSuitIconString names them in a text. Zip pairs by position, so the suits must stand in
    /// the same order as the signs: Spades with ♠, Clubs with ♣.
    /// </summary>
    static EuchreView()
    {
        foreach (var (suit, sign) in new[] { CardSuit.Spades, CardSuit.Hearts, CardSuit.Diamonds, CardSuit.Clubs }.Zip("♠♥♦♣"))
            InlinePicture.Register(PipSet, PipOf(suit), InlinePicture.Suit(sign));
    }

    public override string DisplayName => "EuchreView";

    protected override GameLength Length => EuchreGameConfig.Read(Game.Rules).Length;

    protected override IReadOnlyList<(string Name, Color[] Colors)> Sides => scores.Teams.Sides;

    protected override EuchreCardVisualizer Cards { get; } = new(game);

    protected override (ScorePanel Round, ScorePanel Final) Boards => (scores.Teams.Boards.Round, scores.Teams.Boards.Final);

    /// <summary>
    /// The answers of the two dialogs are applied to the state by the shared AskMove, whereas
    /// Cards.AskCard already returns the state after the card.
    /// </summary>
    protected override Task<EuchreData> AskMove(EuchreData data, CancellationToken ct) => data.AskMove(
        Local,
        () => askBoolDialog.Ask(GetBoolQuestion(data), ct),
        () => askSuitDialog.Ask(GetSuitQuestion(data), ct),
        () => Cards.AskCard(ct));

    protected override SceneObject Build()
    {
        AddQuestion(askBoolDialog);
        AddQuestion(askSuitDialog);
        return base.Build();
    }

    /// <summary>
    /// Trump is read only once it has been picked; until then DEFAULT stands for no suit.
    /// </summary>
    protected override CardSuit GetEmblem(EuchreData data) => data.HasPickedTrump ? data.Trump.Suit : CardSuit.DEFAULT;

    /// <summary>
    /// The first matching case wins, so the order matters. A player who sits out gets that hint
    /// whatever the phase, until the round ends. The cases for the local player come before those
    /// that name the player in turn: in PickAnyTrump the local player gets no hint, since the
    /// dialog asks, while the other seats read who is picking. A full trick with nobody in turn is
    /// told from the result of AwardTrick, as the state itself has not awarded it yet.
    /// </summary>
    protected override string GetHint(EuchreData data) => (data.Phase, data.InTurnId) switch
    {
        _ when data.SitsOut(Local) && data.Stage != RoundStage.End => NameHint(Texts + "sits_out", data.Alone.PlayerId),
        (EuchrePhase.EndRound, _) => (Texts + "nobody_made_trump").Localise(),
        (EuchrePhase.PlayCard, GameData.NoPlayer) when data.IsTrickFull => TrickHint(data.AwardTrick()),
        (_, GameData.NoPlayer) => "",
        (EuchrePhase.DiscardCard, var player) when player == Local => (Texts + "discard_card").Localise(),
        (EuchrePhase.PlayCard, var player) when player == Local => TurnHint(Texts + "play_card", data),
        (_, var player) when player == Local => "",
        (EuchrePhase.PickUpCardTrump or EuchrePhase.PickAnyTrump or EuchrePhase.StickTheDealer, var player) =>
            NameHint(Texts + "pick_trump", player),
        (EuchrePhase.AskPlayAlone, var player) => NameHint(Texts + "alone", player),
        (EuchrePhase.AskPartnerPlayAlone, var player) => NameHint(Texts + "partner_alone", player),
        (EuchrePhase.DiscardCard, var player) => NameHint(Texts + "discard_card_other", player),
        (EuchrePhase.PlayCard, var player) => NameHint(Texts + "it_is_opponent_turn", player),
        _ => "",
    };

    /// <summary>The player's tricks, or "Pass" for a player who has passed: before trump is made, no player has any tricks.</summary>
    protected override string GetSeatText(EuchreData data, uint player) => data.HasPassed(player)
        ? (Texts + "score.passed").Localise()
        : (Texts + "score.tricks").LocaliseCount(data.TrickScore[player])
            + (data.AnyGoingAlone && player == data.Alone.PlayerId ? (Texts + "score.alone").Localise() : "");

    /// <summary>
    /// The trump mark belongs to the seat of the maker alone; the partner's seat gets DEFAULT.
    /// </summary>
    protected override (bool IsDealer, CardSuit Trump) GetRoles(EuchreData data, uint player) =>
        (player == data.DealerId, data.HasPickedTrump && player == data.Trump.PlayerId ? data.Trump.Suit : CardSuit.DEFAULT);

    /// <summary>
    /// The seats show the result of a round until the next one. While the open card is offered, the texts stay the same between two players.
    /// </summary>
    protected override bool KeepsSeatTexts(EuchreData data) => data.Phase is EuchrePhase.EndPlayedRound or EuchrePhase.EndRound
        || (data is { Phase: EuchrePhase.PickUpCardTrump, InTurnId: GameData.NoPlayer } && !data.HasPickedTrump);

    /// <summary>
    /// Colours follow the local player's view and not the seat number: 0 is the own team, 1 the
    /// opponents.
    /// </summary>
    protected override int GetTeamColors(uint player) => IsOwnTeam(player) ? 0 : 1;

    /// <summary>The points of each team, with trump beside those of its makers: the trick covers the suit on the cloth.</summary>
    protected override IEnumerable<(int Points, string Note)> GetPoints(EuchreData data) => scores.GetPoints(data).Zip(
        scores.Teams.Teams,
        (points, team) => (points, data.HasPickedTrump && team.Contains(data.Trump.PlayerId)
            ? (Texts + "trump").LocaliseAndFormat(GetSuitIconString(data.Trump.Suit))
            : ""));

    protected override void ShowScores(EuchreData data) => scores.Update(data);

    /// <summary>The exclamation after a round. Feature flags can switch to other texts.</summary>
    protected override string GetFlair()
    {
        // This asks whether the makers are our team, not whether we gained. After "euchred" it
        // therefore means that our own side failed.
        var isOurs = IsOwnTeam(Data.Trump.PlayerId);
        // The minimal flag is tested first and so beats the generic one; it leaves only the text
        // for our own euchre. A lone march gives "lone" with the generic flag and "lone_march"
        // without either. Next(3) gives 0, 1 or 2, so three texts for a won round must exist.
        var key = (Data.LatestRoundInfo, IsOn(FeatureFlagsConstants.EuchreMinimalFlair), IsOn(FeatureFlagsConstants.EuchreGenericFlair)) switch
        {
            (RoundResultInfo.Euchred, true, _) => isOurs ? "euchred" : "",
            (_, true, _) => "",
            (RoundResultInfo.Euchred, _, _) => isOurs ? "euchred_self" : "euchred_other",
            (RoundResultInfo.Lone, _, _) or (RoundResultInfo.LoneMarch, _, true) => "lone",
            (_, _, true) => isOurs ? $"won_round_{Random.Shared.Next(3)}" : "lost_round_0",
            (RoundResultInfo.March, _, _) => isOurs ? "march" : "march_other",
            (RoundResultInfo.LoneMarch, _, _) => "lone_march",
            _ => "",
        };
        return key.Length == 0 ? "" : (Texts + "flair." + key).LocaliseAndFormat(Players.MarkedName(Data.Trump.PlayerId));

        static bool IsOn(string flag) => FeatureFlags.Enabled(flag);
    }

    /// <summary>
    /// The shared AskMove asks for yes or no in three phases only, so the last case is
    /// AskPartnerPlayAlone.
    /// </summary>
    private AskBoolDialog.Data GetBoolQuestion(EuchreData data)
    {
        var (title, yes, no) = data.Phase switch
        {
            EuchrePhase.PickUpCardTrump => (
                (Inputs + "up_card_trump_input").LocaliseAndFormat(GetSuitIconString(data.TopPlayPileCard.Suit)),
                GetSeatKey(data) + "pick",
                GetSeatKey(data) + "pass"),
            EuchrePhase.AskPlayAlone => ((Inputs + "go_alone_input").Localise(), "btn.yes", "btn.no"),
            _ => ((Inputs + "partner_go_alone_input").Localise(), "btn.yes", "btn.no"),
        };
        return new(title, yes.Localise(), no.Localise(), Players.ColorOf(Local), Players.ColorOf(Local));
    }

    /// <summary>
    /// Whoever is asked may pass, except the dealer in StickTheDealer, who gets no pass button.
    /// </summary>
    private AskSuitDialog.Data GetSuitQuestion(EuchreData data) => new(
        (Inputs + "pick_trump.title").Localise(),
        data.GetValidTrumpSuits(),
        (Inputs + "non_dealer.pass").Localise(),
        HasPassButton: data.Phase != EuchrePhase.StickTheDealer,
        Players.ColorOf(Local));

    /// <summary>
    /// The part of a text key that tells who gets the open card if it becomes trump: the player, the partner, an opponent or nobody.
    /// </summary>
    private string GetSeatKey(EuchreData data)
    {
        // Asks a copy of the state in which the local player has made the up card's suit trump;
        // the real state is unchanged. If the partner would take the card, the result ends in
        // "input.dealer_partner." and GetBoolQuestion adds "pick" or "pass" to it.
        var taker = (data with { Trump = new(data.TopPlayPileCard.Suit, Local) }).GetUpCardTaker();
        return Inputs + (taker == Local ? "dealer."
            : taker == data.GetPartnerPlayerId(Local) ? "dealer_partner."
            : taker == GameData.NoPlayer ? "nobody."
            : "non_dealer.");
    }

    /// <summary>A suit as a picture within a text, in a colour that is easy to read on a plate.</summary>
    private static string GetSuitIconString(CardSuit suit)
    {
        // Red suits get a light red, black suits the colour of the text around them.
        Color color = suit is CardSuit.Hearts or CardSuit.Diamonds ? "#FF7466" : Theme.Text;
        return $"<sprite=\"{PipSet}\" name=\"{PipOf(suit)}\" color=#{color.ToHex()}>";
    }

    /// <summary>
    /// Both the registration and the lookup take the name from here, so they can't differ: Hearts
    /// gives "trump_hearts".
    /// </summary>
    private static string PipOf(CardSuit suit) => $"trump_{suit.ToString().ToLowerInvariant()}";

    private bool IsOwnTeam(uint player) => scores.Teams.Teams[0].Contains(player);
}
