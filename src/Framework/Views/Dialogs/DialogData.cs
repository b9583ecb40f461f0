namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>The answer of every dialog. <see cref="Other"/> is a press beside the panel that has no answer of its own.</summary>
public enum DialogResult
{
    Ok,
    Cancel,
    Yes,
    No,
    Continue,
    Other,
}

/// <summary>A choice stands in one row, options stand one below the other.</summary>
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
    /// <summary>Something is lost with a press.</summary>
    public bool Warns { get; init; }
}

/// <summary>
/// What a message dialog shows and answers. It is put together by a chain of calls that begins with <see cref="Create"/>;
/// each makes a new record. All texts are shown as they stand.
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

    /// <summary>The answer of a press beside the panel; without one such a press closes nothing.</summary>
    public DialogResult? BackgroundPressResult { get; init; }

    /// <summary>The answer of the close button; without one there is none.</summary>
    public DialogResult? ClosePressResult { get; init; }

    /// <summary>Told the toggle's state when the dialog is shown and at every change.</summary>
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

    /// <summary>Buttons in one row; the one that says no comes first.</summary>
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
