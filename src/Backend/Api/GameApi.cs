/*
 * Describes the requests for the list of games and for storing solo results, all with the default
 * authorization of Routes.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>The list of games, and the results of those played offline.</summary>
public static class GameApi
{
    private static readonly Routes Routes = new(nameof(GameApi));

    public static readonly Operation<CreateSoloGameResultParamsDTO, SoloGameResultDTO> CreateSoloGameResult =
        Routes.Post("/game/create_solo_game_result");
    public static readonly Operation<List<GameDTO>> GetGamesList = Routes.Get("/game/list_games");
    /// <summary>
    /// Takes and returns the same type, so a result received from CreateSoloGameResult can be sent
    /// back here.
    /// </summary>
    public static readonly Operation<SoloGameResultDTO, SoloGameResultDTO> UpdateSoloGameResult =
        Routes.Put("/game/update_solo_game_result");
}
