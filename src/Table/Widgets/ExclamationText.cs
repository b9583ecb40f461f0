using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Widgets;

/// <summary>A few large words in the middle of the table, such as after a round. They disappear by themselves, or with a tap.</summary>
public sealed class ExclamationText : Component
{
    private const float FontSize = 46;

    /// <summary>The most width of the text, so that the window has room on both sides. A longer text gets smaller letters.</summary>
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

    /// <summary>Shows a text, which is already in the player's language, and ends when it has disappeared.</summary>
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
        // The banner lies below the piles in the middle, and above the hand.
        var plate = Bar(Theme.Plate.Fade(0.94f), radius: 32, padding: new Insets(64, 22)).At(Align.Centre, 0, -85).With(words);
        plate.Get<Box>()!.Shadow = Shadow.High;
        Object.With(plate);
        plate.Add(close);
        plate.Add(banner);
        HideInstant();
    }
}

/// <summary>The texts after a game. One of each list is picked at random.</summary>
public static class ExclamationTextConstants
{
    public static readonly IReadOnlyList<string> WinnerKeys = [.. Enumerable.Range(1, 5).Select(i => $"view.maingame.win_exclamation_{i}")];
    public static readonly IReadOnlyList<string> LoserKeys = [.. Enumerable.Range(1, 2).Select(i => $"view.maingame.lose_exclamation_{i}")];
}
