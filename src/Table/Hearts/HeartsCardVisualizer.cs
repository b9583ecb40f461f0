using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The cards of Hearts. The cards that the player wants to pass lie in the middle until the player confirms them.</summary>
public sealed class HeartsCardVisualizer : TrickCardVisualizer<HeartsData>
{
    private readonly PassTray passTray;

    public HeartsCardVisualizer(TableSetup<HeartsData> table)
        : base(
            table,
            HeartsRules.PlayCard,
            HeartsRules.AwardTrick,
            HeartsRules.CardsToDeal,
            packets: [5, 4],
            TableOfFour.Description with { Regions = [.. TableOfFour.Description.Regions, PassTray.Region] },
            TableOfFour.Around("pass", table.Start.SeatOf(table.Players.Local), HeartsData.PassRegion)) =>
        passTray = new SceneObject("pass tray", Place) { Order = -1 }.Add(new PassTray(table.Players));

    protected override Comparison<Card> HandOrder { get; } = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.ClubsLowHeartsHigh);

    private byte PassPile => HeartsData.PassRegion(Data.SeatOf(LocalPlayer));

    /// <summary>After the player has confirmed the choice, the cards are passed at once, even if other players are still choosing.</summary>
    public override void PushGame(HeartsData data)
    {
        var receiver = data.GetPlayerToPassTo(LocalPlayer);
        var seat = data.SeatOf(receiver);
        var hasChosen = data.HasLockedIn(LocalPlayer);
        if (data.Phase == HeartsPhase.PassCards && !hasChosen)
            passTray.Show(receiver, TableOfFour.SideOf(seat, data.SeatOf(LocalPlayer)));
        else
            passTray.Hide();
        base.PushGame(!hasChosen ? data : data with
        {
            Cards = data.Cards.Move(data.GetPlayerPassCards(LocalPlayer), Regions.Hand(seat), faceUp: false),
        });
    }

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) =>
        Data.Phase != HeartsPhase.PassCards || behaviour != "basic" ? base.GetCardBehaviour(behaviour, card)
        : card.Card.Region == PassPile ? new TapCardBehaviour(Hand)
        : Data.GetPassableCards(LocalPlayer).Contains(card.Card) ? new TapCardBehaviour(PassPile)
        : new BasicCardBehaviour();

    /// <summary>Waits until the player chooses one more card to pass, or takes one back.</summary>
    public Task<HeartsData> AskPassCard(CancellationToken ct) => Ask(
        move =>
        {
            var card = Data.Cards.GetCard(move.CardId);
            return move.RegionFromId == Hand && IsOnTable(move.RegionToId) && Data.GetPassableCards(LocalPlayer).Contains(card)
                    ? Data.AddToPassPile(LocalPlayer, card)
                : move.RegionFromId == PassPile && move.RegionToId == Hand ? Data.RemoveFromPassPile(LocalPlayer, card)
                : null;
        },
        ct);

    protected override bool IsOnTable(byte region) => region == PassPile || base.IsOnTable(region);

    /// <summary>Cards that lay in the middle and come back to the hand don't count as new.</summary>
    protected override bool IsOwn(Card card) => base.IsOwn(card) || card.Region == PassPile;
}
