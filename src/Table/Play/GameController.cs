using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Boards;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>
/// Leads from the data of a match to its played game. On a device it plays one match, behind a loading screen until the
/// table stands; on the game server it plays every match whose players are there, side by side.
/// </summary>
public sealed class GameController
{
    /// <summary>How long a new table has to settle before it is shown.</summary>
    private const double SettleSeconds = 1;

    private readonly IMatchNetworkManager network = DI.Get<IMatchNetworkManager>();
    private readonly Dictionary<Guid, CancellationTokenSource> matches = [];
    private readonly Func<GameSetup, CancellationToken, Task<IGameFlow>> create;
    private readonly bool isServer;
    private readonly bool isOffline;
    private readonly long? gameId;
    private ClientData data;
    private LoadingScreenView? loader;
    private Task loading = Task.CompletedTask;

    /// <param name="data">What to join; the game server starts with <see cref="ClientData.Empty"/>.</param>
    /// <param name="isServer">Whether this is the game server.</param>
    /// <param name="isOffline">Whether the match runs on this device alone.</param>
    /// <param name="gameId">The backend's number of the game, for its records.</param>
    /// <param name="create">Puts a game together; <see cref="GameFlowCreator.Create"/> unless told otherwise.</param>
    public GameController(
        ClientData data, bool isServer, bool isOffline, long? gameId = null, Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
    {
        (this.data, this.isServer, this.isOffline, this.gameId) = (data, isServer, isOffline, gameId);
        this.create = create ?? GameFlowCreator.Create;
        network.OnAllClientsConnected += StartGame;
        network.OnGameRoomClosed += CloseGame;
        if (isServer)
            network.OnServerStopped += Stopped;
        else
            network.OnDisconnected += Stopped;
    }

    /// <summary>This device has left its match, or the game server has stopped.</summary>
    public event Action? OnStopped;

    /// <summary>Joins the match, or starts the server. The game begins by itself when all its players are there.</summary>
    public void ShowView()
    {
        if (isServer)
        {
            network.StartAsServer();
            return;
        }
        data = data.AddGameRuleSettings(FeatureFlagsRuleSettings.Get(data.GameMode));
        loading = GetLoadingScreenView().BeginLoading();
        loading.Forget();
        if (isOffline)
        {
            network.RequestOfflineGameMatch(data);
            return;
        }
        network.OnNetworkError += HandleLoadingNetworkError;
        network.OnGameStartTimedOut += HandleLoadingTimedOutError;
        network.OnAnyClientDisconnected += HandleOtherDisconnectDuringLoading;
        network.ConnectClient(data);
    }

    /// <summary>Leaves the match, wherever it stands.</summary>
    public void Stop()
    {
        if (isOffline)
            CloseGame(data.MatchID);
        network.DisconnectClient();
    }

    /// <summary>Lets go of the network and the loading screen. Doing it twice does no harm.</summary>
    public void CleanUp()
    {
        network.OnAllClientsConnected -= StartGame;
        network.OnGameRoomClosed -= CloseGame;
        network.OnServerStopped -= Stopped;
        network.OnDisconnected -= Stopped;
        UnhookLoadingEvents();
        loader?.View.Close();
        loader = null;
    }

    private void Stopped() => OnStopped?.Invoke();

    private void UnhookLoadingEvents()
    {
        network.OnNetworkError -= HandleLoadingNetworkError;
        network.OnGameStartTimedOut -= HandleLoadingTimedOutError;
        network.OnAnyClientDisconnected -= HandleOtherDisconnectDuringLoading;
    }

    private LoadingScreenView GetLoadingScreenView() =>
        loader.Exists() ? loader : loader = ViewController.Instance!.OpenView<LoadingScreenView>();

    private void HandleLoadingTimedOutError() =>
        HandleLoadingNetworkError(new NetworkErrorMessageHelper().GetErrorData(NetworkErrorType.GameStartTimeout));

    private void HandleOtherDisconnectDuringLoading(uint clientId, Guid matchId) => HandleLoadingTimedOutError();

    /// <summary>Whatever goes wrong before the game has begun ends it.</summary>
    private void HandleLoadingNetworkError(NetworkErrorData error)
    {
        Log.Error($"GameController was notified of a fatal error: {error.Code} : {error.ErrorMsg} ");
        CloseGame(data.MatchID);
        ShowAndLeave().Forget();

        async Task ShowAndLeave()
        {
            try
            {
                await GetLoadingScreenView().BeginErrorMessage(
                    error.TitleLocalisationKey.Localise(), error.BodyLocalisationKey.Localise(), isNonFatal: false, showInstant: true);
            }
            catch (Exception failure) when (failure is not OperationCanceledException)
            {
                Log.Error($"GameController could not handle fatal error: {error.Code} : {error.ErrorMsg} because error: {failure}");
            }
            UnhookLoadingEvents();
            network.DisconnectClient();
        }
    }

    private void StartGame(AllClientsConnectedResponse response)
    {
        var room = data.UpdateWithResponse(response);
        if (!isServer)
            data = room;
        NetworkLogger.Log(
            room.MatchID, $"Room started as: {(room.RoomData.IsPrivateRoom ? "PRIVATE" : "PUBLIC")} ROOM", $"{room.RoomData.RoomID}");
        RunAsyncGame(response.ClientsConnectedData, room).Forget();
    }

    private void CloseGame(Guid matchId) => matches.GetValueOrDefault(matchId)?.Cancel();

    private async Task RunAsyncGame(ClientsConnectedData match, ClientData room)
    {
        using var end = new CancellationTokenSource();
        // A match that runs already is not touched by the failure to start it again.
        matches.Add(match.MatchId, end);
        IGameFlow? flow = null;
        try
        {
            await loading;
            if (!isServer)
                ChangeTableBackground(end.Token).Forget();
            flow = await create(Setup(match, room), end.Token);
            await Clock.FrameDelay(SettleSeconds, end.Token);
            if (!isServer)
            {
                UnhookLoadingEvents();
                await HideLoader(end.Token);
            }
            await flow.Execute(end.Token);
        }
        catch (OperationCanceledException) when (end.IsCancellationRequested)
        {
        }
        catch (Exception error)
        {
            Log.Exception(error);
            await TellPlayers(match.MatchId, error, end.Token);
        }
        finally
        {
            flow?.InvokeQuit();
            matches.Remove(match.MatchId);
            end.Cancel();
            // The game has let go of its table.
            network.RequestCloseGameRoom(match.MatchId);
            NetworkLogger.Log(match.MatchId, "Game flow has ended.");
        }
    }

    private GameSetup Setup(ClientsConnectedData match, ClientData room) =>
        new(match, room.GameRuleSettings, room.AvatarDatas, room.GameCosmeticDatas, room.ChatData)
        {
            IsOffline = isOffline,
            IsPrivate = room.RoomData.IsPrivateRoom,
            IsHost = room.UserData.IsHost,
            GameId = gameId ?? 0,
            Bots = room.BotsData,
            Achievements = room.AchievementData,
        };

    private async Task TellPlayers(Guid matchId, Exception error, CancellationToken ct)
    {
        if (isServer)
        {
            NetworkLogger.LogError(matchId, $"Something went wrong in GameController::RunAsyncGame {error}");
            network.SendErrorToClients(matchId, NetworkErrorType.Undefined);
            return;
        }
        await HideLoader(ct);
        await Dialog.ShowMessage("view.maingame.errors.unexpected".Localise(), "view.maingame.errors.unexpected_body".Localise(), ct);
        network.DisconnectClient();
    }

    private async Task ChangeTableBackground(CancellationToken ct)
    {
        var table = await DI.Get<ITableLoader>().LoadTable(data.MyTableSpriteID, ct);
        await ViewController.Instance!.OpenBackground().FadeToNewBackground(table, ct);
    }

    private Task HideLoader(CancellationToken ct) => loader.Exists() ? loader.StopLoading(ct) : Task.CompletedTask;
}
