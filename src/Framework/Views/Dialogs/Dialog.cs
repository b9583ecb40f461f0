using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>
/// Dialogs as steps of a journey. When the journey is cancelled, its question closes. The message of a failure stays until the user has read it.
/// </summary>
public static class Dialog
{
    private const double ToastSeconds = 2;

    private static readonly PerLoop<Flags> Showing = new(() => new Flags());

    public enum TimedResult
    {
        Yes,
        No,
        Timeout,
    }

    /// <summary>Whether a dialog is on screen, so that another part of the app can wait with its own.</summary>
    public static bool IsShowingDialog => Showing.Current.Dialog;

    public static bool IsShowingToast => Showing.Current.Toast is not null;

    /// <summary>Shows a message with the texts of this key, ".title" and ".message".</summary>
    public static Task Tell(string key, CancellationToken ct, params object?[] arguments) =>
        ShowMessage($"{key}.title".Localise(), $"{key}.message".LocaliseAndFormat(arguments), ct);

    /// <summary>Asks a question with the texts of this key, ".title" and ".message". Answers whether the user said yes.</summary>
    public static async Task<bool> Confirm(string key, CancellationToken ct, params object?[] arguments) =>
        (await ShowYesNoMessage($"{key}.title".Localise(), $"{key}.message".LocaliseAndFormat(arguments), ct)).Yes;

    /// <summary>Asks as <see cref="Confirm"/> does, before something is lost with a yes.</summary>
    public static async Task<bool> ConfirmLoss(string key, CancellationToken ct, params object?[] arguments) =>
        (await ShowYesNoWarning($"{key}.title".Localise(), $"{key}.message".LocaliseAndFormat(arguments), ct)).Yes;

    public static Task ShowMessage(string title, string body, CancellationToken ct) =>
        Show(MessageDialogController.Message(title, body), ct);

    public static Task ShowMessage(string title, string body, string button, CancellationToken ct) =>
        Show(MessageDialogController.Message(title, body, button), ct);

    public static Task<DialogResult> ShowMessageWithCloseButton(
        string title, string body, string button, CancellationToken ct, DialogOrientation orientation = DialogOrientation.Any) =>
        Show(MessageDialogController.MessageWithCloseButton(title, body, button, orientation), ct);

    public static Task<DialogResult> Show(DialogData data, CancellationToken ct) => Shown(MessageDialogController.Ask(data, ct));

    public static Task<Result> ShowYesNoMessage(string title, string body, CancellationToken ct) =>
        YesOrNo(MessageDialogController.YesNo(title, body), ct);

    public static Task<Result> ShowYesNoMessage(string title, string body, string yesButton, string noButton, CancellationToken ct) =>
        YesOrNo(MessageDialogController.YesNo(title, body, yesButton, noButton), ct);

    /// <summary>Asks a question whose "yes" destroys something.</summary>
    public static Task<Result> ShowYesNoWarning(string title, string body, CancellationToken ct) =>
        YesOrNo(MessageDialogController.YesNo(title, body, warns: true), ct);

    public static Task<Result> ShowYesNoWarning(string title, string body, string yesButton, string noButton, CancellationToken ct) =>
        YesOrNo(MessageDialogController.YesNo(title, body, yesButton, noButton, warns: true), ct);

    public static Task<DialogResult> ShowOkCancelMessage(string title, string body, CancellationToken ct) =>
        Show(MessageDialogController.OkCancel(title, body), ct);

    public static Task ShowException(Exception exception, CancellationToken ct) =>
        Shown(MessageDialogController.ShowException(exception, isFatal: false).WaitAsync(ct));

    /// <summary>
    /// Shows a message that stays until another dialog takes its place. The wait ends only when it is cancelled, without an exception.
    /// </summary>
    public static Task ShowBlockingMessage(string title, string body, CancellationToken ct)
    {
        MessageDialogController.ShowBlockingMessage(title, body);
        return Shown(Ended());

        async Task<DialogResult> Ended()
        {
            await AsyncUtil.Infinite(ct);
            return DialogResult.Cancel;
        }
    }

