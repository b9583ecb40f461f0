using Tavorin.Zorvik.App.Content;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>Reads the messages that the backend has for every user when the app starts.</summary>
public sealed class ServerMessages(ApiClient backend, MediaAssetManager media)
{
    /// <summary>Empty if the backend can't be reached or has sent something odd. That has been reported.</summary>
    /// <param name="isWanted">Whether a message will be shown. No picture is loaded for the others, and they are left out.</param>
    /// <param name="ct">Once it is cancelled, no more pictures are loaded.</param>
    public async Task<IReadOnlyList<Message>> Get(Func<Message, bool> isWanted, CancellationToken ct)
    {
        IReadOnlyList<Message> messages = [];
        await AppManager.Try(async () =>
        {
            var loaded = new List<Message>();
            foreach (var published in await backend.Call(MessageApi.ListActiveStartupMessages))
            {
                var message = Convert(published);
                if (isWanted(message))
                    loaded.Add(message with { Image = await LoadImage(published, ct) });
            }
            messages = loaded;
        });
        return messages;
    }

    /// <summary>Null if the message has no picture, or if it can't be loaded. The message is then shown without one.</summary>
    public async Task<Picture?> LoadImage(StartupMessageDTO message, CancellationToken ct)
    {
        if (ct.IsCancellationRequested || string.IsNullOrEmpty(message.ImageUrl))
            return null;
        try
        {
            return await media.GetMediaAssetTexture2D(message.ImageUrl, 0);
        }
        catch (Exception error)
        {
            if (error is not OperationCanceledException)
                AppManager.LogException(new InvalidOperationException(
                    $"ServerMessages: Exception when loading imageUrl {message.ImageUrl} with exception message {error.Message}", error));
            return null;
        }
    }

    private static Message Convert(StartupMessageDTO message) => new(
        Message.MessageTypeEnumDtoToMessageType(message.Type), message.Id, message.Title ?? "", message.Message ?? "",
        message.Start.InUtc(), message.End.InUtc(), Image: null,
        new MessageButton(message.MainButtonText, Link.Read(message.MainButtonLink)),
        string.IsNullOrEmpty(message.SecondaryButtonText) && string.IsNullOrEmpty(message.SecondaryButtonLink)
            ? null
            : new MessageButton(message.SecondaryButtonText, Link.Read(message.SecondaryButtonLink)),
        message.HasCloseButton, message.IsOncePerInstall);
}
