namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>A device's part in a game that the game server plays: it says that it is there, and when its player leaves.</summary>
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
