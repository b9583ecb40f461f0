/*
 * Turns the number in a test link into one of five fixed texts and shows it as a message with one
 * button. Execute has TryGetSecretMessage check the link and pick the text, then awaits a
 * MessageFlow with that single message. The link must come without its "test" tag, as Link.Test
 * holds it in Name.
 */
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using Tavorin.Zorvik.App.Messages;

namespace Tavorin.Zorvik.App.Links;

/// <summary>Shows a text that proves that a test link works. Only testers read these texts, so they aren't translated.</summary>
public static class SecretMessageFlow
{
    private const string Parameter = "message_id=";

    /// <summary>
    /// A text's position is its number in links, from 0 to 4, so a new order changes what existing
    /// links show.
    /// </summary>
    private static readonly string[] Messages =
    [
        "Well found! Not many come in by this door. The pass phrase is <b><color=red>a queen under the doormat</color></b>",
        "You followed a secret test link all the way here, bravo. The pass phrase is <b><color=red>seven hearts, no regrets</color></b>",
        "Congratulations, the link works and so do you. The pass phrase is <b><color=red>the joker has the night off</color></b>",
        "A secret link, and you were curious enough. Well done! The pass phrase is <b><color=red>shuffle twice, deal once</color></b>",
        "This is the last of the five, and you have reached it. Hats off! The pass phrase is <b><color=red>all tricks come home</color></b>",
    ];

    /// <summary>
    /// Only the beginning counts, in upper or lower case; null gives false.
    /// </summary>
    public static bool IsSecretMessageLink([NotNullWhen(true)] string? startLink) =>
        startLink?.StartsWith(LinkingConstants.Test.SecretMessage, StringComparison.OrdinalIgnoreCase) == true;

    /// <summary>The message that a link names by its number, as in "secret_message?message_id=4".</summary>
    /// <exception cref="ArgumentOutOfRangeException">The link breaks off before the number.</exception>
    public static bool TryGetSecretMessage(string? startLink, [NotNullWhen(true)] out string? secretMessage)
    {
        secretMessage = null;
        if (!IsSecretMessageLink(startLink))
            return false;
        // Drops the name and one separator, whichever it is: "secret_message?message_id=4" leaves
        // "message_id=4".
        var parameter = startLink[(LinkingConstants.Test.SecretMessage.Length + 1)..];
        if (parameter.Length == 0)
            return false;
        // Skips 11 characters by length, without comparing them, which leaves "4", the last text.
        // "-1" parses too, hence the lower bound.
        if (int.TryParse(parameter[Parameter.Length..], CultureInfo.InvariantCulture, out var index) && index >= 0 && index < Messages.Length)
            secretMessage = Messages[index];
        return secretMessage is not null;
    }

    /// <summary>
    /// A link without a valid number is only logged, and no message appears.
    /// </summary>
    public static async Task Execute(string? startLink, CancellationToken ct)
    {
        if (!TryGetSecretMessage(startLink, out var text))
        {
            Log.Warning($"[SecretMessageFlow startLink was not valid for this flow. StartLink = {startLink}]");
            return;
        }
        var message = new Message(
            Message.Type.Accept, Message.LocalId, "A secret, just for you", text, DateTime.MinValue, DateTime.MaxValue, MainButton: new("Ok"));
        await new MessageFlow(new EmptyMessagePersistence()).Execute([message], ct);
    }
}
