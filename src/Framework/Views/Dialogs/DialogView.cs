using System.Globalization;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>The general message dialog. It takes one answer, and returns it after it has closed.</summary>
public sealed partial class DialogView : ModalScreen, IDataView<DialogData>, IDataView<TimeSpan>
{
    public const string BtnOk = "btn.ok";
    public const string BtnCancel = "btn.cancel";
    public const string BtnYes = "btn.yes";
    public const string BtnNo = "btn.no";

    private const string LblCountdown = "view.message_dialog.countdown";
    private const float ContentWidth = 424;

    private readonly TaskCompletionSource gone = new();
    private readonly TaskCompletionSource<DialogResult> answer = new();

    /// <summary>All buttons with an answer, the main ones first.</summary>
    private readonly List<(Button Button, ButtonInfo Info)> buttons = [];
    private TaskCompletionSource<DialogResult> pressed = new();
    private DialogData data = new();
    private readonly SceneObject panel = Window(ContentWidth + (2 * Padding));
    private Label? countdown;
    private Toggle? toggle;
    private Button? closeButton;
    private Button? tertiaryButton;

    public override string DisplayName => "MessageDialog";

    /// <summary>Ends when the dialog has closed: with its answer, or cancelled if there was none.</summary>
    public Task<DialogResult> Answer => answer.Task;

    /// <summary>The answer that was given, also while the dialog is still closing. Null if there is none.</summary>
    internal DialogResult? Chosen { get; private set; }

    /// <summary>Ends when the dialog has closed, before <see cref="Answer"/> does.</summary>
    internal Task Gone => gone.Task;

    protected override bool StaysAbovePages => true;

    protected override Button? WayOut => closeButton
        ?? (Declines(data.BackgroundPressResult) ? Backdrop : buttons.Find(button => Declines(button.Info.Result)).Button)
        ?? (buttons is [{ Info.Result: DialogResult.Ok } onlyRead] ? onlyRead.Button : null);

    public void SetData(DialogData data)
    {
        this.data = data;
        if (data.Orientation != DialogOrientation.Any)
            new OrientationLock { ScreenOrientation = Held(data.Orientation) }.UpdateOrientation();
        panel.DestroyChildren();
        buttons.Clear();
        (countdown, closeButton, tertiaryButton) = (null, null, null);
        panel.With(Content());
        // The toggle may enable and disable buttons, so they need its first state.
        data.OnToggle?.Invoke(this, toggle!.IsOn);
    }

    /// <summary>Shows the whole seconds that are left before the dialog closes.</summary>
    public void SetData(TimeSpan remaining) =>
        countdown?.Text = LblCountdown.LocaliseAndFormat(MathF.Round((float)remaining.TotalSeconds).ToString(CultureInfo.InvariantCulture));

    /// <summary>
    /// Waits for the next press of a button, or beside the panel. A press beside the panel closes the dialog only if it has an answer.
    /// </summary>
    public Task<DialogResult> SelectResult(CancellationToken ct) => pressed.Task.WaitAsync(ct);

    /// <summary>Closes the dialog for a newer one. If the user has answered already, that answer stays.</summary>
    public void CloseAndCancel() => CloseDialog(DialogResult.Cancel);

    public Button? GetMainButtonWithResult(DialogResult result) => MainButtons.FirstOrDefault(button => button.Info.Result == result).Button;

    public Button? GetTertiaryButton() => tertiaryButton;

    protected override SceneObject BuildPanel() => panel;

    protected override void Created()
    {
        base.Created();
        Backdrop.Clicked += () =>
        {
            TellPress(data.BackgroundPressResult ?? DialogResult.Other);
            if (data.BackgroundPressResult is { } result)
                CloseDialog(result);
        };
        View.OnVisualHide += () =>
        {
            // A page that was opened later has replaced this dialog, so the answer is "cancel".
            if (View.IsCovered)
            {
                Chosen ??= DialogResult.Cancel;
                TellPress(DialogResult.Cancel);
            }
        };
        View.OnVisualHideComplete += _ => End();
    }

    protected override void Destroyed()
    {
        base.Destroyed();
        End();
    }

    private IEnumerable<(Button Button, ButtonInfo Info)> MainButtons => buttons.Take(data.MainButtons.Count);

