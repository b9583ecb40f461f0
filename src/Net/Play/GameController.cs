using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>
/// Plays each match whose players have all joined, until its game ends or its room closes. Matches run side by side.
/// For a device and for the game server, a derived class adds how to join, and who is told when a game fails.
/// </summary>
public abstract class GameController
{
    /// <summary>How long a new table has to settle before the game begins.</summary>
    private const double SettleSeconds = 1;

    private readonly Dictionary<Guid, CancellationTokenSource> matches = [];

    protected GameController(IMatchNetworkManager network)
    {
        Network = network;
        network.OnAllClientsConnected += StartGame;
        network.OnGameRoomClosed += CloseGame;
    }

    /// <summary>This device has left its match, or the game server has stopped.</summary>
    public event Action? OnStopped;

    protected IMatchNetworkManager Network { get; }

    /// <summary>Plays until this device has left its match, or the game server has stopped. Cancelling it does the same.</summary>
    public async Task Run(CancellationToken ct)
    {
        var stopped = new Signal();
        OnStopped += stopped.Set;
        try
        {
            ShowView();
            await stopped.Wait(ct);
        }
        finally
        {
            try
            {
                if (!stopped.IsSet)
                    Stop();
            }
            catch (Exception error)
            {
                // A device can't leave properly before the game server has told it its player. The caller still learns why the wait has ended.
                Log.Exception(error);
            }
            CleanUp();
        }
    }

    /// <summary>Joins the match, or starts the server. Games begin by themselves when all their players are there.</summary>
    public abstract void ShowView();

    /// <summary>Leaves the match, or stops the server. Both are possible at any time.</summary>
    public abstract void Stop();

    /// <summary>Stops listening to the network. It may be called twice.</summary>
    public virtual void CleanUp()
    {
        Network.OnAllClientsConnected -= StartGame;
        Network.OnGameRoomClosed -= CloseGame;
    }

    protected void Stopped() => OnStopped?.Invoke();

    protected void CloseGame(Guid matchId) => matches.GetValueOrDefault(matchId)?.Cancel();

    /// <summary>Completes the data of a match whose players have all joined.</summary>
    protected abstract Task<ClientData> Join(AllClientsConnectedResponse response, CancellationToken ct);

    protected abstract Task<IGameFlow> Create(GameSetup setup, CancellationToken ct);

    /// <summary>Called when the table is built, right before the game begins.</summary>
    protected virtual Task Open(CancellationToken ct) => Task.CompletedTask;

    /// <summary>Tells the players that a game has failed or could not begin. The error is already in the log.</summary>
    protected abstract Task TellPlayers(Guid matchId, Exception error, CancellationToken ct);

    private static GameSetup Setup(ClientsConnectedData match, ClientData room) =>
        new(match, room.GameRuleSettings, room.AvatarDatas, room.GameCosmeticDatas, room.ChatData)
        {
            Achievements = room.AchievementData,
            LocalUserId = room.UserData.UserID,
            IsPrivate = room.RoomData.IsPrivateRoom,
            IsHost = room.UserData.IsHost,
            Bots = room.BotsData,
        };

    private void StartGame(AllClientsConnectedResponse response) => Play(response).Forget();

    private async Task Play(AllClientsConnectedResponse response)
    {
        var matchId = response.ClientsConnectedData.MatchId;
        using var end = new CancellationTokenSource();
        // If the match runs already, this throws, and the running game is not touched.
        matches.Add(matchId, end);
        IGameFlow? flow = null;
        try
        {
            var room = await Join(response, end.Token);
            NetworkLogger.Log(matchId, $"Room started as: {(room.RoomData.IsPrivateRoom ? "PRIVATE" : "PUBLIC")} ROOM", $"{room.RoomData.RoomID}");
            flow = await Create(Setup(response.ClientsConnectedData, room), end.Token);
            await Clock.FrameDelay(SettleSeconds, end.Token);
            await Open(end.Token);
            await flow.Execute(end.Token);
        }
        catch (OperationCanceledException) when (end.IsCancellationRequested)
        {
        }
        catch (Exception error)
        {
            Failures.Report(error);
            await TellPlayers(matchId, error, end.Token);
        }
        finally
        {
            flow?.InvokeQuit();
            matches.Remove(matchId);
            end.Cancel();
            // The game has released its table, so the room may close.
            Network.RequestCloseGameRoom(matchId);
            NetworkLogger.Log(matchId, "Game flow has ended.");
        }
    }
}
