using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>Plays one match on this device, as a step of a journey: <c>await new GameLauncher(data, isOffline: true).Play(ct);</c></summary>
/// <param name="data">What to join.</param>
/// <param name="isOffline">Whether the match runs on this device alone.</param>
/// <param name="gameId">The backend's number of the game, for its records.</param>
/// <param name="readRoom">Reads again who is in the room of the match, if it has one.</param>
/// <param name="create">Puts the game together; <see cref="GameFlowCreator.Create"/> unless told otherwise.</param>
public sealed class GameLauncher(
    ClientData data,
    bool isOffline,
    long? gameId = null,
    Func<CancellationToken, Task<ClientData>>? readRoom = null,
    Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
{
    private readonly ClientGameController controller = new(
        DI.Get<IMatchNetworkManager>(),
        DI.Get<ViewController>(),
        DI.Get<ITableLoader>(),
        data,
        isOffline,
        gameId ?? 0,
        readRoom,
        create ?? GameFlowCreator.Create);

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
