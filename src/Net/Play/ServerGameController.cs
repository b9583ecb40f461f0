/*
 * Runs matches on the server: ShowView starts the network as a server, and the overrides of Join,
 * Create and TellPlayers supply the server's own steps to GameController. No user sits here, so
 * client data starts from ClientData.Empty and is filled from the response of the complete room.
 */
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Net.Play;

/// <summary>Plays the matches of all rooms on the game server.</summary>
/// <param name="network">Leads to the devices.</param>
/// <param name="create">Makes the game of a room; by default a <see cref="ServerGame"/>.</param>
public sealed class ServerGameController(IMatchNetworkManager network, Func<GameSetup, CancellationToken, Task<IGameFlow>>? create = null)
    : GameController(network)
{
    public override void ShowView()
    {
        // Subscribed before the start, so that a stop during the start is heard too; CleanUp takes
        // it off again.
        Network.OnServerStopped += Stopped;
        Network.StartAsServer();
    }

    public override void Stop() => Network.StopServer();

    public override void CleanUp()
    {
        base.CleanUp();
        Network.OnServerStopped -= Stopped;
    }

    protected override Task<ClientData> Join(AllClientsConnectedResponse response, CancellationToken ct) =>
        Task.FromResult(ClientData.Empty.UpdateWithResponse(response));

    /// <summary>
    /// A given factory wins; otherwise the match's game mode picks the game, which accepts a
    /// ServerGame as visitor.
    /// </summary>
    protected override Task<IGameFlow> Create(GameSetup setup, CancellationToken ct) =>
        create is not null ? create(setup, ct) : Games.Of(setup.Match.GameMode).Accept(new ServerGame(Network, setup, ct));

    protected override Task TellPlayers(Guid matchId, Exception error, CancellationToken ct)
    {
        NetworkLogger.LogError(matchId, $"Something went wrong in GameController::RunAsyncGame {error}");
        Network.SendErrorToClients(matchId, NetworkErrorType.Undefined);
        return Task.CompletedTask;
    }
}
