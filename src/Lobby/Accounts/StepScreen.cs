using Tavorin.Nimbrel.Engine.Tweens;
using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>One step on the way into an account: few words, and one thing to do. Enter goes on, and Escape goes back.</summary>
public abstract class StepScreen : WholeScreen
{
    private const float Width = 560;
    private const float ChangeSeconds = 0.5f;

    /// <summary>The size of the sign in the middle, such as a spinner or a tick.</summary>
    protected const float SignSize = 72;

    /// <summary>The panel with the step's texts, fields and buttons.</summary>
    private readonly SceneObject form = Panel(radius: 24, padding: 40, spacing: 20).Width(Width).Centred();

    private Tween? changing;

    /// <summary>
    /// Runs the work behind a press. The form can't be used meanwhile, and a failure is shown. Answers whether the work succeeded.
    /// If the wait is cancelled, the work goes on.
    /// </summary>
    public async Task<bool> Do(Func<Task> work, CancellationToken ct)
    {
        var worked = await form.DoAndTell(work).WaitAsync(ct);
        if (!worked && IsAlive)
            GameLoop.Current.Keys.SetFocus(First, byKey: true);
        return worked;
    }

    protected abstract IEnumerable<SceneObject> BuildForm();

    protected sealed override SceneObject Build() => Layer().With(form.With(BuildForm()));

    /// <summary>
    /// Changes parts of the form: they shrink, are changed while they can't be seen, and grow again. Before the step is on the screen, there is no
    /// animation.
    /// </summary>
    protected void Change(Action change, params IReadOnlyList<IScenePart> parts)
    {
        changing?.Complete();
        if (View.State != ViewState.Shown)
        {
            change();
            return;
        }
        var steps = new Sequence();
        SetInteractive(false);
        foreach (var part in parts)
            steps.Insert(0, part.ScaleTo(0, ChangeSeconds).With(Ease.InBack));
        steps.Call(() =>
        {
            change();
            SetInteractive(true);
        });
        foreach (var part in parts)
            steps.Insert(ChangeSeconds, part.ScaleTo(1, ChangeSeconds).With(Ease.OutBack));
        changing = steps;

        void SetInteractive(bool interactive)
        {
            foreach (var part in parts)
                part.Object.Interactive = interactive;
        }
    }

    /// <summary>The row of buttons at the lower edge: back on the left, and the usual choice on the right.</summary>
    protected static SceneObject Ways(params IEnumerable<SceneObject> buttons) =>
        Row(padding: new Insets(-ButtonMargin, 12, 0, 0)).GrowWidth().With(buttons);

    /// <summary>The sign that something has worked.</summary>
    protected static SceneObject Tick()
    {
        var sign = new SceneObject("done") { Size = new(SignSize) };
        sign.Add(new Box { Fill = Theme.Agree, Radius = SignSize / 2 });
        return sign.With(Icon(Icons.Check, size: SignSize / 2).Centred());
    }
}
