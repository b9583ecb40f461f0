/*
 * Keeps a row in solo_result for each offline game, which is running as long as ended_at is null.
 * Create closes the row that the user left open and inserts a new one; End closes it with the
 * app's data and may count it for goals. Both answer with what Read finds stored.
 */
using System.Text.Json;
using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The records of offline games. Only the app knows how they went, so very short games don't count towards goals.</summary>
internal static class SoloResults
{
    private const int LongestText = 100;
    private const int ShortestGame = 30;

    public static SoloGameResultDTO Create(Call call, CreateSoloGameResultParamsDTO game)
    {
        call.CountGame();
        // A user plays one game at a time, so the last one was given up.
        return Read(call, call.Data.ExecuteScalar<long>(
            """
            UPDATE solo_result SET ended_at = @Now WHERE user_id = @UserId AND ended_at IS NULL;
            INSERT INTO solo_result (user_id, game_id, started_at) VALUES (@UserId, @Id, @Now) RETURNING id
            """,
            new { call.UserId, Game.Get(game.GameId).Id, call.Now }));
    }

    /// <summary>Stores the end of a game. A second report changes nothing.</summary>
    public static SoloGameResultDTO End(Call call, SoloGameResultDTO result)
    {
        // Missing data is stored as an empty object, so null data remains only for games that are
        // running or were given up.
        var data = result.Data ?? [];
        if (data.Count > 3 || data.Any(one => one.Key.Length > LongestText || one.Value?.Length > LongestText))
            throw Refusal.Invalid("result");
        // Refuses another user's game before the update, which checks only the id.
        var known = Read(call, result.Id);
        // The update comes first: a second report changes 0 rows and so can't count again. A game
        // started at 1000 counts from 1030 on, not at 1029.
        if (call.Data.Execute(
            "UPDATE solo_result SET ended_at = @Now, data = @Data WHERE id = @Id AND ended_at IS NULL",
            new { result.Id, call.Now, Data = JsonSerializer.Serialize(data, RecordJson.Default.DictionaryStringString) }) > 0
            && data.GetValueOrDefault("GameEndingMethod") == "finished" && Call.Date(call.Now - ShortestGame) >= known.StartTime)
            Goals.CountGame(call, call.UserId, Game.Get(known.GameId).Code, won: data.GetValueOrDefault("GameEndingState") == "win");
        return Read(call, result.Id);
    }

    private static SoloGameResultDTO Read(Call call, long id)
    {
        var (game, start, end, data) = call.Data.QuerySingleOrDefault<(long, long, long?, string?)>(
            "SELECT game_id, started_at, ended_at, data FROM solo_result WHERE id = @id AND user_id = @UserId", new { id, call.UserId });
        // Without a row, the tuple has its default values, so game is 0.
        return game == 0 ? throw Refusal.NotFound : new SoloGameResultDTO
        {
            Id = id,
            UserId = call.UserId,
            GameId = game,
            StartTime = Call.Date(start),
            EndTime = end is { } ended ? Call.Date(ended) : default,
            Data = data is null ? null : JsonSerializer.Deserialize(data, RecordJson.Default.DictionaryStringString),
        };
    }
}
