/*
 * Shows the panel for an error, which MessageDialogController opens when a journey fails.
 * ModalScreen's Build calls BuildPanel to place the fields in the window. SetData then fills those
 * same fields and styles the panel and the backdrop as full screen or framed. The caller waits on
 * SelectContinue and closes the view itself, as a press on the button only ends that wait.
 */
using QorvCommons.Async.Runtime.Flow;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>Shows an error, and an address for help. After a fatal error the app can't go on, so there is no button.</summary>
public sealed class ErrorDialogView : ModalScreen, IDataView<ErrorDialogView.Data>, ITestCases
{
    private const float FullScreenWidth = 600;
    private const float FramedWidth = 520;

    private readonly SceneObject panel = Window(FramedWidth);
    private readonly Label title = Label(TextStyle.Page, align: Align.Centre);
    private readonly Label error = Label(TextStyle.Body with { Color = Theme.TextQuiet, LineHeight = 1.3f }, align: Align.Centre);
    private readonly Button continueButton = Button("btn.ok", ButtonStyle.Primary);
    private readonly SceneObject buttons = Row(padding: new Insets(0, 14, 0, 0));

    public static IReadOnlyList<TestCase> TestCases =>
    [
        new TestCase<Data>("full-screen", Sample with { FullScreen = true }),
        new TestCase<Data>("framed", Sample),
        new TestCase<Data>("fatal", Sample with { IsFatal = true }),
    ];

    protected override bool StaysAbovePages => true;

    protected override Button? WayOut => continueButton;

    /// <summary>
    /// IsFatal is true by default in Data, so it is set to false here. Otherwise the first two test
    /// cases would show no button.
    /// </summary>
    private static Data Sample => new("Sorry about that", "Something didn’t work. Please try again in a moment.", IsFatal: false);

    public void SetData(Data data)
    {
        title.Text = data.Title;
        // Support is empty while no Contact is set; TrimEnd then removes the line break that would
        // be left under the message.
        error.Text = $"<b>{data.ExceptionMessage}</b>\n{MessageDialogController.Support}".TrimEnd();
        buttons.ShownIf(!data.IsFatal);
        panel.Width(data.FullScreen ? FullScreenWidth : FramedWidth);
        // In full screen the panel loses its fill and shadow, so the texts lie straight on the
        // backdrop. Both cases set all three values, so nothing of an earlier SetData remains.
        panel.Get<Box>()!.Fill = data.FullScreen ? Color.Clear : Theme.Surface;
        panel.Get<Box>()!.Shadow = data.FullScreen ? null : Shadow.High;
        Backdrop.Object.Get<Box>()!.Fill = data.FullScreen ? Theme.Night : Theme.Veil;
    }

    public Task SelectContinue(CancellationToken ct) => continueButton.Select(ct);

    protected override SceneObject BuildPanel()
    {
        panel.Get<Column>()!.Alignment = Align.Upper;
        return panel.With(Icon(Icons.Warning, Theme.Accent, 56), title, error, buttons.With(continueButton));
    }

    public sealed record Data(string Title, string ExceptionMessage, bool FullScreen = false, bool IsFatal = true);
}
