using Tavorin.Nimbrel.Events;
using Tavorin.Zorvik.Game.Spades;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Spades;

/// <summary>Asks how many tricks the player will take.</summary>
public sealed class BidPickerUI : QuestionPanel
{
    private readonly BidButton[] bidButtons =
        [.. Enumerable.Range(0, SpadesRules.MaxBid + 1).Select(bid => new SceneObject("bid").Add(new BidButton(bid)))];

    /// <summary>Asks for a bid and waits for the answer. Together, partners can't bid more tricks than there are.</summary>
    /// <param name="question">The question's text in the player's language.</param>
    /// <param name="maxBid">The highest bid that is allowed.</param>
    /// <param name="ct">Cancels the question.</param>
    public Task<int> SelectBid(string question, int maxBid, CancellationToken ct)
    {
        Title = question;
        foreach (var button in bidButtons)
            button.SwitchEnable(button.BidValue <= maxBid);
        return Ask(
            cancelled => NextEvent.Value<int>(
                handler => Array.ForEach(bidButtons, button => button.OnClicked += handler),
                handler => Array.ForEach(bidButtons, button => button.OnClicked -= handler),
                cancelled),
            ct);
    }

    protected override SceneObject BuildAnswers() =>
        Grid(columns: 7, spacing: 10).Width((7 * 52) + (6 * 10)).With(bidButtons.Select(button => button.Object));
}
