/*
 * Asks for a line of text and hides OK while the text isn't accepted. Created connects the field
 * to the OK button and to the test, and SetData brings the texts and the test itself. Select and
 * SelectCancel are separate waits, so a caller who wants to notice both answers must wait for
 * both. Neither closes the dialog.
 */
using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>A dialog that asks for one line of text.</summary>
public sealed class InputFieldView : ModalScreen, IDataView<InputFieldView.Data>, ITestCases
{
    private readonly Label title = Label(TextStyle.Title);
    private readonly Label message = Label(TextStyle.Body with { Color = Theme.TextQuiet });
    private readonly TextField input = Field().GrowWidth();
    private readonly Button okButton = Button("btn.ok", ButtonStyle.Primary);
    private readonly Button cancelButton = Button("btn.cancel", ButtonStyle.Quiet);

    /// <summary>
    /// Accepts everything until SetData brings the caller's test, so a change of the text before
    /// that finds a test to call.
    /// </summary>
    private Func<string, bool> accepts = _ => true;

    public static IReadOnlyList<TestCase> TestCases =>
        [new TestCase<Data>("link", new Data("Where to?", "Paste the link that you were given.", "Go there", "Link"))];

    protected override bool StaysAbovePages => true;

    protected override Button? WayOut => cancelButton;

    public void SetData(Data data)
    {
        title.Text = data.Title;
        message.Text = data.Message;
        input.Placeholder = data.PlaceholderText.Localise();
        okButton.SetText(data.OkButtonText);
        accepts = data.Accepts;
        // Changed reports only later edits, so the text already in the field is tested here, after
        // the new test is stored. If Accepts wants at least one character, an empty field hides OK
        // from the start.
        ShowWhetherUseful(input.Text);
        GameLoop.Current.Keys.SetFocus(input);
    }

    /// <summary>Waits for OK or Enter, and answers the text.</summary>
    public async Task<string> Select(CancellationToken ct)
    {
        await okButton.Select(ct);
        return input.Text;
    }

    public Task SelectCancel(CancellationToken ct) => cancelButton.Select(ct);

    protected override void Created()
    {
        base.Created();
        input.SubmitsWith(okButton);
        // Connected here and not in SetData, where each further call would add the handler once
        // more.
        input.Changed += ShowWhetherUseful;
    }

    protected override SceneObject BuildPanel() => Window(480).With(
        title, message, input, Row(padding: new Insets(0, 14, 0, 0), align: Align.Right).GrowWidth().With(cancelButton, okButton));

    private void ShowWhetherUseful(string text) => okButton.ShownIf(accepts(text));

    public sealed record Data(string Title, string Message, string OkButtonText, string PlaceholderText)
    {
        /// <summary>Tests a text. While it answers false, the OK button is hidden.</summary>
        public Func<string, bool> Accepts { get; init; } = _ => true;
    }
}
