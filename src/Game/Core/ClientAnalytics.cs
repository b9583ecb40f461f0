using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>Is told of each start and end of a game on this device.</summary>
public interface IGameAnalytics
{
    void BeginGameEvent();

    void EndGameEvent(GamePlayedInfo info);
}

/// <summary>
/// Reports how each game went for the local player. Only the first end of a game counts: a player who leaves the table
/// after the last trick has still won.
/// </summary>
public sealed class ClientAnalytics<TData>(
    GameDefinition<TData> definition, uint localPlayer, IGameAnalytics analytics) : IGameListener<TData>
    where TData : GameData
{
    private TData? latest;
    private DateTime startTime;
    private bool hasEnded;

    public void PushGame(TData data) => latest = data;

    public void PushAction(string action)
    {
        if (action == GameActions.StartGame)
        {
            (startTime, hasEnded) = (Clock.UtcNow.UtcDateTime, false);
            analytics.BeginGameEvent();
        }
        else if (action == GameActions.EndGame)
        {
            End("finished", latest is not null && definition.HasWon(latest, localPlayer) ? "win" : "loss");
        }
    }

    /// <summary>Reports it when the local player leaves. The token ends the wait.</summary>
    public void BeginListeningForQuit(IQuit quitter, CancellationToken ct)
    {
        Watch().Forget();

        async Task Watch()
        {
            var info = await quitter.SelectQuit(ct);
            if (!ct.IsCancellationRequested)
                End(GetEndingMethod(info.Reason), "loss");
        }
    }

    /// <summary>Reports that a player has left, which ends the game for all.</summary>
    public void OnAnyDisconnected(QuitInfo info)
    {
        if (info.PlayerId == localPlayer)
            End(GetEndingMethod(info.Reason), "loss");
        else
            End("disconnected", "undefined");
    }

    private static string GetEndingMethod(QuitReason reason) => reason switch
    {
        QuitReason.Undefined or QuitReason.PressedQuit or QuitReason.AppClosed => "disconnected",
        QuitReason.GameEnded => "finished",
        _ => "aborted",
    };

    private void End(string method, string state)
    {
        if (hasEnded)
            return;
        hasEnded = true;
        analytics.EndGameEvent(
            new GamePlayedInfo(definition.Mode.GetGameCode(), method, state, startTime, Clock.UtcNow.UtcDateTime));
    }
}
