using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Messages;

// A player or client id is that of the player's object on the server; computer players have one, too.

/// <summary>A client's first message to a game server with a backend. It proves which user is about to join.</summary>
/// <param name="Token">The <see cref="SeatToken"/> that the backend has given the user.</param>
[Message(WireNamespace.App)]
public readonly record struct ZorvikSeatProofMessage(string Token);

/// <summary>A client wants to join a match. The host brings the computer players.</summary>
[Message(WireNamespace.App)]
public readonly record struct AddZorvikClientMessage(
    string UserID,
    Guid MatchID,
    string ServerAddress,
    GameMode GameMode,
    int MaxClientsInRoom,
    long RoomID,
    string TeamID,
    GameRuleSetting[] Settings,
    string GameCode,
    bool IsPrivateRoom,
    bool IsHost,
    BotClientData[] BotsClientData)
{
    public static AddZorvikClientMessage Of(ClientData data) => new(
        data.UserData.UserID,
        data.MatchID,
        data.RoomData.NetworkAddress,
        data.GameMode,
        data.RoomData.MaxClientsInRoom,
        data.RoomData.RoomID,
        data.UserData.TeamID,
        [.. data.GameRuleSettings],
        data.RoomData.GameCode,
        data.RoomData.IsPrivateRoom,
        data.UserData.IsHost,
        [.. data.BotsData]);
}

/// <summary>The server tells each person in a room, once, that it is full.</summary>
/// <param name="GameMode">The game to play.</param>
/// <param name="MatchID">The match that begins.</param>
/// <param name="Settings">The rules of the host.</param>
/// <param name="IsPrivateRoom">Whether its players were invited.</param>
/// <param name="Clients">All players, computer players included.</param>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientAllJoinedMessage(
    GameMode GameMode, Guid MatchID, GameRuleSetting[] Settings, bool IsPrivateRoom, uint[] Clients);

/// <summary>A client leaves its match and says why, in a binary quit message; the server passes it on to the room.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientDisconnectMessage(string UserID, Guid MatchID, string ServerAddress, uint ClientID, byte[]? Info);

/// <summary>A client ends its connection, and gives no reason for leaving the match.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientEndConnectionMessage(string UserID, Guid MatchID, string ServerAddress, uint ClientID);

/// <summary>The server tells one client or a whole room what went wrong, with the code of a <see cref="NetworkErrorData"/>.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientErrorMessage(int ErrorCode, string ErrorMessage);

/// <summary>A client pauses its match or goes on; the server passes it on to the room.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientPausedGameMessage(string UserId, Guid MatchId, bool IsPaused);

/// <summary>The server tells the others in a room that a player has fallen silent, or is back.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientAfkMessage(bool IsAfk, uint AfkClientID);

/// <summary>The server tells a room that a player's connection has left it.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientDisconnectedMessage(uint ClientID, Guid MatchID);

/// <summary>A player says something at the table; the server passes it on to the room.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikPublicChatMessage(Guid MatchID, uint PlayerID, string Message);

/// <summary>A client's connection is now fast, now slow.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyVariationMessage();

[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyVariationFixedMessage();

/// <summary>A client's connection stays slow.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientHighLatencyMessage();

[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyNormalisedMessage();

/// <summary>What the server tells the others in a room when a client has reported one of the four above.</summary>
[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyVariationDetectedMessage(uint ClientID);

[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyVariationFixedDetectedMessage(uint ClientID);

[Message(WireNamespace.App)]
public readonly record struct ZorvikClientHighLatencyDetectedMessage(uint ClientID);

[Message(WireNamespace.App)]
public readonly record struct ZorvikClientLatencyNormalisedDetectedMessage(uint ClientID);

/// <summary>A text of one match, either way.</summary>
[Message(WireNamespace.Match)]
public readonly record struct ActionMessage(Guid MatchId, string Message);

/// <summary>
/// A binary game message of one match, either way. Its first byte says what it holds. A move in Solitaire tells all moves before it.
/// </summary>
[Message(WireNamespace.Match, MayBeLong = true)]
public readonly record struct ByteMessage(Guid MatchId, byte[] Bytes);
