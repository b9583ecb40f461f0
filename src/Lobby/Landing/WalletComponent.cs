using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Zorvik.App.Store;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The user's coins. When the balance changes, the number counts to the new one. A press leads to more coins.</summary>
public class WalletComponent : Component
{
    private const float CountSeconds = 1;

    private static readonly Property<WalletComponent, int> Count = new(wallet => wallet.shown, (wallet, number) => wallet.Show(number));

    private readonly Label label = Plain(TextStyle.Strong);
    private Wallet? wallet;
    private Tween? animation;
    private int shown;

    public Button Button { get; } = new();

    /// <summary>The present balance.</summary>
    protected int Balance => wallet?.HardCurrency ?? 0;

    /// <summary>The balance that was shown last. The number may still be on its way there.</summary>
    protected int CurrentCurrency { get; private set; }

    public static WalletComponent Make() => Pill().Add(new WalletComponent());

    /// <summary>Shows the balance of this wallet from now on.</summary>
    public void Bind(Wallet newWallet)
    {
        Leave();
        wallet = newWallet;
        wallet.OnUpdated += UpdateVisuals;
        SetHardCurrency(wallet.HardCurrency);
    }

    protected static SceneObject Pill() => Bar(radius: 18, padding: new Insets(10, 0)).Named("wallet").Height(36);

    protected virtual void UpdateVisuals(Wallet wallet)
    {
        var from = CurrentCurrency;
        // The profile may be read again while the number still counts to the same balance.
        if (from == wallet.HardCurrency)
            return;
        SetHardCurrency(wallet.HardCurrency);
        CountFrom(from, CountSeconds);
    }

    protected void SetHardCurrency(int value)
    {
        CurrentCurrency = value;
        animation?.Stop();
        Show(value);
    }

    /// <summary>Counts from a number to the balance.</summary>
    protected Tween CountFrom(int from, double seconds)
    {
        if (from < CurrentCurrency && IsActive)
            "ui.general.coin".PlaySound();
        return animation = Tween.To(this, Count, CurrentCurrency, seconds).From(from);
    }

    protected override void Created()
    {
        Object.With(Coins.Coin(), label.Centred());
        label.Object.GetOrAdd<LayoutItem>().MinWidth = 44;
        // The button has its own object, so that the number doesn't pale when the button is disabled.
        Object.With(Layer().Floating().Add(Button));
    }

    protected override void Destroyed() => Leave();

    private void Leave() => wallet?.OnUpdated -= UpdateVisuals;

    private void Show(int number)
    {
        shown = number;
        label.SetPlain(number.ToText());
    }
}
