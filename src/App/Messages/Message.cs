using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.App.Messages;

/// <summary>Something that people are told when the app starts. Its texts are shown as they were published.</summary>
/// <param name="MessageType">How it is shown and answered.</param>
/// <param name="Id">The backend's number for it.</param>
/// <param name="Title">Its heading.</param>
/// <param name="Body">What there is to say.</param>
/// <param name="Start">From when on it may be shown, in UTC.</param>
/// <param name="End">When it is over, in UTC.</param>
/// <param name="Image">A picture to go with it.</param>
/// <param name="MainButton">The button to press.</param>
/// <param name="SecondaryButton">Another button.</param>
/// <param name="HasCloseButton">Whether it can be closed without an answer.</param>
/// <param name="IsOncePerInstall">Whether a user sees it once on this device, and not after each sign-in.</param>
public sealed record Message(
    Message.Type MessageType, long Id, string Title, string Body, DateTime Start, DateTime End, Picture? Image = null,
    MessageButton? MainButton = null, MessageButton? SecondaryButton = null, bool HasCloseButton = false, bool IsOncePerInstall = false)
{
    /// <summary>The id of a message that was made on the device: it is always shown, and nothing is noted about it.</summary>
    public const long LocalId = int.MinValue;

    public enum Type
    {
        Accept,
        Retry,

        /// <summary>Nothing else can be done until it is taken away.</summary>
        Blocking,

        /// <summary>A button may lead somewhere.</summary>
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

/// <summary>A button with a text as it was published, and where it leads.</summary>
public sealed record MessageButton(string? ButtonText, Link? Link = null);

internal static class MessageExtensions
{
    public static bool IsExpired(this DateTime end) => Clock.UtcNow.UtcDateTime >= end;
}
