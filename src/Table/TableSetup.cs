using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>What a table is laid for.</summary>
/// <param name="Start">The state before the first deal.</param>
/// <param name="Players">Who plays.</param>
/// <param name="Decks">Everybody's cards.</param>
/// <param name="Rules">What the host chose.</param>
public sealed record TableSetup<TData>(
    TData Start,
    TablePlayers Players,
    IReadOnlyDictionary<uint, CardDeck> Decks,
    IReadOnlyList<GameRuleSetting> Rules)
    where TData : GameData
{
    /// <summary>What the local player can say.</summary>
    public ChatData Chat { get; init; } = ChatData.Default;

    /// <summary>The pictures and texts of what can be said.</summary>
    public (IEmoteLoader Emotes, IPhraseLoader Phrases) ChatContent { get; init; } = (new PackagedChatContent(), new PackagedChatContent());

    /// <summary>The chat, the connections and the friends of an online game.</summary>
    public OnlineSeats? Online { get; init; }

    /// <summary>Shows the players of an online game to each other.</summary>
    public PublicProfileController? Profiles { get; init; }

    /// <summary>Strangers play together, for a number of rounds.</summary>
    public bool IsPublic { get; init; }

    /// <summary>Whether the local player has won the game that has ended so; no answer after a tie.</summary>
    public Func<TData, bool?> HasWon { get; init; } = _ => true;

    /// <summary>All others are computer players.</summary>
    public bool IsBotsGame { get; init; }
}
