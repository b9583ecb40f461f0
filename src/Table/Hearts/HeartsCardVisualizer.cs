using System.Numerics;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Hearts;
using Tavorin.Zorvik.Table.Layouts;

namespace Tavorin.Zorvik.Table.Hearts;

/// <summary>The cards of Hearts. Those that the player wants to pass lie in the middle until the choice is made.</summary>
public sealed class HeartsCardVisualizer : TrickCardVisualizer<HeartsData>
{
    private readonly PassTray passTray;

    /// <summary>What another player has passed stands out of the hand until the next card is played from it.</summary>
    private List<Card> received = [];

    public HeartsCardVisualizer(TableSetup<HeartsData> table)
        : base(
            table,
            HeartsRules.PlayCard,
            HeartsRules.CardsToDeal,
            packets: [5, 4],
            TableOfFour.Description with { Regions = [.. TableOfFour.Description.Regions, PassTray.Region] },
            TableOfFour.Around("pass", table.Start.SeatOf(table.Players.Local), HeartsData.PassRegion)) =>
        passTray = new SceneObject("pass tray", Place) { Order = -1 }.Add(new PassTray(table.Players));

    protected override Comparison<Card> HandOrder { get; } = CardSorting.BySuitAndFace(CardOrders.AceHigh, CardOrders.ClubsLowHeartsHigh);

    private byte PassPile => HeartsData.PassRegion(Data.SeatOf(LocalPlayer));

    /// <summary>Who has made the choice hands the cards over at once, though the others may still be choosing.</summary>
    public override void PushGame(HeartsData data)
    {
        var receiver = data.GetPlayerToPassTo(LocalPlayer);
        var seat = data.SeatOf(receiver);
        var hasChosen = data.HasLockedIn(LocalPlayer);
        if (data.Phase == HeartsPhase.PassCards && !hasChosen)
            passTray.Show(receiver, TableOfFour.SideOf(seat, data.SeatOf(LocalPlayer)));
        else
            passTray.Hide();
        if (data.Phase == HeartsPhase.PassedCards)
            received = data.GetPlayerHand(LocalPlayer).FindAll(card => !IsOwn(Data.Cards.GetCard(card.ID)));
        else if (data.HasPlayedCard(LocalPlayer))
            received = [];
        base.PushGame(!hasChosen ? data : data with
        {
            Cards = data.Cards.Move(data.GetPlayerPassCards(LocalPlayer), TrickGameData.HandRegion(seat), faceUp: false),
        });
    }

    public override CardBehaviour GetCardBehaviour(string behaviour, CardVisual card) =>
        Data.Phase != HeartsPhase.PassCards || behaviour != "basic" ? base.GetCardBehaviour(behaviour, card)
        : card.Card.Region == PassPile ? new TapCardBehaviour(Hand)
        : Data.GetPassableCards(LocalPlayer).Contains(card.Card) ? new TapCardBehaviour(PassPile)
        : new BasicCardBehaviour();

    public override ICardLayout GetLayout(RegionData region) => new LiftedLayout(base.GetLayout(region), received);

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

    private bool IsOwn(Card card) => card.Region == Hand || card.Region == PassPile;

    /// <summary>Lifts some cards out of their row.</summary>
    private sealed class LiftedLayout(ICardLayout row, List<Card> lifted) : ICardLayout
    {
        /// <summary>As a part of a card's height.</summary>
        private const float Lift = 0.14f;

        public IEnumerable<CardPosition> GetLayout(Area region, IReadOnlyList<CardVisual> cards) =>
            row.GetLayout(region, cards).Zip(cards, (place, card) => !lifted.Exists(other => other.ID == card.Card.ID) ? place
                : place with { Position = place.Position + new Vector2(0, Lift * card.Size.Y) });
    }
}
