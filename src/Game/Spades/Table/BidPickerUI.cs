using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Table.Boards;
using Tavorin.Zorvik.Game.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Game.Spades.Table;

/// <summary>Asks how many tricks the player will take.</summary>
public sealed class BidPickerUI : QuestionPanel
{
    private readonly BidButton[] bidButtons =
        [.. Enumerable.Range(0, SpadesRules.MaxBid + 1).Select(bid => new SceneObject("bid").Add(new BidButton(bid)))];

    /// <summary>Shows the question until it is answered. Together, partners cannot bid more tricks than there are.</summary>
    /// <param name="question">In the player's language.</param>
    /// <param name="maxBid">Higher bids are out of reach.</param>
    /// <param name="ct">Takes the question back.</param>
    public async Task<int> SelectBid(string question, int maxBid, CancellationToken ct)
    {
        Title = question;
        foreach (var button in bidButtons)
            button.SwitchEnable(button.BidValue <= maxBid);
        int? bid = null;
        foreach (var button in bidButtons)
            button.OnClicked += Choose;
        try
        {
            return await Ask(
                async cancelled =>
                {
                    await AsyncUtil.WaitUntil(cancelled, () => bid is not null);
                    return bid!.Value;
                },
                ct);
        }
        finally
        {
            foreach (var button in bidButtons)
                button.OnClicked -= Choose;
        }

        void Choose(int value) => bid = value;
    }

    protected override SceneObject BuildAnswers() => Grid(columns: 7, spacing: 10).Width((7 * 52) + (6 * 10)).With(bidButtons.Select(button => button.Object));

    protected override void Created()
    {
        base.Created();
        HideInstant();
    }
}
