using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>The data with which a table is made.</summary>
/// <param name="Start">The state before the first deal.</param>
/// <param name="Players">The players at the table.</param>
/// <param name="Decks">The card designs of each player.</param>
/// <param name="Rules">The rules that the host has chosen.</param>
public sealed record TableSetup<TData>(
    TData Start,
    TablePlayers Players,
    IReadOnlyDictionary<uint, CardDeck> Decks,
    IReadOnlyList<GameRuleSetting> Rules)
    where TData : GameData
{
    /// <summary>The emotes and phrases that the local player can choose from.</summary>
    public ChatData Chat { get; init; } = ChatData.Default;

    /// <summary>Loads the pictures of emotes and the texts of phrases.</summary>
    public (IEmoteLoader Emotes, IPhraseLoader Phrases) ChatContent { get; init; } = (new PackagedChatContent(), new PackagedChatContent());

    /// <summary>The chat, the connections and the friends of an online game.</summary>
    public OnlineSeats? Online { get; init; }

    /// <summary>Shows the profiles of the players in an online game.</summary>
    public PublicProfileController? Profiles { get; init; }

    /// <summary>Whether it is a public game, which ends after a number of rounds.</summary>
    public bool IsPublic { get; init; }

    /// <summary>Whether the local player has won the game that ended with this state; null after a tie.</summary>
    public Func<TData, bool?> HasWon { get; init; } = _ => true;

    /// <summary>Whether the local player has a rating to lose here: not as a guest, nor if all opponents are computer players.</summary>
    public bool IsRated { get; init; }

    /// <summary>Whether all other players are computer players.</summary>
    public bool IsBotsGame { get; init; }
}
