using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>Plays one match on this device, as a step of a journey.</summary>
/// <param name="services">What its table needs.</param>
/// <param name="network">Leads into the match.</param>
/// <param name="tables">Loads the look of the player's own table.</param>
/// <param name="data">What to join.</param>
/// <param name="isOffline">Whether the match runs on this device alone.</param>
/// <param name="gameId">The backend's number of the game, for its records.</param>
/// <param name="readRoom">Reads again who is in the room of the match, if it has one.</param>
/// <param name="create">Puts the game together; <see cref="GameFlowCreator.Create"/> unless told otherwise.</param>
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
    /// Ends when the player has left the match. A cancelled match is left, too. False if it couldn't begin for want of a stranger: then the player
    /// still has a seat in the room.
    /// </summary>
    public async Task<bool> Play(CancellationToken ct)
    {
        await controller.Run(ct);
        return !controller.WasCalledOff;
    }

    /// <summary>Leaves the match at once, such as for an update.</summary>
    public void Stop() => controller.Stop();
}
