using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.Services;

namespace Tavorin.Nimbrel.Views.Dialogs;

/// <summary>Turns exceptions into messages that help the user. Every journey passes the exceptions that it catches to ShowException.</summary>
public static partial class MessageDialogController
{
    /// <summary>How long the message of a failure waits for the backend, which may have frozen.</summary>
    private const double CheckSeconds = 3;

    /// <summary>Failures that are recognised by a part of the reply's text.</summary>
    private static readonly (string Fragment, string TitleKey, string MessageKey)[] KnownReplies =
    [
        ("\"error\":\"Forbidden\"", "serviceexception.not_in_room.title", "serviceexception.not_in_room.message"),
    ];

    private static readonly PerLoop<string?> ContactInUse = new(() => null);

    /// <summary>The address to which users can write if an error keeps happening: an e-mail address, or a page. Null if there is none.</summary>
    public static string? Contact { get => ContactInUse.Current; set => ContactInUse.Current = value; }

    /// <summary>The sentence with the address for help; empty if there is none.</summary>
    internal static string Support => Contact is { } contact ? "exception.general.support".LocaliseAndFormat(Label.Escape(contact)) : "";

    /// <summary>Shows an error. After a fatal one the app can't go on, so the callback isn't called.</summary>
    public static void ShowException(Exception exception, Action<DialogResult>? callback = null, bool isFatal = false) =>
        Tell(ShowException(exception, isFatal), callback);

    public static void ShowServiceException(ServiceExceptionDTO? dto, bool isFatal, Action<DialogResult>? callback = null)
    {
        if (dto is not null)
            Tell(Guarded(() => ShowServiceException(dto, isFatal), isFatal), callback);
    }

    /// <summary>Shows an error, and ends when the user goes on.</summary>
    internal static Task<DialogResult> ShowException(Exception exception, bool isFatal) => Guarded(() => exception switch
    {
        ApiException { ErrorContent: ServiceExceptionDTO dto } => ShowServiceException(dto, isFatal),
        ApiException api when Find(api) is { } known => ShowKnownReply(known.TitleKey, known.MessageKey, isFatal),
        (IOException and not HttpIOException) or UnauthorizedAccessException =>
            ShowError("exception.file.title".Localise(), "exception.file.message".Localise(), isFatal),
        _ => ShowUpdateOrGeneral(isFatal, exception),
    }, isFatal);

    private static (string TitleKey, string MessageKey)? Find(ApiException exception)
    {
        foreach (var (fragment, titleKey, messageKey) in KnownReplies)
        {
            if (exception.Message.Contains(fragment, StringComparison.Ordinal))
                return (titleKey, messageKey);
        }
        return null;
    }

    private static Task<DialogResult> ShowServiceException(ServiceExceptionDTO dto, bool isFatal)
    {
        var key = $"serviceexception.{dto.Error?.ToLowerInvariant()}";
        Log.Info($"{key}.title");
        return LanguageManager.Instance.HasLocalisedString($"{key}.title")
            ? ShowError($"{key}.title".Localise(), $"{key}.message".Localise(), isFatal)
            : ShowUpdateOrGeneral(isFatal);
    }

    private static async Task<DialogResult> ShowKnownReply(string titleKey, string messageKey, bool isFatal)
    {
        if (!isFatal)
            return await Ask(Message(titleKey.Localise(), messageKey.Localise()));
        ShowBlockingMessage(titleKey.Localise(), $"{messageKey.Localise()}\n{"exception.fatal".Localise()}\n{Support}".TrimEnd());
        await Clock.Delay(Clock.NoLimit);
        return DialogResult.Ok;
    }

    /// <summary>Many failures only mean that the backend is being updated, or that this app is too old.</summary>
    private static async Task<DialogResult> ShowUpdateOrGeneral(bool isFatal, Exception? exception = null)
    {
        var updates = DI.Get<IUpdateService>();
        if (updates.IsUpdateInProgress)
            await Block("exception.update_in_progress");
        else if (!IsLostConnection(exception) && await IsAppTooOld(updates))
            await Block("exception.out_of_date");
        else
            return await ShowGeneral(isFatal, exception);
        return DialogResult.Ok;

        static Task Block(string key) =>
            Dialog.ShowBlockingMessage($"{key}.title".Localise(), $"{key}.body".Localise(), CancellationToken.None);
    }

    /// <summary>Asks the backend, behind a spinner. If no answer comes in time, it is no.</summary>
    private static async Task<bool> IsAppTooOld(IUpdateService updates)
    {
        var isTooOld = false;
        await Busy.Cover(
            AsyncFlow.Branch()
                .AddBranch(updates.CheckUpdatedNeeded, answer => isTooOld = answer)
                .AddBranch(end => Clock.Delay(CheckSeconds, end))
                .Await,
            CancellationToken.None);
        return isTooOld;
    }

    /// <summary>Then it is useless to ask the backend about updates.</summary>
    private static bool IsLostConnection(Exception? exception) => exception is HttpRequestException { IsServerAway: true };

    private static Task<DialogResult> ShowGeneral(bool isFatal, Exception? exception = null)
    {
        if (exception is not null)
            Log.Exception(exception);
        if (IsLostConnection(exception))
        {
            var key = $"serviceexception.{(exception is UntrustedServerException ? "untrusted_server" : "connection_error")}";
            return ShowError($"{key}.title".Localise(), $"{key}.message".Localise(), isFatal);
        }
        var message = exception is { HResult: >= 1 }
            ? "exception.general.exception.number".LocaliseAndFormat(exception.HResult)
            : "exception.general.exception".Localise();
        return ShowError("exception.general.title".Localise(), message, isFatal);
    }

    private static async Task<DialogResult> ShowError(string title, string message, bool isFatal)
    {
        var dialog = ViewController.Instance!.OpenView<ErrorDialogView>();
        try
        {
            dialog.SetData(new ErrorDialogView.Data(title, message, FullScreen: true, isFatal));
            await AsyncFlow.Branch()
                .AddBranch(dialog.SelectContinue)
                .If(!isFatal, ends => ends.AddBranch(dialog.SelectGone))
                .Await(CancellationToken.None);
            return DialogResult.Ok;
        }
        finally
        {
            dialog.View.Close();
        }
    }

    /// <summary>If showing the error fails itself, this shows the general message.</summary>
    private static async Task<DialogResult> Guarded(Func<Task<DialogResult>> show, bool isFatal)
    {
        try
        {
            return await show();
        }
        catch (Exception error) when (error is not OperationCanceledException)
        {
            return await ShowGeneral(isFatal, error);
        }
    }
}
