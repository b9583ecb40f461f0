using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Zorvik.Table.Widgets;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>A question of the game, on a plate in the middle of the table, with the answers below. The cards stay visible.</summary>
public abstract class QuestionPanel : Component
{
    /// <summary>For so long after a press, another one may still be meant for what was there before the question.</summary>
    private const double SecondsAfterPress = 0.6;

    private readonly Label titleLabel = Label(TextStyle.Subtitle, align: Align.Centre).OnOneLine();
    private readonly UiItem item = new();
    private readonly PressBlocker blocker = new();

    /// <summary>
    /// The width of a plate beside the cards. Its text then takes several lines, and the answers lie below each
    /// other. Null for a plate in the middle.
    /// </summary>
    public float? Width { get; init; }

    /// <summary>The text of the question, in the player's language. Names in it have to be escaped.</summary>
    protected string Title { set => titleLabel.Text = value; }

    public Task Show(CancellationToken ct) => item.Show(ct);

    public Task Hide(CancellationToken ct) => item.Hide(ct);

    public void ShowInstant() => item.SetInstantVisibility(true);

    public void HideInstant() => item.SetInstantVisibility(false);

    protected abstract SceneObject BuildAnswers();

    /// <summary>Shows the question until it is answered or cancelled.</summary>
    protected async Task<T> Ask<T>(Func<CancellationToken, Task<T>> select, CancellationToken ct)
    {
        // The panel may still show the last question while it fades out, so a press now isn't meant for the new one.
        blocker.Renew();
        // Neither is the next Enter, if the last answer was given with the keyboard.
        var keys = GameLoop.Current.Keys;
        if (keys.Focus?.Object.FindAbove<QuestionPanel>() == this)
            keys.SetFocus(null);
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

    /// <summary>The same choice, which takes no second click that the player made in a hurry.</summary>
    protected static Func<CancellationToken, Task<T>> Unhurried<T>(Func<CancellationToken, Task<T>> select) => async ct =>
    {
        await Clock.FrameDelay(Math.Max(0, SecondsAfterPress - GameLoop.Current.Pointer.SecondsSincePress), ct);
        return await select(ct);
    };

    protected override void Created()
    {
        Object.Add(new Column { Spacing = 16, Padding = new Insets(28, 20), Alignment = Align.Upper });
        Object.Add(new FitContent());
        Object.Add(new Box { Fill = Theme.Plate.Fade(0.94f), Radius = 22, Shadow = Shadow.High });
        Object.Add(blocker);
        Object.Centred().With(titleLabel, BuildAnswers(), CountdownBar.OnPlate(margin: 28, height: 8));
        if (Width is { } width)
        {
            Object.Get<Column>()!.Padding = new Insets(8, 16);
            Object.Width(width).With(titleLabel.GrowWidth());
            titleLabel.Wraps = true;
        }
        item.UiAnimation = UiAnimation.PopUp(Object);
        Object.Add(item).SetInstantVisibility(true);
    }
}
