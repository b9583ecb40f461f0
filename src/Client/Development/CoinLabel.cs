/*
 * Draws a coin beside the wallet's hard currency, and writes the number anew whenever the wallet
 * reports an update.
 */
using System.Globalization;
using Tavorin.Zorvik.App.Store;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Client.Development;

/// <summary>The balance, as it is at the moment.</summary>
internal sealed class CoinLabel(Wallet wallet) : Component
{
    private readonly Label amount = Label(TextStyle.Subtitle).OnOneLine();

    /// <summary>A coin and a number.</summary>
    public static SceneObject Coins(Label amount, float size = 18)
    {
        var coin = new SceneObject("coin") { Size = new(size) };
        coin.Add(new Box { Fill = Theme.Accent, Radius = size });
        // Everything is a share of the size: at 18 the middle gets 3.6 and its border is 1.62
        // wide.
        var middle = new SceneObject("middle", coin).Filling(size * 0.2f);
        middle.Add(new Box { Fill = Color.Clear, BorderColor = Theme.OnAccent.Fade(0.35f), BorderWidth = size * 0.09f, Radius = size });
        return Row(spacing: 7, align: Align.Centre).With(coin, amount);
    }

    protected override void Created()
    {
        Object.Add(new Row());
        Object.Add(new FitContent());
        Object.With(Coins(amount));
        wallet.OnUpdated += Show;
        // The event only tells of later updates, so the first number is written by hand.
        Show(wallet);
    }

    /// <summary>
    /// Otherwise the wallet would go on calling a label that is gone.
    /// </summary>
    protected override void Destroyed() => wallet.OnUpdated -= Show;

    private void Show(Wallet wallet) => amount.SetPlain(wallet.HardCurrency.ToString("N0", CultureInfo.CurrentCulture));
}
