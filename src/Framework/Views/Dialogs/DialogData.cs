namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>The answers of all dialogs. <see cref="Other"/> is a press beside the panel, if the dialog has no answer for that.</summary>
public enum DialogResult
{
    Ok,
    Cancel,
    Yes,
    No,
    Continue,
    Other,
}

/// <summary>How the main buttons are arranged: those of a choice in one row, options one below the other.</summary>
public enum MainButtonType
{
    Choice,
    Option,
    None,
}

public enum DialogOrientation
{
    Any,
    Landscape,
    Portrait,
}

/// <summary>A button of a dialog. Without a label it reads "OK".</summary>
public sealed record ButtonInfo(string? Label = null, DialogResult Result = DialogResult.Ok)
{
    /// <summary>Whether a press destroys something.</summary>
    public bool Warns { get; init; }
}

/// <summary>
/// The content and the answers of a message dialog. It is made by a chain of calls that begins with
/// <see cref="Create"/>; each returns a new record. All texts are final, not keys.
/// </summary>
public sealed record DialogData
{
    public bool HasLogo { get; init; }

    public string? Title { get; init; }

    public string? Message { get; init; }

    public MainButtonType MainButtonType { get; init; }

    public IReadOnlyList<ButtonInfo> MainButtons { get; init; } = [];

    public ButtonInfo? SecondaryButton { get; init; }

    public ButtonInfo? TertiaryButton { get; init; }

    public bool UseCountdown { get; init; }

    /// <summary>The answer of a press beside the panel. If it is null, such a press doesn't close the dialog.</summary>
    public DialogResult? BackgroundPressResult { get; init; }

    /// <summary>The answer of the close button. If it is null, there is no close button.</summary>
    public DialogResult? ClosePressResult { get; init; }

    /// <summary>Called with the toggle's state when the dialog is shown, and after every change.</summary>
    public Action<DialogView, bool>? OnToggle { get; init; }

    public string? ToggleText { get; init; }

    public string? FootnoteText { get; init; }

    public DialogOrientation Orientation { get; init; }

    public static DialogData Create() => new();

    public DialogData WithTitle(string title) => this with { Title = title };

    public DialogData WithMessage(string message) => this with { Message = message };

    public DialogData WithTitleAndMessage(string title, string message) => this with { Title = title, Message = message };

    public DialogData WithLogoTitleAndMessage(string title, string message) =>
        this with { HasLogo = true, Title = title, Message = message };

    /// <summary>Adds main buttons in one row. The one for "no" comes first.</summary>
    public DialogData AndChoiceButtons(params ButtonInfo[] buttons) =>
        this with { MainButtonType = MainButtonType.Choice, MainButtons = buttons };

    public DialogData AndOptionButtons(params ButtonInfo[] buttons) =>
        this with { MainButtonType = MainButtonType.Option, MainButtons = buttons };

    public DialogData AndNoButtons() => this with { MainButtonType = MainButtonType.None, MainButtons = [] };

    public DialogData AndSecondaryButton(string label, DialogResult result) => this with { SecondaryButton = new(label, result) };

    public DialogData AndTertiaryButton(string label, DialogResult result) => this with { TertiaryButton = new(label, result) };

    public DialogData AndCountdown() => this with { UseCountdown = true };

    public DialogData AndBackgroundInteraction(DialogResult result) => this with { BackgroundPressResult = result };

    public DialogData AndCloseButton(DialogResult result) => this with { ClosePressResult = result };

    public DialogData AndToggle(string toggleLabel, Action<DialogView, bool> onToggle) =>
        this with { ToggleText = toggleLabel, OnToggle = onToggle };

    public DialogData AndFootnote(string footnote) => this with { FootnoteText = footnote };

    public DialogData AndOrientation(DialogOrientation orientation) => this with { Orientation = orientation };
}