    private static bool Declines(DialogResult? result) => result is DialogResult.No or DialogResult.Cancel;

    private static DeviceOrientation Held(DialogOrientation orientation) =>
        orientation == DialogOrientation.Portrait ? DeviceOrientation.Portrait : DeviceOrientation.LandscapeLeft;

    private IEnumerable<SceneObject> Content()
    {
        if (data.HasLogo)
            yield return Icon(Icons.Spade, Theme.Accent, 44);
        if (!string.IsNullOrEmpty(data.Title) || data.ClosePressResult is not null)
            yield return TitleLine();
        if (!string.IsNullOrEmpty(data.Message))
            yield return Scroll(Text(TextStyle.Body with { Color = Theme.TextQuiet }, data.Message).Width(ContentWidth)).GrowWidth();
        if (data.UseCountdown)
            yield return countdown = Text(TextStyle.Strong with { Color = Theme.Accent }, "");
        if (data.OnToggle is not null)
            yield return ToggleLine(data.OnToggle).ShownIf(!string.IsNullOrEmpty(data.ToggleText));
        if (data.MainButtonType != MainButtonType.None && data.MainButtons.Count > 0)
            yield return MainRow();
        if (data.SecondaryButton is { } secondary)
            yield return DialogButton(secondary, ButtonStyle.Plain).GrowWidth();
        if (data.TertiaryButton is { } tertiary)
            yield return tertiaryButton = DialogButton(tertiary, ButtonStyle.Quiet).GrowWidth();
        if (!string.IsNullOrEmpty(data.FootnoteText))
            yield return Text(TextStyle.Note, data.FootnoteText);
    }

    private SceneObject TitleLine()
    {
        var line = Row().GrowWidth().With(Text(TextStyle.Title, data.Title ?? ""));
        if (data.ClosePressResult is { } result)
        {
            closeButton = Button(Icons.Close);
            closeButton.Clicked += () => CloseDialog(result);
            line.With(closeButton);
        }
        return line;
    }

    private SceneObject ToggleLine(Action<DialogView, bool> onToggle)
    {
        toggle = Switch(toggle?.IsOn == true);
        toggle.Changed += on => onToggle(this, on);
        return Row().GrowWidth().With(Text(TextStyle.Body, data.ToggleText ?? ""), toggle);
    }

    private SceneObject MainRow()
    {
        var isChoice = data.MainButtonType == MainButtonType.Choice;
        var made = data.MainButtons.Select(info => DialogButton(
            info,
            info.Warns ? ButtonStyle.Warning
            : info == data.MainButtons[^1] ? ButtonStyle.Primary
            : isChoice ? ButtonStyle.Quiet
            : ButtonStyle.Plain)).ToList();
        var padding = new Insets(0, 14, 0, 0);
        var row = Row(padding: padding, align: Align.Right).With(made.Select(button => button.Object));
        row.LayoutNow();
        // Buttons that are too wide for one row are placed one below the other.
        if (!isChoice || row.Width > ContentWidth)
            row = Column(10, padding).With(made.Select(button => button.GrowWidth().Object));
        return row.GrowWidth();
    }

    private Button DialogButton(ButtonInfo info, ButtonStyle style)
    {
        var button = Button(string.IsNullOrEmpty(info.Label) ? BtnOk : info.Label, style);
        buttons.Add((button, info));
        button.Clicked += () =>
        {
            TellPress(info.Result);
            CloseDialog(info.Result);
        };
        return button;
    }

    private void TellPress(DialogResult result)
    {
        var waiting = pressed;
        pressed = new TaskCompletionSource<DialogResult>();
        waiting.TrySetResult(result);
    }

    private static Label Text(TextStyle style, string text)
    {
        var label = Label(style).GrowWidth();
        label.Text = text;
        return label;
    }

    private void CloseDialog(DialogResult result)
    {
        if (Chosen is not null)
            return;
        Chosen = result;
        View.Close();
    }

    private void End()
    {
        gone.TrySetResult();
        if (Chosen is { } result)
            answer.TrySetResult(result);
        else
            answer.TrySetCanceled();
        pressed.TrySetCanceled();
    }
}
