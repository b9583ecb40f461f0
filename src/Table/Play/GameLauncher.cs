using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>Plays one match on this device, as a step of a journey: <c>await new GameLauncher(data, isOffline: true).Play(ct);</c></summary>
public sealed class GameLauncher(
    ClientData data, bool isOffline, long? gameId = null, Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
{
    private readonly GameController controller = new(data, isServer: false, isOffline, gameId, create);

    /// <summary>Ends when the player has left the match. A cancelled match is left, too.</summary>
    public async Task Play(CancellationToken ct)
    {
        var left = new Signal();
        controller.OnStopped += left.Set;
        try
        {
            controller.ShowView();
            await left.Wait(ct);
        }
        finally
        {
            if (!left.IsSet)
                controller.Stop();
            controller.CleanUp();
        }
    }

    /// <summary>Leaves the match at once, such as for an update.</summary>
    public void Stop() => controller.Stop();
}
