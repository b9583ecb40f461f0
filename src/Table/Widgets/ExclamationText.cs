using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>A few large words on the table when something was decided. They go by themselves, or with a tap.</summary>
public sealed class ExclamationText : Component
{
    private const float FontSize = 46;

    /// <summary>A line that long leaves room at both sides of the window; with a long name in it, it gets smaller letters.</summary>
    private const float LongestLine = 1000;

    private readonly Label words =
        Label(TextStyle.Page with { Size = FontSize, Weight = FontWeight.ExtraBold, Color = Theme.Accent }).OnOneLine();

    private readonly Button close = new();
    private readonly UiItem banner = new()
    {
        UiAnimation = new UiJoinedAnimation(
            UiAnimation.Fade(0.25f), UiAnimation.Scale(hidden: 1.15f).Lasting(0.25f, Ease.OutCubic)),
    };

    public bool IsShowing => banner.Visible;

    /// <summary>Shows a text that is in the player's language already, and ends when it has gone.</summary>
    public async Task StartExclamation(string text, CancellationToken ct, float autoCloseTime = 2)
    {
        (words.Text, words.FontSize) = (text, FontSize);
        words.FontSize *= MathF.Min(1, LongestLine / words.TextSize.X);
        try
        {
            await banner.Show(ct);
            await AsyncFlow.Together()
                .Add(cancelled => Clock.FrameDelay(autoCloseTime, cancelled))
                .Add(cancelled => AsyncUtil.SelectButton(close, cancelled))
                .AwaitAny(ct);
            await banner.Hide(ct);
        }
        finally
        {
            HideInstant();
        }
    }

    public void HideInstant() => banner.SetInstantVisibility(false);

    protected override void Created()
    {
        // Below the piles in the middle, and above the cards in the hand.
        var plate = Bar(Theme.Plate.Fade(0.94f), radius: 32, padding: new Insets(64, 22)).At(Align.Centre, 0, -85).With(words);
        plate.Get<Box>()!.Shadow = Shadow.High;
        Object.With(plate);
        plate.Add(close);
        plate.Add(banner);
        HideInstant();
    }
}

/// <summary>What is said after a game; one of each list is picked.</summary>
public static class ExclamationTextConstants
{
    public static readonly IReadOnlyList<string> WinnerKeys = [.. Enumerable.Range(1, 5).Select(i => $"view.maingame.win_exclamation_{i}")];
    public static readonly IReadOnlyList<string> LoserKeys = [.. Enumerable.Range(1, 2).Select(i => $"view.maingame.lose_exclamation_{i}")];
}
