using System.Net.Sockets;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>
/// Runs the game server for as long as this is in the scene, and starts it again whenever it has stopped.
/// It uses the built-in feature flags, or the app's if it runs inside an app; those of the devices don't matter.
/// </summary>
/// <param name="network">Leads to the devices.</param>
/// <param name="create">Makes the game of a room; by default a <see cref="ServerGame"/>.</param>
public sealed class BootstrapGameServer(IMatchNetworkManager network, Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
    : Component
{
    private const double RebootSeconds = 3;

    /// <summary>Why the game server can't run at the moment, if that is so.</summary>
    public string? Problem { get; private set; }

    protected override void Started()
    {
        if (!FeatureFlags.IsInitialized)
            FeatureFlags.SetEnabledFlags(FeatureFlagsConstants.DefaultFeatureFlags);
        Execute(Lifetime).Forget();
    }

    private async Task Execute(CancellationToken ct)
    {
        while (true)
        {
            try
            {
                var running = new ServerGameController(network, create).Run(ct);
                if (!running.IsFaulted)
                    Problem = null;
                await running;
            }
            catch (SocketException error)
            {
                // Another program may have the port. The same problem is logged only once.
                if (Problem != error.Message)
                    Log.Error($"The game server cannot start until this is mended: {error.Message}");
                Problem = error.Message;
            }
            catch (Exception error) when (!ct.IsCancellationRequested)
            {
                Log.Error($"GameServer has crashed with the following exception: {error}");
            }
            ct.ThrowIfCancellationRequested();
            if (GameLoop.Current.Quitting)
                return;
            if (Problem is null)
                Log.Error($"GameServer has closed, rebooting it in {RebootSeconds} seconds...");
            await Clock.FrameDelay(RebootSeconds, ct);
        }
    }
}
