namespace Tavorin.Zorvik.Game.Core.Chat;

/// <summary>A player at the table has sent an emote or a phrase. The id is that of the content.</summary>
public delegate void MessageReceived(string userHash, string id);

/// <summary>What players at a table say to each other. Only ids travel; each device looks up the picture or the text.</summary>
public interface IChat : IDisposable
{
    event MessageReceived? OnEmoteReceived;

    event MessageReceived? OnPhraseReceived;

    event Action<string>? OnWarningReceived;

    void SendEmote(string emoteId);

    void SendPhrase(string phraseId);
}

/// <summary>What the chat needs of the network.</summary>
public interface IChatNetwork
{
    /// <summary>A player of this match said something, perhaps the local one. The game server has checked who it was.</summary>
    event Action<uint, string>? OnMessageReceived;

    void SendChatMessage(string message);
}

/// <summary>What the local player can say, as content ids.</summary>
public sealed record ChatData(IReadOnlyList<string> PhraseIds, IReadOnlyList<string> EmoteIds)
{
    /// <summary>What every player can say.</summary>
    public static readonly ChatData Default = new(
        ["Thank_Phrase", "WP_Phrase", "Hello_Phrase", "Oops_Phrase"],
        ["emote_angry", "emote_grimace", "emote_heart", "emote_stuck_out_tongue", "emote_thumbs_up"]);
}
