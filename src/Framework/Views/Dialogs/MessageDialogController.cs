namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>
/// Shows message dialogs, one at a time. A newer one takes the place of the one on screen, which then answers
/// "cancel". <see cref="Ask"/> does this; the other methods pass its answer to a callback.
/// </summary>
public static partial class MessageDialogController
{
    private static readonly PerLoop<Turns> Now = new(() => new Turns());
    private static readonly PerLoop<Action?> WayOut = new(() => null);

    /// <summary>
    /// Leaves the server that the user has chosen. Null if there is none. Blocking messages offer it, as that server may never open again.
    /// </summary>
    public static Action? LeaveServer { private get => WayOut.Current; set => WayOut.Current = value; }

    internal static bool IsShowing => Now.Current.Dialog.Exists();

    /// <summary>Shows a dialog, and answers when it has closed. If it is closed without an answer, the task is cancelled.</summary>
    /// <param name="data">The dialog's content.</param>
    /// <param name="ct">Closes the dialog, since its answer isn't needed any more.</param>
    public static async Task<DialogResult> Ask(DialogData data, CancellationToken ct = default)
    {
        var turns = Now.Current;
        var turn = ++turns.Last;
        if (turns.Dialog.Exists())
        {
            Log.Warning("A message dialogue is already active! Closing that one first");
            var gone = turns.Dialog.Gone;
            turns.Dialog.CloseAndCancel();
            await gone;
            // While the old dialog closed, a newer one than this may have been asked for.
            if (turn != turns.Last)
                return DialogResult.Cancel;
        }
        ct.ThrowIfCancellationRequested();
        var dialog = turns.Dialog = ViewController.Instance!.OpenView<DialogView>();
        dialog.SetData(data);
        try
        {
            return await dialog.Answer.WaitAsync(ct);
        }
        catch (OperationCanceledException)
        {
            dialog.View.Close();
            throw;
        }
    }

    /// <summary>Closes the dialog on screen without an answer.</summary>
    public static void CloseAllDialogs()
    {
        Now.Current.Dialog?.View.Close();
        Now.Current.Dialog = null;
    }

    public static void ShowWithData(DialogData data, Action<DialogResult>? callback = null)
    {
        var answer = Ask(data);
        if (answer.IsFaulted)
            answer.GetAwaiter().GetResult();
        Tell(answer, callback);
    }

    public static void ShowMessage(string title, string message, Action<DialogResult>? callback = null) =>
        ShowWithData(Message(title, message), callback);

    public static void ShowSingleButtonMessage(string title, string message, string button, Action<DialogResult>? callback = null) =>
        ShowWithData(Message(title, message, button), callback);

    public static void ShowSingleButtonWithCloseButtonMessage(
        string title, string message, string button, Action<DialogResult>? callback, DialogOrientation orientation) =>
        ShowWithData(MessageWithCloseButton(title, message, button, orientation), callback);

    public static void ShowYesNoMessage(string title, string message, Action<DialogResult>? callback = null) =>
        ShowWithData(YesNo(title, message), callback);

    public static void ShowYesNoMessage(
        string title, string message, string yesButton, string noButton, Action<DialogResult>? callback = null) =>
        ShowWithData(YesNo(title, message, yesButton, noButton), callback);

    public static void ShowOkCancelMessage(string title, string message, Action<DialogResult>? callback = null) =>
        ShowWithData(OkCancel(title, message), callback);

    /// <summary>Shows a message that stays until a newer dialog or <see cref="CloseAllDialogs"/> closes it.</summary>
    public static void ShowBlockingMessage(string title, string message)
    {
        var data = DialogData.Create().WithTitleAndMessage(title, message);
        if (LeaveServer is not { } leave)
            ShowWithData(data.AndNoButtons());
        else
        {
            ShowWithData(data.AndChoiceButtons(new ButtonInfo("btn.leave_server".Localise(), DialogResult.Continue)), answer =>
            {
                if (answer == DialogResult.Continue)
                    leave();
            });
        }
    }

    /// <summary>Asks a question in front of the dialog on screen, which stays open.</summary>
    public static async Task<DialogResult> ShowYesNoMessage(string title, string message, CancellationToken ct)
    {
        var dialog = ViewController.Instance!.OpenView<DialogView>();
        try
        {
            dialog.SetData(YesNo(title, message));
            return await dialog.SelectResult(ct);
        }
        finally
        {
            dialog.View.Close();
        }
    }

    /// <summary>A question with two answers, of which "no" comes first.</summary>
    public static DialogData YesNo(string title, string message, string? yesButton = null, string? noButton = null, bool warns = false) =>
        DialogData.Create().WithTitleAndMessage(title, message).AndChoiceButtons(
            new(noButton ?? DialogView.BtnNo.Localise(), DialogResult.No),
            new(yesButton ?? DialogView.BtnYes.Localise(), DialogResult.Yes) { Warns = warns });

    internal static DialogData Message(string title, string message, string? button = null) =>
        DialogData.Create().WithTitleAndMessage(title, message).AndChoiceButtons(new ButtonInfo(button));

    internal static DialogData MessageWithCloseButton(string title, string message, string button, DialogOrientation orientation) =>
        Message(title, message, button).AndCloseButton(DialogResult.Cancel).AndOrientation(orientation);

    internal static DialogData OkCancel(string title, string message) =>
        DialogData.Create().WithTitleAndMessage(title, message).AndChoiceButtons(
            new(DialogView.BtnCancel.Localise(), DialogResult.Cancel),
            new(DialogView.BtnOk.Localise()));

    private static void Tell(Task<DialogResult> answer, Action<DialogResult>? callback)
    {
        Told().Forget();

        async Task Told() => callback?.Invoke(await answer);
    }

    private sealed class Turns
    {
        /// <summary>The number of dialogs asked for so far. Only the newest one is shown.</summary>
        public int Last { get; set; }

        public DialogView? Dialog { get; set; }
    }
}
