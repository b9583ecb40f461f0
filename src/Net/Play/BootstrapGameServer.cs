using System.Net.Sockets;
using Tavorin.Nimbrel.Flags;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>
/// Runs the game server for as long as this is in the scene: whenever it has stopped, for whatever reason, it is up again soon.
/// It plays by the built-in feature flags, whatever devices are told. Inside an app it plays by those of the app.
/// </summary>
/// <param name="network">Brings the rooms.</param>
/// <param name="create">Puts the game of a room together; a <see cref="ServerGame"/> unless told otherwise.</param>
public sealed class BootstrapGameServer(IMatchNetworkManager network, Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
    : Component
{
    private const double RebootSeconds = 3;

    /// <summary>Why nobody can play here at the moment, if that is so.</summary>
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
                // Such as a port that another program has. To say so once is enough.
                if (Problem != error.Message)
                    Log.Error($"Nobody can play here until this is mended: {error.Message}");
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
