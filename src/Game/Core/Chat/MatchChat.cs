using Tavorin.Nimbrel.Logging;

namespace Tavorin.Zorvik.Game.Core.Chat;

/// <summary>The chat of an online game. A player's own messages, too, are shown when they come back from the game server.</summary>
public sealed class MatchChat : IChat
{
    // Each chat message begins with one of these.
    public const string EmoteKey = "emote.";
    public const string PhraseKey = "phrase.";
    public const string WarningKey = "warning.";

    private static readonly IZorvikLogger Logger = IZorvikLogger.Create<MatchChat>();

    private readonly IChatNetwork network;
    private readonly IReadOnlyDictionary<uint, string> userHashes;

    /// <param name="network">Carries the messages.</param>
    /// <param name="userHashes">The players of the match. Messages from other users are ignored.</param>
    public MatchChat(IChatNetwork network, IReadOnlyDictionary<uint, string> userHashes)
    {
        (this.network, this.userHashes) = (network, userHashes);
        network.OnMessageReceived += Receive;
    }

    public event MessageReceived? OnEmoteReceived;

    public event MessageReceived? OnPhraseReceived;

    public event Action<string>? OnWarningReceived;

    public void SendEmote(string emoteId) => Send(EmoteKey, emoteId);

    public void SendPhrase(string phraseId) => Send(PhraseKey, phraseId);

    public void Dispose() => network.OnMessageReceived -= Receive;

    private void Send(string key, string id)
    {
        if (id.Length > 0)
            network.SendChatMessage(key + id);
    }

    private void Receive(uint player, string message)
    {
        if (!userHashes.TryGetValue(player, out var userHash))
            return;
        if (message.StartsWith(EmoteKey, StringComparison.Ordinal))
            OnEmoteReceived?.Invoke(userHash, message[EmoteKey.Length..]);
        else if (message.StartsWith(PhraseKey, StringComparison.Ordinal))
            OnPhraseReceived?.Invoke(userHash, message[PhraseKey.Length..]);
        else if (message.StartsWith(WarningKey, StringComparison.Ordinal))
            OnWarningReceived?.Invoke(message[WarningKey.Length..]);
        else
            Logger.Error("Unsupported message type received.");
    }
}
