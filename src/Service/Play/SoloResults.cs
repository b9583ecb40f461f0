using System.Text.Json;
using Dapper;

namespace Tavorin.Zorvik.Service.Play;

/// <summary>The records of games that were played offline.</summary>
internal static class SoloResults
{
    private const int LongestText = 100;

    public static SoloGameResultDTO Create(Call call, CreateSoloGameResultParamsDTO game)
    {
        var id = call.Data.ExecuteScalar<long>(
            "INSERT INTO solo_result (user_id, game_id, started_at) VALUES (@UserId, @Id, @Now) RETURNING id",
            new { call.UserId, Game.Get(game.GameId).Id, call.Now });
        return new SoloGameResultDTO { Id = id, UserId = call.UserId, GameId = game.GameId, StartTime = Call.Date(call.Now) };
    }

    /// <summary>A game ends once; what is said later changes nothing.</summary>
    public static SoloGameResultDTO End(Call call, SoloGameResultDTO result)
    {
        var data = result.Data ?? [];
        if (data.Count > 3 || data.Values.Any(text => text?.Length > LongestText))
            throw Refusal.Invalid("result");
        var game = call.Data.ExecuteScalar<long?>(
            "SELECT game_id FROM solo_result WHERE id = @Id AND user_id = @UserId", new { result.Id, call.UserId }) ?? throw Refusal.NotFound;
        if (call.Data.Execute(
            "UPDATE solo_result SET ended_at = @Now, data = @Data WHERE id = @Id AND ended_at IS NULL",
            new { result.Id, call.Now, Data = JsonSerializer.Serialize(data, RecordJson.Default.DictionaryStringString) }) > 0
            && data.GetValueOrDefault("GameEndingMethod") == "finished")
            Goals.CountGame(call, call.UserId, Game.Get(game).Code, won: data.GetValueOrDefault("GameEndingState") == "win");
        return result;
    }
}
