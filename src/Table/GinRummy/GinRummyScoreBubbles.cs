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

    /// <summary>The distance between the middles of two bubbles that touch.</summary>
    private const float Touching = ScoreBubble.Size - 0.5f;

    /// <summary>How flat the deadwood of both players becomes while it merges.</summary>
    private const float Squashed = 0.3f;

    private readonly ScoreBubble topBubble = Bubble("top", new(0, 58));
    private readonly ScoreBubble bottomBubble = Bubble("bottom", new(0, -58));
    private readonly ScoreBubble middleBubble = Bubble("middle", new(0, 0));
    private readonly ScoreBubble sideBubble = Bubble("side", new(-150, 0));

    private IEnumerable<ScoreBubble> All => [middleBubble, topBubble, bottomBubble, sideBubble];

    /// <summary>Shows the deadwood of the local player below, that of the opponent above, and then the difference in the middle.</summary>
    public async Task ShowScore(ScoreBubbleData bottom, ScoreBubbleData top, ScoreBubbleData middle, CancellationToken ct)
    {
        foreach (var bubble in All)
            bubble.Reset();
        await Task.WhenAll(bottomBubble.Show(bottom, ct), topBubble.Show(top, ct));
        await Move([(topBubble, new(0, Touching / 2), Vector2.One), (bottomBubble, new(0, -Touching / 2), Vector2.One)], ct);
        await Move([(topBubble, Vector2.Zero, new(1, Squashed)), (bottomBubble, Vector2.Zero, new(1, Squashed))], ct);
        topBubble.HideInstant();
        bottomBubble.HideInstant();
        await middleBubble.Show(middle, ct);
    }

    /// <summary>Adds a bonus. Both numbers shrink to a line, and the sum springs up in the middle.</summary>
    public async Task AddScore(ScoreBubbleData side, int middleScore, CancellationToken ct)
    {
        await sideBubble.Show(side, ct);
        await Move([(sideBubble, new(-Touching, 0), Vector2.One)], ct);
        await Move([(sideBubble, Vector2.Zero, new(0, 1)), (middleBubble, Vector2.Zero, new(0, 1))], ct);
        sideBubble.HideInstant();
        await middleBubble.SpringBack(middleScore, ct);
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

    private static Task Move(IEnumerable<(ScoreBubble Bubble, Vector2 To, Vector2 Scale)> moves, CancellationToken ct) => Task.WhenAll(
        moves.Select(move => new Sequence()
            .Append(move.Bubble.GlideTo(move.To, MoveSeconds))
            .Join(move.Bubble.ScaleTo(move.Scale, MoveSeconds))
            .Ended(ct)));
}

/// <summary>A number in a coloured disc.</summary>
/// <param name="place">The place where it appears, seen from the middle of all bubbles.</param>
public sealed class ScoreBubble(Vector2 place) : Component
{
    public const float Size = 92;

    private const double SpringSeconds = 0.3;

    private readonly Label lblScore =
        Label(TextStyle.Page with { Size = 34, Weight = FontWeight.ExtraBold, Color = Theme.Ink }, align: Align.Centre).OnOneLine();

    private readonly Box imgBackground = new() { Radius = Size / 2, Shadow = Shadow.High };
    private readonly UiItem uiItem = new() { UiAnimation = UiAnimation.Fade(0.2f) };

    public Task Show(ScoreBubbleData data, CancellationToken ct)
    {
        lblScore.Text = data.Score.ToText();
        imgBackground.Fill = data.Color;
        return uiItem.Show(ct);
    }

    /// <summary>Returns a squashed bubble to its size, with a new number.</summary>
    public Task SpringBack(int score, CancellationToken ct)
    {
        lblScore.Text = score.ToText();
        return this.ScaleTo(1, SpringSeconds).With(Ease.OutBack).Ended(ct);
    }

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
