namespace Tavorin.Zorvik.Game.Core.Chat;

/// <summary>The chat of a game on this device, where the computer players have nothing to say.</summary>
public sealed class LocalChat(string myUserHash) : IChat
{
    public event MessageReceived? OnEmoteReceived;

    public event MessageReceived? OnPhraseReceived;

    /// <summary>Never raised: warnings come from the game server.</summary>
    public event Action<string>? OnWarningReceived
    {
        add { }
        remove { }
    }

    public void SendEmote(string emoteId) => OnEmoteReceived?.Invoke(myUserHash, emoteId);

    public void SendPhrase(string phraseId) => OnPhraseReceived?.Invoke(myUserHash, phraseId);

    public void Dispose()
    {
    }
}
