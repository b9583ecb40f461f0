using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>Plays one match on this device, as a step of a journey.</summary>
/// <param name="services">The services that the table needs.</param>
/// <param name="network">The connection to the match.</param>
/// <param name="tables">Loads the picture of the player's own table.</param>
/// <param name="data">The match to join, with its players.</param>
/// <param name="isOffline">Whether the match runs on this device alone.</param>
/// <param name="gameId">The backend's number of the game, for its records.</param>
/// <param name="readRoom">Reads the players in the match's room again; null if the match has no room.</param>
/// <param name="create">Makes the game, by default with <see cref="GameFlowCreator.Create"/>.</param>
public sealed class GameLauncher(
    TableServices services,
    IMatchNetworkManager network,
    ITableLoader tables,
    ClientData data,
    bool isOffline,
    long? gameId = null,
    Func<CancellationToken, Task<ClientData>>? readRoom = null,
    Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
{
    private readonly ClientGameController controller = new(
        network,
        services.Screens,
        tables,
        data,
        isOffline,
        gameId ?? 0,
        readRoom,
        create ?? ((setup, ct) => GameFlowCreator.Create(setup, services, ct)));

    /// <summary>
    /// Plays the match, and ends when the player has left it. If it is cancelled, it leaves the match, too. False if
    /// the match couldn't begin because another player was missing: the player then still has a seat in the room.
    /// </summary>
    public async Task<bool> Play(CancellationToken ct)
    {
        await controller.Run(ct);
        return !controller.WasCalledOff;
    }

    /// <summary>Leaves the match at once, such as for an update.</summary>
    public void Stop() => controller.Stop();
}