    /// <summary>
    /// Blocks the app with a message. If another dialog takes its place, the message comes back afterwards. Once this is cancelled, it doesn't, but
    /// the message on screen stays until another dialog replaces it.
    /// </summary>
    public static Task Block(string title, string body, CancellationToken ct) => AsyncUtil.Repeat(
        end => AsyncFlow.Branch()
            .AddBranch(cancelled => ShowBlockingMessage(title, body, cancelled))
            .AddBranch(cancelled => AsyncUtil.WaitUntil(cancelled, () => cancelled.IsCancellationRequested || !MessageDialogController.IsShowing))
            .Await(end),
        ct);

    public static Task ShowTimedMessage(string title, string message, TimeSpan time, CancellationToken ct) =>
        Shown(Timed(DialogData.Create().WithTitleAndMessage(title, message).AndNoButtons().AndCountdown(), time, ct));

    public static async Task<TimedResult> ShowTimedYesNoMessage(string title, string message, TimeSpan time, CancellationToken ct) =>
        await Shown(Timed(MessageDialogController.YesNo(title, message).AndCountdown(), time, ct)) switch
        {
            null => TimedResult.Timeout,
            DialogResult.Yes => TimedResult.Yes,
            _ => TimedResult.No,
        };

    public static Task<DialogResult> Show(ImageDialogData data, CancellationToken ct) => Shown(ShowImage(data, ct));

    /// <summary>Shows a short notice for two seconds, or until it is tapped. A newer one replaces it.</summary>
    public static void Toast(string message) => ShowToast(message).Forget();

    private static async Task<T> Shown<T>(Task<T> answer)
    {
        var showing = Showing.Current;
        showing.Dialog = true;
        try
        {
            return await answer;
        }
        finally
        {
            showing.Dialog = false;
        }
    }

    private static async Task<Result> YesOrNo(DialogData data, CancellationToken ct) =>
        new(PrimaryYes: await Show(data, ct) == DialogResult.Yes, SecondaryYes: false);

    /// <summary>Shows a dialog beside the others. With less than a second left, it closes and answers null.</summary>
    private static async Task<DialogResult?> Timed(DialogData data, TimeSpan time, CancellationToken ct)
    {
        var dialog = ViewController.Instance!.OpenView<DialogView>();
        try
        {
            dialog.SetData(data);
            dialog.SetData(time);
            await AsyncFlow.Branch().AddBranch(Countdown).AddBranch(dialog.Answer.WaitAsync).Await(ct);
            // A press counts even if the time runs out while the dialog is closing.
            return dialog.Chosen;
        }
        finally
        {
            dialog.View.Close();
        }

        async Task Countdown(CancellationToken cancelled)
        {
            await AsyncViewUtil.WaitForShow(dialog, cancelled);
            for (var left = time; left.TotalSeconds >= 1;)
            {
                await Clock.NextFrame(cancelled);
                left -= TimeSpan.FromSeconds(Clock.DeltaTime);
                dialog.SetData(left);
            }
        }
    }

    private static async Task<DialogResult> ShowImage(ImageDialogData data, CancellationToken ct)
    {
        await using var dialog = ViewController.Instance!.OpenView<ImageDialogView>();
        dialog.SetData(data);
        return await dialog.Select(ct);
    }

    private static async Task ShowToast(string message)
    {
        var showing = Showing.Current;
        showing.Toast?.View.Close();
        var toast = showing.Toast = ViewController.Instance!.OpenView<ToastView>();
        toast.SetData(message);
        try
        {
            await AsyncFlow.Branch()
                .AddBranch(toast.Select)
                .AddBranch(ct => Clock.Delay(ToastSeconds, ct))
                .Await(toast.Lifetime);
        }
        finally
        {
            if (showing.Toast == toast)
                showing.Toast = null;
            toast.View.Close();
        }
    }

    /// <summary>The answer to a question with up to two ways of saying yes.</summary>
    public readonly record struct Result(bool PrimaryYes, bool SecondaryYes)
    {
        public static Result GetPrimaryYes => new(true, false);

        public static Result GetSecondaryYes => new(false, true);

        public static Result GetNo => default;

        public bool Yes => PrimaryYes || SecondaryYes;

        public bool No => !Yes;
    }

    private sealed class Flags
    {
        public bool Dialog { get; set; }

        public ToastView? Toast { get; set; }
    }
}
