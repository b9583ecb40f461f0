/*
 * Shows one bid on a square of paper and raises an event with the bid's value when clicked, so one
 * handler can serve several buttons.
 */
using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>The button for one bid.</summary>
public sealed class BidButton(int value) : Component
{
    public const string NilBidKey = "view.maingame.bidpicker.nil_bid.letter";

    private readonly Button button = new() { Colors = StateColors.Paper with { Disabled = new(0.38f, 0.53f, 0.48f) } };

    public event Action<int>? OnClicked;

    public int BidValue => value;

    /// <summary>
    /// This also works before Created has run, since the button exists from construction.
    /// </summary>
    public void SwitchEnable(bool enable) => button.Interactable = enable;

    protected override void Created()
    {
        Object.Size = new(52, 52);
        Object.Add(new Box { Fill = Theme.Paper, Radius = 14, Shadow = Shadow.Soft });
        // A bid of 0 shows the nil key's text, while 7 shows "7".
        Object.With(Label(
            TextStyle.Title with { Color = Theme.Ink },
            value == 0 ? NilBidKey : value.ToString(CultureInfo.InvariantCulture),
            Align.Centre).Filling());
        // OnClicked is read at each click, so handlers can subscribe later.
        Object.Add(button).Clicked += () => OnClicked?.Invoke(value);
    }
}
