using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>A question of the game itself, on a plate in the middle of the table, with its answers below. The cards stay in sight.</summary>
public abstract class QuestionPanel : Component
{
    private readonly Label titleLabel = Label(TextStyle.Subtitle, align: Align.Centre).OnOneLine();
    private readonly UiItem item = new();
    private readonly PressBlocker blocker = new();

    /// <summary>For a narrow place beside the cards, where words take several lines and the answers lie below each other.</summary>
    public float? Width { get; init; }

    /// <summary>In the player's language already; names in it are escaped.</summary>
    protected string Title { set => titleLabel.Text = value; }

    public Task Show(CancellationToken ct) => item.Show(ct);

    public Task Hide(CancellationToken ct) => item.Hide(ct);

    public void ShowInstant() => item.SetInstantVisibility(true);

    public void HideInstant() => item.SetInstantVisibility(false);

    protected abstract SceneObject BuildAnswers();

    /// <summary>Shows the question until it is answered or taken back.</summary>
    protected async Task<T> Ask<T>(Func<CancellationToken, Task<T>> select, CancellationToken ct)
    {
        // It may still be going with the question before it.
        blocker.Renew();
        Show(ct).Forget();
        try
        {
            return await select(ct);
        }
        finally
        {
            Hide(CancellationToken.None).Forget();
        }
    }

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 16, Padding = new Insets(28, 20), Alignment = Align.Upper });
        Object.Add(new FitContent());
        Object.Add(new Box { Fill = Theme.Plate.Fade(0.94f), Radius = 22, Shadow = Shadow.High });
        Object.Add(blocker);
        Object.Centred().With(titleLabel, BuildAnswers(), CountdownBar.OnPlate(margin: 28, height: 8));
        if (Width is { } width)
        {
            Object.Get<Column>()!.Padding = new Insets(12, 16);
            Object.Width(width).With(titleLabel.GrowWidth());
            titleLabel.Wraps = true;
        }
        item.UiAnimation = UiAnimation.PopUp(Object);
        Object.Add(item).SetInstantVisibility(true);
    }
}
