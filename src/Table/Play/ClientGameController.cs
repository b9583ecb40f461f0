using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Cards.Content;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Play;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Table.Boards;

namespace Tavorin.Zorvik.Table.Play;

/// <summary>A device's part in one match: a loading screen until the table stands, and words for whatever goes wrong.</summary>
/// <param name="network">Leads into the match.</param>
/// <param name="screens">Show the loading screen and the table.</param>
/// <param name="tables">Loads the look of the player's own table.</param>
/// <param name="data">What to join.</param>
/// <param name="isOffline">Whether the match runs on this device alone.</param>
/// <param name="gameId">The backend's number of the game, for its records; 0 for none.</param>
/// <param name="readRoom">Reads again who is in the room of the match, if it has one.</param>
/// <param name="create">Puts the game together.</param>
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

    /// <summary>A stranger hasn't come to the table, or has left it before the game. The player's seat in the room is as good for the next one.</summary>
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
        // Somebody else has got a seat since this device set out for the table.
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

    /// <summary>The game server says so for as long as the game has not begun, whether the table stands or not.</summary>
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

    /// <summary>Whatever goes wrong before the game has begun ends it. What follows from it is not told as well.</summary>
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
