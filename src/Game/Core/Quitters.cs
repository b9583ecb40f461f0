using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core.Binary;

namespace Tavorin.Zorvik.Game.Core;

public sealed class NeverQuit : IQuit
{
    public async Task<QuitInfo> SelectQuit(CancellationToken ct)
    {
        await AsyncUtil.Infinite(ct);
        return new QuitInfo(0, QuitReason.Undefined);
    }
}

public static class Quitters
{
    /// <summary>Waits for the first of several to leave.</summary>
    public static Task<QuitInfo> FirstToQuit(this IEnumerable<IQuit> quitters, CancellationToken ct) =>
        AsyncFlow.Together<QuitInfo>().Add(quitters.Select(quitter => new Select<QuitInfo>(quitter.SelectQuit))).AwaitAny(ct);
}

/// <summary>An offline game: a finished one stays on the table until the player leaves it.</summary>
/// <param name="network">Leaves the match.</param>
/// <param name="quitter">The player at the table.</param>
/// <param name="ct">Ends the wait for the player.</param>
public sealed class LocalGameQuitter(INetworkManager network, IQuit quitter, CancellationToken ct = default) : IGameQuitHandler
{
    public void QuitGame(QuitInfo info)
    {
        Leave().Forget();

        async Task Leave()
        {
            try
            {
                if (info.Reason == QuitReason.GameEnded)
                    await quitter.SelectQuit(ct);
            }
            finally
            {
                network.DisconnectClient();
                Log.Info($"Local game stopped with reason {info.Reason}");
            }
        }
    }
}

/// <summary>An online game on a device: the game server hears who left, and why.</summary>
public sealed class ClientGameQuitter(INetworkManager network) : IGameQuitHandler
{
    private readonly QuitSerializer serializer = new();

    public void QuitGame(QuitInfo info) => network.DisconnectClient(serializer.Serialize(info));
}

/// <summary>A game on the game server: its end is only logged.</summary>
public sealed class ServerQuitter : IGameQuitHandler
{
    public void QuitGame(QuitInfo info) =>
        Log.Info($"[SERVER] game quit with reason {info.Reason} by {info.PlayerId}", NetworkLogger.Rooms);
}
