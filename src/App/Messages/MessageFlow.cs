using Tavorin.Nimbrel.Logging;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>Shows messages one after another, without those that the user has seen.</summary>
public sealed class MessageFlow(IMessagePersistence persistence)
{
    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<MessageFlow>();

    /// <summary>Shows the messages, and returns the answer to the last one. It ends early if the user follows a link, and never fails.</summary>
    /// <param name="messages">The messages. Their pictures are disposed of at the end.</param>
    /// <param name="ct">Closes the message that is shown, and skips the others.</param>
    public async Task<Result> Execute(IReadOnlyCollection<Message> messages, CancellationToken ct)
    {
        var result = Result.CreateAcceptedResult();
        try
        {
            foreach (var message in messages)
            {
                if (ct.IsCancellationRequested)
                    return Result.CreateAcceptedResult();
                if (!Validate(message))
                    continue;
                if (await DisplayMessageWithResult(message, ct) is not { } answer)
                    continue;
                result = answer;
                if (message.Id != Message.LocalId)
                    persistence.Save(message);
                if (result.HasDeepLink)
                    return result;
            }
        }
        catch (Exception error)
        {
            Logger.Exception(error);
        }
        finally
        {
            // A blocking message stays open after its wait was cancelled. Otherwise the dialog on screen is another one.
            if (ct.IsCancellationRequested)
                MessageDialogController.CloseAllDialogs();
            foreach (var message in messages)
                message.Image?.Dispose();
        }
        return result;
    }

    /// <summary>Whether the message has to be shown now.</summary>
    public bool Validate(Message message) => message.Id == Message.LocalId || (!persistence.IsConfirmed(message) && message.IsRelevant);

    /// <summary>Null for a kind of message that this app doesn't know.</summary>
    private static async Task<Result?> DisplayMessageWithResult(Message message, CancellationToken ct)
    {
        var main = message.MainButton?.ButtonText;
        switch (message.MessageType)
        {
            case Message.Type.Accept:
                await Display(message, main, null, ct);
                return Result.CreateAcceptedResult();
            case Message.Type.Retry:
                await Display(message with { Image = null }, string.IsNullOrEmpty(main) ? "btn.retry".Localise() : main, null, ct);
                return Result.CreateRetryResult();
            case Message.Type.Blocking:
                await Dialog.Block(message.Title, message.Body, ct);
                return Result.CreateAcceptedResult();
            case Message.Type.Link:
                return await Display(message, main, message.SecondaryButton, ct) switch
                {
                    DialogResult.Ok => Result.CreateAcceptedDeepLinkResult(message.MainButton?.Link),
                    DialogResult.Other => Result.CreateAcceptedDeepLinkResult(message.SecondaryButton?.Link),
                    _ => Result.CreateDeclinedResult(),
                };
            default:
                Logger.Error($"There is no such kind of message: {message.MessageType}");
                return null;
        }
    }

    private static Task<DialogResult> Display(Message message, string? mainText, MessageButton? second, CancellationToken ct)
    {
        var main = new ButtonInfo(mainText);
        var other = second is null ? null : new ButtonInfo(second.ButtonText, DialogResult.Other);
        DialogResult? close = message.HasCloseButton ? DialogResult.Cancel : null;
        if (message.Image is { } image)
        {
            var picture = ImageDialogData.Create(image).WithTitleAndMessage(message.Title, message.Body);
            var isOnlyToRead = message.MessageType == Message.Type.Accept;
            return Dialog.Show(
                picture with { MainButton = main, TertiaryButton = other, ClosePressResult = close, IsOnlyToRead = isOnlyToRead }, ct);
        }
        var text = DialogData.Create().WithTitleAndMessage(message.Title, message.Body);
        text = other is null ? text.AndChoiceButtons(main) : text.AndOptionButtons(main);
        return Dialog.Show(text with { TertiaryButton = other, ClosePressResult = close }, ct);
    }

    /// <summary>The user's answer to a message.</summary>
    /// <param name="Response">Whether the user has accepted, has declined, or wants to try again.</param>
    /// <param name="Link">The link that the user wants to follow.</param>
    public sealed record Result(Result.ResponseType Response, Link? Link = null)
    {
        public enum ResponseType
        {
            Accept,
            Decline,
            Retry,
        }

        public bool Accepted => Response == ResponseType.Accept;

        public bool Retry => Response == ResponseType.Retry;

        public bool HasDeepLink => Link is not null;

        public static Result CreateAcceptedResult() => new(ResponseType.Accept);

        public static Result CreateDeclinedResult() => new(ResponseType.Decline);

        public static Result CreateRetryResult() => new(ResponseType.Retry);

        public static Result CreateAcceptedDeepLinkResult(Link? link) => new(ResponseType.Accept, link);
    }
}
