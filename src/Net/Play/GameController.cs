using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>
/// Plays the matches whose players are all there, side by side, each until its game ends or its room closes.
/// A device and the game server add how they get there, and who is told when a game breaks.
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

    /// <summary>Plays until this device has left its match, or the game server has stopped. Whoever cancels it stops it, too.</summary>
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
                // Such as from a game server that has yet to find out who is leaving. Whoever waits here is told why it has ended.
                Log.Exception(error);
            }
            CleanUp();
        }
    }

    /// <summary>Joins the match, or starts the server. Games begin by themselves when all their players are there.</summary>
    public abstract void ShowView();

    /// <summary>Leaves the match, or stops the server, wherever things stand.</summary>
    public abstract void Stop();

    /// <summary>Lets go of the network. Doing it twice does no harm.</summary>
    public virtual void CleanUp()
    {
        Network.OnAllClientsConnected -= StartGame;
        Network.OnGameRoomClosed -= CloseGame;
    }

    protected void Stopped() => OnStopped?.Invoke();

    protected void CloseGame(Guid matchId) => matches.GetValueOrDefault(matchId)?.Cancel();

    /// <summary>What is known of a match once its players have agreed on the rest.</summary>
    protected abstract Task<ClientData> Join(AllClientsConnectedResponse response, CancellationToken ct);

    protected abstract Task<IGameFlow> Create(GameSetup setup, CancellationToken ct);

    /// <summary>The table stands, and the game is about to begin.</summary>
    protected virtual Task Open(CancellationToken ct) => Task.CompletedTask;

    /// <summary>A game broke, or could not even begin. It is in the log already.</summary>
    protected abstract Task TellPlayers(Guid matchId, Exception error, CancellationToken ct);

    private static GameSetup Setup(ClientsConnectedData match, ClientData room) =>
        new(match, room.GameRuleSettings, room.AvatarDatas, room.GameCosmeticDatas, room.ChatData)
        {
            LocalUserId = room.UserData.UserID,
            IsPrivate = room.RoomData.IsPrivateRoom,
            IsHost = room.UserData.IsHost,
            Bots = room.BotsData,
            Achievements = room.AchievementData,
        };

    private void StartGame(AllClientsConnectedResponse response) => Play(response).Forget();

    private async Task Play(AllClientsConnectedResponse response)
    {
        var matchId = response.ClientsConnectedData.MatchId;
        using var end = new CancellationTokenSource();
        // A match that runs already is not touched by the failure to start it again.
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
            // The game has let go of its table.
            Network.RequestCloseGameRoom(matchId);
            NetworkLogger.Log(matchId, "Game flow has ended.");
        }
    }
}
