using Tavorin.Nimbrel.Views;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Accounts;

/// <summary>
/// One step on the way into the app: few words, and one thing to do. What comes next has the keys, Enter goes on and Escape goes back.
/// </summary>
public abstract class StepScreen : WholeScreen
{
    private const float Width = 560;

    /// <summary>Of what tells in the middle how it stands.</summary>
    protected const float SignSize = 72;

    /// <summary>All that there is to read and to press.</summary>
    private readonly SceneObject form = Panel(radius: 24, padding: 40, spacing: 20).Width(Width).Centred();

    /// <summary>
    /// Does what a press has asked for, while nothing else here can be pressed, and shows its failure. Answers whether it worked.
    /// Who has left doesn't wait for it, but it is finished.
    /// </summary>
    public async Task<bool> Do(Func<Task> work, CancellationToken ct)
    {
        var worked = await form.DoAndTell(work).WaitAsync(ct);
        if (!worked && IsAlive)
            GameLoop.Current.Keys.SetFocus(First);
        return worked;
    }

    protected abstract IEnumerable<SceneObject> BuildForm();

    protected sealed override SceneObject Build() => Layer().With(form.With(BuildForm()));

    /// <summary>The ways on, at the lower edge: back on the left, and on the right what most people want.</summary>
    protected static SceneObject Ways(params IEnumerable<SceneObject> buttons) =>
        Row(padding: new Insets(0, 12, 0, 0)).GrowWidth().With(buttons);

    /// <summary>The sign that something has worked.</summary>
    protected static SceneObject Tick()
    {
        var sign = new SceneObject("done") { Size = new(SignSize) };
        sign.Add(new Box { Fill = Theme.Agree, Radius = SignSize / 2 });
        return sign.With(Icon(Icons.Check, size: SignSize / 2).Centred());
    }
}
