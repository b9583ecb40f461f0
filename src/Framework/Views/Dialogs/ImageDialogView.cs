/*
 * Describes and shows a dialog with a picture, whose content is built anew from each
 * ImageDialogData. SetData empties the panel and lets Content fill it. On the way, Content records
 * each button with its answer in the list of choices, which Select waits on and WayOut searches
 * for Escape. SetData must therefore run before Select, and a Select that is already waiting
 * doesn't learn of buttons made later. Select only answers; it doesn't close the dialog.
 */
using QorvCommons.Async.Runtime.Flow;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>The content and the answers of an image dialog. It is made like <see cref="DialogData"/>.</summary>
public sealed record ImageDialogData(Picture Image)
{
    public string Title { get; init; } = "";

    public string Message { get; init; } = "";

    public ButtonInfo? MainButton { get; init; }

    public ButtonInfo? SecondaryButton { get; init; }

    public ButtonInfo? TertiaryButton { get; init; }

    public DialogResult? ClosePressResult { get; init; }

    /// <summary>Whether the dialog only informs. Escape then presses the main button.</summary>
    public bool IsOnlyToRead { get; init; }

    public static ImageDialogData Create(Picture image) => new(image);

    /// <summary>
    /// This method and those below return a changed copy, so the result must be used. A second call
    /// for the same button replaces the first: two calls of AndSingleButton leave only the later
    /// label and result.
    /// </summary>
    public ImageDialogData WithTitleAndMessage(string title, string message) => this with { Title = title, Message = message };

    public ImageDialogData AndSingleButton(string label, DialogResult result) => this with { MainButton = new(label, result) };

    public ImageDialogData AndSecondaryButton(string label, DialogResult result) => this with { SecondaryButton = new(label, result) };

    public ImageDialogData AndTertiaryButton(string label, DialogResult result) => this with { TertiaryButton = new(label, result) };

    public ImageDialogData AndCloseButton(DialogResult result) => this with { ClosePressResult = result };
}

/// <summary>A dialog with a picture, a title and a text that may be long, for news, offers and greetings.</summary>
public sealed class ImageDialogView : ModalScreen
{
    private const float PanelWidth = 560;
    private const float HighestPicture = 260;

    private readonly List<(Button Button, DialogResult Result)> choices = [];
    private ScrollArea? text;
    private Button? closeButton;
    private bool isOnlyToRead;

    protected override bool StaysAbovePages => true;

    /// <summary>
    /// The close button goes first, then the first choice that declines, then, if the dialog only
    /// informs, the first choice. With Yes as main and No as secondary button, Escape presses No.
    /// Find gives an empty pair if nothing matches, so its Button is null and the search goes on;
    /// if all three fail, Escape does nothing.
    /// </summary>
    protected override Button? WayOut => closeButton
        ?? choices.Find(choice => choice.Result is DialogResult.No or DialogResult.Cancel).Button
        ?? (isOnlyToRead ? choices.FirstOrDefault().Button : null);

    public void SetData(ImageDialogData data)
    {
        // Build puts the backdrop first and the panel last in the same parent, so the last child
        // is the panel. Another child added behind it would be emptied instead.
        var panel = Backdrop.Object.Parent!.Children[^1];
        panel.DestroyChildren();
        choices.Clear();
        (closeButton, isOnlyToRead) = (null, data.IsOnlyToRead);
        // Content is an iterator: it fills the choices, the text and the close button only while
        // its items are read here. The old values must be cleared before this, and the scroll area
        // can be moved only after it.
        panel.With(Content(data));
        panel.LayoutNow();
        ScrollToTop();
    }

    public void ScrollToTop() => text?.Position = System.Numerics.Vector2.One;

    /// <summary>
    /// Waits for the first press of a button. If the dialog has no buttons, it waits until it is cancelled, and
    /// answers "cancel". It also answers "cancel" if a page takes the dialog's place.
    /// </summary>
    public Task<DialogResult> Select(CancellationToken ct)
    {
        var group = AsyncFlow.Together<DialogResult>();
        foreach (var (button, result) in choices)
            group.Add(button.Select, () => result);
        if (choices.Count == 0)
            group.Add(AsyncUtil.Infinite, () => DialogResult.Cancel);
        return group.Add(SelectGone, () => DialogResult.Cancel).AwaitAny(ct);
    }

    protected override SceneObject BuildPanel() => Window(PanelWidth);

    private IEnumerable<SceneObject> Content(ImageDialogData data)
    {
        // The smaller scale wins, so neither limit is passed. The width is 560 - 2 * 28 = 504. A
        // picture of 1000 by 1000 gets min(0.504, 0.26) and becomes 260 by 260; one of 252 by 100
        // gets min(2, 2.6) and grows to 504 by 200.
        var width = PanelWidth - (2 * Padding);
        // A tall picture is shown completely, in the middle.
        var scale = MathF.Min(width / data.Image.Width, HighestPicture / data.Image.Height);
        yield return Row(align: Align.Centre).GrowWidth().With(
            Image(data.Image, ImageFit.Cover, radius: 14).Size(scale * data.Image.Width, scale * data.Image.Height));
        if (data.ClosePressResult is { } close)
        {
            var corner = Button(Icons.Close, ButtonStyle.Plate).At(Align.UpperRight, -Padding - 12, -Padding - 12);
            yield return closeButton = Choice(corner.Floating(), close);
        }

        var title = Label(TextStyle.Title);
        title.Text = data.Title;
        yield return title;

        var message = Label(TextStyle.Body with { Color = Theme.TextQuiet }).Width(width);
        message.Text = data.Message;
        text = Scroll(message).GrowWidth();
        yield return text;

        (ButtonInfo? Info, ButtonStyle Style)[] offered =
            [(data.MainButton, ButtonStyle.Primary), (data.SecondaryButton, ButtonStyle.Plain), (data.TertiaryButton, ButtonStyle.Quiet)];
        // DialogButton also records a choice, so ToArray runs the query just once. Without it,
        // reading the query again would make and record the buttons a second time.
        var buttons = offered.Where(button => button.Info is not null).Select(button => DialogButton(button.Info!, button.Style).Object).ToArray();
        if (buttons.Length > 0)
            yield return Column(padding: new Insets(0, 10, 0, 0)).GrowWidth().With(buttons);
    }

    private Button DialogButton(ButtonInfo info, ButtonStyle style)
    {
        var label = string.IsNullOrEmpty(info.Label) ? DialogView.BtnOk : info.Label;
        return Choice(Button(label, style).GrowWidth(), info.Result);
    }

    /// <summary>
    /// Links a button to its answer. A button that doesn't pass through here is not waited for by
    /// Select. The order of calls counts too, as WayOut takes the first match.
    /// </summary>
    private Button Choice(Button button, DialogResult result)
    {
        choices.Add((button, result));
        return button;
    }
}
