/*
 * Builds a small window with a title, a text and two buttons, and lets the caller wait for either
 * button. It makes no decision itself: SelectStart and SelectSkip each wait on their own button,
 * so the caller has to await both side by side to learn the choice. The title and the buttons have
 * fixed text keys, while SetData takes a body that is already localised.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Tour;

/// <summary>Asks whether the user wants to be shown around.</summary>
public sealed class StartTutorialDialogView : ModalScreen, IDataView<StartTutorialDialogView.Data>, ITestCases
{
    private const string Texts = "view.start_tutorial_dialog.";

    private readonly Label body = Label(TextStyle.Body with { Color = Theme.TextQuiet }).GrowWidth();
    private readonly Button start = Button($"{Texts}start", ButtonStyle.Primary);
    private readonly Button skip = Button($"{Texts}skip", ButtonStyle.Quiet);

    /// <summary>
    /// The texts are looked up inside lambdas, so reading this list does not localise anything yet.
    /// </summary>
    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TextTestCase<Data>("standard", () => new($"{Texts}body".Localise())),
        new TextTestCase<Data>("alone", () => new($"{Texts}body.alone".Localise())),
    ];

    public override string DisplayName => "StartTutorialDialogView";

    /// <summary>
    /// The same button that SelectSkip waits on.
    /// </summary>
    protected override Button WayOut => skip;

    public void SetData(Data data) => body.Text = data.Body;

    public Task SelectStart(CancellationToken ct) => start.Select(ct);

    public Task SelectSkip(CancellationToken ct) => skip.Select(ct);

    protected override SceneObject BuildPanel()
    {
        return Window(480).With(
            Label(TextStyle.Title, $"{Texts}title").GrowWidth(),
            body,
            Row(padding: new Insets(0, 14, 0, 0), align: Align.Right).GrowWidth().With(skip, start));
    }

    /// <summary>The localised text about the tour.</summary>
    public sealed record Data(string Body);
}
