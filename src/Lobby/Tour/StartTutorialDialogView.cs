using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Asks whether the user wants to be shown around.</summary>
public sealed class StartTutorialDialogView : ModalScreen
{
    private const string Texts = "view.start_tutorial_dialog.";

    private readonly Button start = Button($"{Texts}start", ButtonStyle.Primary);
    private readonly Button skip = Button($"{Texts}skip", ButtonStyle.Quiet);

    public override string DisplayName => "StartTutorialDialogView";

    protected override Button WayOut => skip;

    public Task SelectStart(CancellationToken ct) => start.Select(ct);

    public Task SelectSkip(CancellationToken ct) => skip.Select(ct);

    protected override SceneObject BuildPanel()
    {
        View.OnVisualShowComplete += () => GameLoop.Current.Keys.SetFocus(start);
        return Window(480).With(
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            Label(TextStyle.Body with { Color = Theme.TextQuiet }, $"{Texts}body").GrowWidth(),
            Row(padding: new Insets(0, 14, 0, 0), align: Align.Right).GrowWidth().With(skip, start));
    }
}
