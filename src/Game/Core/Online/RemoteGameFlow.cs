namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>The flow on a device whose game runs on the game server: it only says that it is ready, and when its player leaves.</summary>
/// <param name="messenger">Leads to the game server.</param>
/// <param name="quitter">The player at the table.</param>
/// <param name="quitHandler">Is told once who left, and why.</param>
public sealed class RemoteGameFlow(IMessengerClient messenger, IQuit quitter, IGameQuitHandler quitHandler) : IGameFlow
{
    public event Action? OnQuit;

    public async Task Execute(CancellationToken ct)
    {
        var info = new QuitInfo(0, QuitReason.Undefined);
        try
        {
            using var ready = Handshake.Ready.Give(messenger);
            info = await quitter.SelectQuit(ct);
            Log.Info($"[ClientsideFlow] Stopped because: {info.Reason} (by playerId {info.PlayerId})");
        }
        finally
        {
            try
            {
                quitHandler.QuitGame(info);
            }
            finally
            {
                InvokeQuit();
            }
        }
    }

    public void InvokeQuit()
    {
        var quit = OnQuit;
        OnQuit = null;
        quit?.Invoke();
    }
}
