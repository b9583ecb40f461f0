using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>A message that the app shows to its user. Its texts are shown as they were published, without a translation.</summary>
/// <param name="MessageType">Which buttons the message has, and what they do.</param>
/// <param name="Id">The backend's number for the message.</param>
/// <param name="Title">The heading.</param>
/// <param name="Body">The text.</param>
/// <param name="Start">The time from which the message may be shown, in UTC.</param>
/// <param name="End">The time when the message expires, in UTC.</param>
/// <param name="Image">A picture to show with the text.</param>
/// <param name="MainButton">The first button.</param>
/// <param name="SecondaryButton">The second button; null if there is none.</param>
/// <param name="HasCloseButton">Whether the message can be closed without an answer.</param>
/// <param name="IsOncePerInstall">Whether each user sees the message only once on this device, and not after each sign-in.</param>
public sealed record Message(
    Message.Type MessageType, long Id, string Title, string Body, DateTime Start, DateTime End, Picture? Image = null,
    MessageButton? MainButton = null, MessageButton? SecondaryButton = null, bool HasCloseButton = false, bool IsOncePerInstall = false)
{
    /// <summary>The id of messages that the app itself makes. They are always shown, and never saved as seen.</summary>
    public const long LocalId = int.MinValue;

    public enum Type
    {
        Accept,
        Retry,

        /// <summary>The app can't be used until the message is removed.</summary>
        Blocking,

        /// <summary>The buttons may open links.</summary>
        Link,
    }

    public bool IsRelevant => Clock.UtcNow.UtcDateTime >= Start;

    public bool IsExpired => End.IsExpired();

    public static Type MessageTypeEnumDtoToMessageType(StartupMessageTypeDTO type) => type switch
    {
        StartupMessageTypeDTO.Retry => Type.Retry,
        StartupMessageTypeDTO.Blocking => Type.Blocking,
        StartupMessageTypeDTO.Link => Type.Link,
        _ => Type.Accept,
    };
}

/// <summary>A button of a message, with its text as it was published and the link that it opens.</summary>
public sealed record MessageButton(string? ButtonText, Link? Link = null);

internal static class MessageExtensions
{
    public static bool IsExpired(this DateTime end) => Clock.UtcNow.UtcDateTime >= end;
}
