/*
 * Runs both kinds of chat against a list of what a listener hears. MatchChat works over a fake
 * network whose Relay plays the server and whose Sent records what goes out; LocalChat has no
 * network and answers itself.
 */
using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Game.Tests.Core.Chat;

public sealed class MatchChatTests
{
    private readonly ChatNetwork network = new();
    private readonly List<string> heard = [];

    /// <summary>
    /// The text before the first dot is the kind, and its case matters. Player 9 is not among the
    /// known names, so nothing is heard; a warning is heard without its sender.
    /// </summary>
    [Theory]
    [InlineData(7, "emote.heart", "#ann sends heart")]
    [InlineData(7, "emote.", "#ann sends ")]
    [InlineData(8, "phrase.Hello", "#bob says Hello")]
    [InlineData(8, "warning.slow", "careful: slow")]
    [InlineData(8, "Phrase.Hello", null)]
    [InlineData(9, "phrase.Hello", null)]
    public void Messages_that_the_server_passes_on_are_received(uint player, string message, string? expected)
    {
        using var chat = Join();
        network.Relay(player, message);
        Assert.Equal(expected, heard.SingleOrDefault());
    }

    [Fact]
    public void A_players_own_message_comes_back_from_the_server()
    {
        using var chat = Join();
        chat.SendEmote("heart");
        chat.SendPhrase("");
        Assert.Equal(["emote.heart"], network.Sent);
        // The network here does not echo, so hearing nothing shows that sending alone raises no
        // event. The empty phrase was not even sent.
        Assert.Empty(heard);
    }

    [Fact]
    public void After_leaving_no_messages_are_received()
    {
        Join().Dispose();
        network.Relay(7, "emote.heart");
        Assert.Empty(heard);
        Assert.False(network.HasListeners);
    }

    [Fact]
    public void Offline_a_players_own_message_is_received_at_once()
    {
        using var chat = Listen(new LocalChat("#me"));
        chat.SendEmote("heart");
        chat.SendPhrase("");
        // Unlike the match chat, the local one passes on an empty phrase.
        Assert.Equal(["#me sends heart", "#me says "], heard);
    }

    private IChat Join() => Listen(new MatchChat(network, new Dictionary<uint, string> { [7] = "#ann", [8] = "#bob" }));

    private IChat Listen(IChat chat)
    {
        chat.OnEmoteReceived += (user, id) => heard.Add($"{user} sends {id}");
        chat.OnPhraseReceived += (user, id) => heard.Add($"{user} says {id}");
        chat.OnWarningReceived += id => heard.Add($"careful: {id}");
        return chat;
    }
}
