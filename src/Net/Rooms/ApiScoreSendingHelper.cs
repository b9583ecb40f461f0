/*
 * Sends the start and the end of each game through PendingReports and turns the backend's answer
 * into rank changes. The start runs in the background, while the caller awaits the end and gets a
 * ranking list. Both paths catch their exceptions and log them, so a caller sees an empty list
 * instead of a failure.
 */
using System.Globalization;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>
/// Reports the start and end of the server's games to the backend. A report without an answer is repeated. No failure stops a game.
/// </summary>
internal sealed class ApiScoreSendingHelper(PendingReports reports)
{
    /// <summary>The end of a game waits no longer than this for the backend.</summary>
    private const double LongestWait = 20;

    /// <summary>Ends when the backend has received all reports.</summary>
    public Task AllSent => reports.AllSent;

    public void BeginGameScore(MatchRoomData room) => Begin(room).Forget();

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
            // An end method without a case of its own is sent as Roomerror. A user id that is null
            // or not a whole number becomes 0, while a computer player's "-5" is kept, as a
            // leading sign is allowed.
            var answer = reports.End(room.RoomID, new RoomEndDTO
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
                EndedAt = Clock.UtcNow.UtcDateTime,
            });
            // WhenAny doesn't throw if the report fails, so a failure within the 20 seconds
            // surfaces at the await below and reaches the catch. After that time the report goes
            // on by itself, and its scores no longer reach the caller.
            if (await Task.WhenAny(answer, Clock.Delay(LongestWait)) != answer)
            {
                NetworkLogger.LogWarning(matchId, $"The backend will hear of {endMethod} as soon as it answers.", roomId);
                answer.Forget();
                return [];
            }
            var scores = await answer;
            NetworkLogger.Log(matchId, $"EndGameScore success on {endMethod}!", roomId);
            // Differences are new minus old: a move from rank 12 to rank 9 gives -3, a rating from
            // 1500 to 1520 gives 20. Without an answer or a map the list is empty.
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

    /// <summary>
    /// Catches everything itself, because BeginGameScore doesn't wait for it.
    /// </summary>
    private async Task Begin(MatchRoomData room)
    {
        try
        {
            await reports.Begin(room.RoomID);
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
