using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Store;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>The price of an offer, or the reason why it can't be bought.</summary>
internal sealed partial class PriceTag(bool onButton) : Component, IDataView<ICost>
{
    public const float Height = 34;

    private static readonly TextStyle Word = TextStyle.Button with { Color = Theme.TextQuiet, Size = TextStyle.Note.Size, UpperCase = true };

    private readonly Box ground = new() { Radius = Height / 2, BorderColor = Theme.TextQuiet.Fade(0.5f) };
    private readonly SceneObject coin = Coins.Coin();
    private readonly IconPicture clock = Icon(Icons.Clock, Theme.TextQuiet, size: 16);
    private readonly Label label = Plain(TextStyle.Button);

    /// <param name="onButton">Whether it stands on a green button, which needs dark text.</param>
    public static PriceTag Make(bool onButton = false) =>
        Row(spacing: 7, padding: new Insets(14, 0), align: Align.Centre).Named("price").Height(Height).Add(new PriceTag(onButton));

    /// <summary>Shows a cost. The tag is hidden if the cost has no text.</summary>
    public void SetData(ICost cost) => SetData(cost, null);

    /// <param name="cost">The price of the offer, or the reason why it can't be bought.</param>
    /// <param name="words">A text that replaces the cost's own.</param>
    public void SetData(ICost cost, string? words)
    {
        this.ShownIf(cost.Display.Length > 0);
        if (cost.Display.Length == 0)
            return;
        var isGift = cost is HardCoinCost { Amount: 0 };
        coin.ShownIf(cost.Type == CostType.HardCoin && !isGift);
        clock.ShownIf(cost.Type == CostType.Expired);
        label.SetPlain(words ?? (isGift ? "view.store.free".Localise() : cost.Display));
        var style = cost.Type is CostType.Owned or CostType.Expired or CostType.Invalid ? Word : TextStyle.Button;
        label.Style = onButton || isGift ? style with { Color = Theme.Ink } : style;
        ground.Fill = cost.Type == CostType.Owned ? Color.Clear : isGift ? Theme.Accent : Color.White.Fade(0.1f);
        ground.BorderWidth = cost.Type == CostType.Owned ? 1.5f : 0;
    }

    protected override void Created()
    {
        Object.Add(ground);
        Object.With(coin, clock, label);
    }
}
