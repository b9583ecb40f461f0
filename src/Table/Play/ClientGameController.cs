using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>One match on this device. It shows a loading screen until the table is ready, and a message if something goes wrong.</summary>
/// <param name="network">The connection to the match.</param>
/// <param name="screens">Opens the loading screen and the table.</param>
/// <param name="tables">Loads the picture of the player's own table.</param>
/// <param name="data">The match to join, with its players.</param>
/// <param name="isOffline">Whether the match runs on this device alone.</param>
/// <param name="gameId">The backend's number of the game, for its records; 0 for none.</param>
/// <param name="readRoom">Reads the players in the match's room again; null if the match has no room.</param>
/// <param name="create">Makes the game.</param>
public sealed class ClientGameController(
    IMatchNetworkManager network,
    ViewController screens,
    ITableLoader tables,
    ClientData data,
    bool isOffline,
    long gameId,
    Func<CancellationToken, Task<ClientData>>? readRoom,
    Func<GameSetup, CancellationToken, Task<IGameFlow>> create) : GameController(network)
{
    private ClientData data = data.AddGameRuleSettings(FeatureFlagsRuleSettings.Get(data.GameMode));
    private LoadingScreenView? loader;
    private Task loading = Task.CompletedTask;

    /// <summary>
    /// Whether another player of a public game didn't come to the table, or left before the game began. The player keeps the seat in the room.
    /// </summary>
    public bool WasCalledOff { get; private set; }

    public override void ShowView()
    {
        Network.OnDisconnected += Stopped;
        loading = GetLoadingScreenView().BeginLoading();
        loading.Forget();
        if (isOffline)
        {
            Network.RequestOfflineGameMatch(data);
            return;
        }
        Network.OnNetworkError += GoBackToRoom;
        Network.OnNetworkError += HandleLoadingNetworkError;
        Network.OnGameStartTimedOut += HandleLoadingTimedOutError;
        Network.OnAnyClientDisconnected += HandleOtherDisconnectDuringLoading;
        Network.ConnectClient(data);
    }

    public override void Stop()
    {
        CloseGame(data.MatchID);
        Network.DisconnectClient();
    }

    public override void CleanUp()
    {
        base.CleanUp();
        Network.OnDisconnected -= Stopped;
        Network.OnNetworkError -= GoBackToRoom;
        UnhookLoadingEvents();
        loader?.View.Close();
        loader = null;
    }

    protected override async Task<ClientData> Join(AllClientsConnectedResponse response, CancellationToken ct)
    {
        data = data.UpdateWithResponse(response);
        var players = response.ClientsConnectedData.UserIds.Values;
        // The seat of a player may have gone to another one since this device joined the match.
        if (readRoom is not null && players.Any(player => !data.AvatarDatas.ContainsKey(player)))
            data = data.WithPlayers(await readRoom(ct), players);
        return data;
    }

    protected override async Task<IGameFlow> Create(GameSetup setup, CancellationToken ct)
    {
        await loading;
        ChangeTableBackground(ct).Forget();
        return await create(setup with { IsOffline = isOffline, GameId = gameId }, ct);
    }

    protected override Task Open(CancellationToken ct)
    {
        UnhookLoadingEvents();
        return HideLoader(ct);
    }

    protected override async Task TellPlayers(Guid matchId, Exception error, CancellationToken ct)
    {
        await HideLoader(ct);
        await Dialog.ShowMessage("view.maingame.errors.unexpected".Localise(), "view.maingame.errors.unexpected_body".Localise(), ct);
        Network.DisconnectClient();
    }

    private void UnhookLoadingEvents()
    {
        Network.OnNetworkError -= HandleLoadingNetworkError;
        Network.OnGameStartTimedOut -= HandleLoadingTimedOutError;
        Network.OnAnyClientDisconnected -= HandleOtherDisconnectDuringLoading;
    }

    private LoadingScreenView GetLoadingScreenView() => loader.Exists() ? loader : loader = screens.OpenView<LoadingScreenView>();

    private Task HideLoader(CancellationToken ct) => loader.Exists() ? loader.StopLoading(ct) : Task.CompletedTask;

    private async Task ChangeTableBackground(CancellationToken ct) =>
        await screens.OpenBackground().FadeToNewBackground(await tables.LoadTable(data.MyTableSpriteID, ct), ct);

    /// <summary>
    /// Returns to the room if a public game can't begin. The game server reports that until the game has begun, even if the table is already open.
    /// </summary>
    private void GoBackToRoom(NetworkErrorData error)
    {
        if (error.NetworkErrorType != NetworkErrorType.GameStartTimeout || readRoom is null || WasCalledOff
            || data.RoomData is { IsPrivateRoom: true } or { MaxClientsInRoom: 1 })
            return;
        WasCalledOff = true;
        UnhookLoadingEvents();
        CloseGame(data.MatchID);
        Network.DisconnectClient();
    }

    private void HandleLoadingTimedOutError() =>
        HandleLoadingNetworkError(new NetworkErrorMessageHelper().GetErrorData(NetworkErrorType.GameStartTimeout));

    private void HandleOtherDisconnectDuringLoading(uint clientId, Guid matchId) => HandleLoadingTimedOutError();

    /// <summary>Any error before the game has begun ends the match. Only the first one is shown, since others may only follow from it.</summary>
    private void HandleLoadingNetworkError(NetworkErrorData error)
    {
        GoBackToRoom(error);
        if (WasCalledOff)
            return;
        UnhookLoadingEvents();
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
            Network.DisconnectClient();
        }
    }
}
