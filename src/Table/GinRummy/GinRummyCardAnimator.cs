using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.Cards;
using Tavorin.Zorvik.Game.GinRummy;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>
/// Shows both hands after a knock: the melds, the deadwood, and the cards that the defender laid off. Until the
/// next state, the cards lie in none of the table's regions.
/// </summary>
public sealed class GinRummyCardAnimator(Visualizer table, uint localPlayer)
{
    /// <summary>The gap between two melds, as a part of a card's width.</summary>
    private const float Gap = 0.2f;

    /// <summary>Moves the stock out to the left and the discard pile out to the right.</summary>
    public Task ClearCenter(GinRummyData data, double duration, CancellationToken ct)
    {
        Leave(data.DrawPile, "left_off_screen");
        Leave(data.PlayPile, "right_off_screen");
        return Clock.FrameDelay(duration, ct);

        void Leave(List<Card> pile, string to)
        {
            var place = table.AreaOf(TableOfTwo.Showing[to].Rect).Centre;
            foreach (var card in pile)
            {
                var visual = table.GetCard(card.ToRegion(Card.NoRegion));
                visual.AnimateCard(new(place, visual.Object.Rotation, visual.Object.Scale.X, visual.Object.Order, Shadow: false), duration);
            }
        }
    }

    /// <summary>Shows the melds and the deadwood of both players at the end of the round.</summary>
    public async Task ShowPrePassCards(GinRummyScoreData score, CancellationToken ct)
    {
        ShowMelds(score.Attacker, score.AttackerMeldsPrePass);
        ShowMelds(score.Defender, score.DefenderMeldsPrePass);
        await Clock.FrameDelay(CardAnimations.DefaultDuration, ct);
        ShowDeadwood(score.Attacker, score.AttackerDeadwoodPrePass);
        ShowDeadwood(score.Defender, score.DefenderDeadwoodPrePass);
        await Clock.FrameDelay(CardAnimations.DefaultDuration, ct);
    }

    /// <summary>After a moment, moves the cards that the defender lays off to the knocker's melds. There may be none.</summary>
    public async Task ShowPostPassCards(GinRummyScoreData score, double dumpDelay, CancellationToken ct)
    {
        if (score.DefenderDeadwoodPostPass.Length == score.DefenderDeadwoodPrePass.Length)
            return;
        await Clock.FrameDelay(dumpDelay, ct);
        ShowMelds(score.Attacker, score.AttackerMeldsPostPass);
        await Clock.FrameDelay(CardAnimations.DefaultDuration, ct);
        ShowDeadwood(score.Defender, score.DefenderDeadwoodPostPass);
        await Clock.FrameDelay(CardAnimations.DefaultDuration, ct);
    }

    private static List<Card> Sorted(IEnumerable<Card> cards) =>
        [.. cards.Order(Comparer<Card>.Create(GinRummyCardVisualizer.BySuitAndFace))];

    private void ShowMelds(uint player, IEnumerable<Meld> melds) => Show(player, "meld", isMelded: true,
        [.. melds.Select(meld => Sorted(meld.Cards)).OrderBy(meld => meld[^1], Comparer<Card>.Create(GinRummyCardVisualizer.BySuitAndFace))]);

    private void ShowDeadwood(uint player, IEnumerable<Card> cards) => Show(player, "deadwood", isMelded: false, [Sorted(cards)]);

    private void Show(uint player, string kind, bool isMelded, IReadOnlyList<List<Card>> groups)
    {
        var (rect, layout) = TableOfTwo.Showing[$"{kind}_{(player == localPlayer ? "self" : "top")}"];
        var free = GinRummyCardVisualizer.MeldColors.ToList();
        var visuals = groups.Select(group =>
        {
            var color = isMelded ? TakeColor(group) : Color.Clear;
            return group.ConvertAll(card =>
            {
                var visual = table.GetCard(card.FaceUp().ToRegion(Card.NoRegion));
                (visual.Band, visual.Behaviour) = (color, new IgnoreBehaviour());
                return visual;
            });
        }).ToList();
        foreach (var (card, place) in layout.GetLayout(table.AreaOf(rect), visuals, Gap))
            card.AnimateCard(place, onStart: () => "game.general.play_card".PlaySound());

        // A meld keeps the colour that it had in the hand.
        Color TakeColor(List<Card> meld)
        {
            var color = meld.Select(card => table.GetCardByID(card.ID)?.Band ?? Color.Clear).FirstOrDefault(free.Contains, free[0]);
            free.Remove(color);
            return color;
        }
    }
}
