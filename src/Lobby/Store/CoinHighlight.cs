/*
 * Stages the purchase of coins in step with the wallet's balance. Activation freezes the wallet's
 * addition, AnimatePurchase plays it while the coins fly over, and deactivation lifts the freeze
 * whether or not anything was bought. Whether the large coin is active records that a purchase has
 * been animated, and decides how the highlight leaves.
 */
using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Lobby.Landing;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Store;

/// <summary>A pile of coins, below their number. When the user takes them they fly to the balance, which counts up only then.</summary>
internal sealed class CoinHighlight(string? tier, int amount) : Highlight
{
    private const int MostCoins = 60;
    private const float PileWidth = 330;
    private const float CoinSize = 26;
    private const float PopSeconds = 0.5f;
    private const float GatherSeconds = 0.5f;
    private const float CountSeconds = 1;

    private readonly SceneObject coins = new("pile") { Size = new(PileWidth, CoinPiles.HeightOf(tier, PileWidth)) };
    private readonly SceneObject large = Coins.Coin(120).Centred().Hidden();
    private readonly Label number = Plain(TextStyle.Page with { Size = 44, Color = Theme.Accent }, $"+{amount}").Centred();
    private readonly SparkleAnimation sparkles = SparkleAnimation.Make(
        new(-170, 60), new(150, 110), new(190, -30), new(-120, 130), new(-200, -60), new(90, 150));

    /// <summary>
    /// Kept from Activated so that the same wallet is frozen and released. It may be null: then
    /// nothing counts up, and the coins gather at this object's own position.
    /// </summary>
    private StoreWalletComponent? wallet;

    public override async Task Show(SceneObject from, CancellationToken ct)
    {
        number.FadeTo(1, HighlightAnimations.Seconds).From(0);
        await base.Show(from, ct);
        // The base may return after a cancellation too, and the sparkles must not start then.
        if (!ct.IsCancellationRequested)
            sparkles.Begin();
    }

    public override Task Hide(SceneObject to, CancellationToken ct)
    {
        sparkles.End();
        number.FadeTo(0, HighlightAnimations.Seconds);
        // After a purchase the pile is already scaled to nothing, so the large coin shrinks in its
        // place.
        return large.Active ? large.ScaleTo(0, PopSeconds).With(Ease.InBack).AwaitCompletion(ct) : base.Hide(to, ct);
    }

    /// <summary>After the user has taken the coins, there is no pile left that could shrink into that of the card.</summary>
    public override Task BringBack(StoreCard card, CancellationToken ct) =>
        large.Active ? card.Picture.FadeTo(1, HighlightAnimations.Seconds).AwaitCompletion(ct) : base.BringBack(card, ct);

    /// <summary>The pile becomes one large coin, which bursts into small ones. These fly to the balance while it counts up.</summary>
    public override async Task AnimatePurchase(CancellationToken ct)
    {
        number.FadeTo(0, PopSeconds);
        await coins.ScaleTo(0, PopSeconds).With(Ease.InBack).AwaitCompletion(ct);
        // One small coin for each coin bought, up to the limit: 25 give 25, 500 give 60. ToList
        // throws them at once, and only once, while the large coin grows.
        var burst = Enumerable.Range(0, Math.Min(amount, MostCoins)).Select(_ => Throw()).ToList();
        await large.ScaleIn(duration: PopSeconds).AwaitCompletion(ct);
        // Both end together: the count starts after 0.5 s and is given 1 s, the flight starts
        // after 1 s and takes 0.5 s.
        await Task.WhenAll(CountUp(ct), Gather(burst, ct));
    }

    protected override void Created()
    {
        // The pile stands in the middle, as on the card.
        Object.Size = new Vector2(PileWidth);
        coins.Add(new Sprite { Artwork = CoinPiles.Of(tier) });
        Object.With(coins.Centred(), number.At(Align.Centre, 0, (coins.Height / 2) + 48), large, sparkles);
    }

    protected override void Activated()
    {
        wallet = StoreWalletComponent.Instance;
        wallet?.FreezeAddition();
    }

    protected override void Deactivated() => wallet?.UnFreezeAddition();

    private SceneObject Throw()
    {
        var (sin, cos) = MathF.SinCos(Random.Shared.NextSingle() * MathF.Tau);
        var coin = Coins.Coin(CoinSize).Centred();
        coin.Parent = Object;
        // Any direction, 140 to 260 from the centre; a random 0.5 gives 200.
        coin.GlideTo(new Vector2(cos, sin) * (140 + (Random.Shared.NextSingle() * 120)), PopSeconds * 2).With(Ease.OutCubic);
        return coin;
    }

    private async Task CountUp(CancellationToken ct)
    {
        await Clock.FrameDelay(PopSeconds, ct);
        await (wallet?.PlayAddition(TimeSpan.FromSeconds(CountSeconds), ct) ?? Task.CompletedTask);
    }

    private async Task Gather(List<SceneObject> burst, CancellationToken ct)
    {
        await Clock.FrameDelay(CountSeconds, ct);
        // Read only after the wait, so the coins head for where the balance is by then.
        var target = wallet?.Position ?? Object.WorldPosition;
        await Task.WhenAll(burst.Select(coin =>
        {
            coin.ScaleTo(0.2f, GatherSeconds).With(Ease.InSine);
            return coin.FlyTo(target, GatherSeconds).With(Ease.InSine).AwaitCompletion(ct);
        }));
        burst.ForEach(coin => coin.Destroy());
    }
}
