using System.Globalization;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// Tells the backend how the games of the server begin and end. A report that gets no answer is made again; none ever stops a game.
/// </summary>
internal sealed class ApiScoreSendingHelper(ServerAccount backend)
{
    public void BeginGameScore(MatchRoomData room) => room.StartReport = Begin(room);

    public async Task<IReadOnlyList<RankingData>> EndGameScore(
        MatchRoomData room, IReadOnlyDictionary<string, int> positions, RoomEndMethod endMethod, string? disconnectedUserId)
    {
        var (matchId, roomId) = (room.MatchID, $"{room.RoomID}");
        NetworkLogger.Log(
            matchId,
            $"GameEnd invoked with reason: {endMethod}{(string.IsNullOrEmpty(disconnectedUserId) ? "" : $" (and userId: {disconnectedUserId})")}",
            roomId);
        try
        {
            await room.StartReport;
            var scores = await backend.Call(GameserverApi.EventEndedGame.With(room.RoomID, new RoomEndDTO
            {
                PlayerPositions = new(positions),
                EndMethod = endMethod switch
                {
                    RoomEndMethod.GameFinished => RoomEndMethodEnumDTO.Gamefinished,
                    RoomEndMethod.PlayerDisconnected => RoomEndMethodEnumDTO.Playerdisconnected,
                    RoomEndMethod.GameRestart => RoomEndMethodEnumDTO.Gamerestart,
                    _ => RoomEndMethodEnumDTO.Roomerror,
                },
                DisconnectedUserId =
                    long.TryParse(disconnectedUserId, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out var user) ? user : 0,
            }));
            NetworkLogger.Log(matchId, $"EndGameScore success on {endMethod}!", roomId);
            return
            [
                .. (scores?.UserNewHighScoreMap ?? []).Select(score => new RankingData(
                    score.Key,
                    score.Value.NewRank - score.Value.OldRank,
                    score.Value.NewRating - score.Value.OldRating,
                    score.Value.NewRank,
                    scores!.ShowRating)),
            ];
        }
        catch (Exception error)
        {
            NetworkLogger.LogError(matchId, $"EndGameScore failed on {endMethod}: {error}, so game has ended without sending scores.", roomId);
            return [];
        }
    }

    private async Task Begin(MatchRoomData room)
    {
        try
        {
            await backend.Call(GameserverApi.EventStartedGame.With(room.RoomID));
            NetworkLogger.Log(room.MatchID, "BeginGameScore api call success!", $"{room.RoomID}");
        }
        catch (Exception error)
        {
            NetworkLogger.LogError(
                room.MatchID,
                $"BeginGameScore api call failed: {error} Game will start without marketplace apis (ok if testing without marketplace)",
                $"{room.RoomID}");
        }
    }
}
