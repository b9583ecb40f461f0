using System.Globalization;
using System.Numerics;
using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.UI.Animation;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.GinRummy;

/// <summary>The number in a bubble, and its colour.</summary>
public readonly record struct ScoreBubbleData(int Score, Color Color);

/// <summary>
/// Shows how the points of a round are made up. The deadwood of both players merges into the difference, a bonus
/// is added, and the sum flies to the winner.
/// </summary>
public sealed class GinRummyScoreBubbles : Component
{
    private const double MoveSeconds = 0.3;

    /// <summary>How flat two bubbles become while they merge into one.</summary>
    private const float Squashed = 0.3f;

    private readonly ScoreBubble topBubble = Bubble("top", new(0, 51));
    private readonly ScoreBubble bottomBubble = Bubble("bottom", new(0, -51));
    private readonly ScoreBubble middleBubble = Bubble("middle", new(0, 0));
    private readonly ScoreBubble sideBubble = Bubble("side", new(-130, 0));

    private IEnumerable<ScoreBubble> All => [middleBubble, topBubble, bottomBubble, sideBubble];

    /// <summary>Shows the deadwood of the local player below, that of the opponent above, and then the difference in the middle.</summary>
    public async Task ShowScore(ScoreBubbleData bottom, ScoreBubbleData top, ScoreBubbleData middle, CancellationToken ct)
    {
        foreach (var bubble in All)
            bubble.Reset();
        await Task.WhenAll(bottomBubble.Show(bottom, ct), topBubble.Show(top, ct));
        await Clock.FrameDelay(MoveSeconds, ct);
        await Task.WhenAll(Melt(topBubble, ct), Melt(bottomBubble, ct));
        await middleBubble.Show(middle, ct);
    }

    public async Task AddScore(ScoreBubbleData side, int middleScore, CancellationToken ct)
    {
        await sideBubble.Show(side, ct);
        await Clock.FrameDelay(MoveSeconds, ct);
        await Melt(sideBubble, ct);
        middleBubble.SetScore(middleScore);
        await middleBubble.ScaleTo(1.25f, MoveSeconds / 2).BackAndForth(2).Ended(ct);
    }

    /// <summary>Moves the points to a place in the world, and hides them there.</summary>
    public async Task HideScore(Vector2 target, CancellationToken ct)
    {
        await middleBubble.FlyTo(target, MoveSeconds).Ended(ct);
        await middleBubble.Hide();
    }

    public void HideInstant()
    {
        foreach (var bubble in All)
            bubble.HideInstant();
    }

    protected override void Created() => Object.With(All.Select(bubble => bubble.Object));

    private static ScoreBubble Bubble(string name, Vector2 place) => new SceneObject(name).Add(new ScoreBubble(place));

    private async Task Melt(ScoreBubble bubble, CancellationToken ct)
    {
        await new Sequence()
            .Append(bubble.FlyTo(middleBubble.Object.WorldPosition, MoveSeconds))
            .Join(bubble.ScaleTo(Squashed, MoveSeconds))
            .Ended(ct);
        bubble.HideInstant();
    }
}

/// <summary>A number in a coloured disc.</summary>
/// <param name="place">The place where it appears, seen from the middle of all bubbles.</param>
public sealed class ScoreBubble(Vector2 place) : Component
{
    private const float Size = 92;

    private readonly Label lblScore =
        Label(TextStyle.Page with { Size = 34, Weight = FontWeight.ExtraBold, Color = Theme.Ink }, align: Align.Centre).OnOneLine();

    private readonly Box imgBackground = new() { Radius = Size / 2, Shadow = Shadow.High };
    private readonly UiItem uiItem = new() { UiAnimation = UiAnimation.Fade(0.2f) };

    public Task Show(ScoreBubbleData data, CancellationToken ct)
    {
        SetScore(data.Score);
        imgBackground.Fill = data.Color;
        return uiItem.Show(ct);
    }

    public void SetScore(int score) => lblScore.Text = score.ToString(CultureInfo.InvariantCulture);

    public Task Hide() => uiItem.Hide();

    public void HideInstant() => uiItem.SetInstantVisibility(false);

    /// <summary>Moves the bubble back to the place where it appears.</summary>
    public void Reset() => (Object.Offset, Object.Scale) = (place, Vector2.One);

    protected override void Created()
    {
        Object.Size = new(Size, Size);
        Object.Add(imgBackground);
        Object.With(lblScore.Centred());
        Object.Add(uiItem);
        Reset();
        HideInstant();
    }
}
