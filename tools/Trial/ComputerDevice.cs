using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Game.Solitaire;
using Tavorin.Zorvik.Net.Rooms;

namespace Tavorin.Zorvik.Trial;

/// <summary>A computer player on a device of its own. It joins a match, plays one seat over the network, and leaves when the game is over.</summary>
/// <param name="network">The device's own network.</param>
/// <param name="room">The match to join.</param>
/// <param name="delay">How long the player thinks.</param>
/// <param name="random">The random numbers for the player on a seat.</param>
internal sealed class ComputerDevice(IMatchNetworkManager network, ClientData room, IDelay delay, Func<int, Random> random)
{
    /// <summary>Ends when the device has left its match.</summary>
    public async Task Play(CancellationToken ct)
    {
        var joined = new TaskCompletionSource<AllClientsConnectedResponse>();
        var left = new TaskCompletionSource();
        network.OnAllClientsConnected += joined.SetResult;
        network.OnDisconnected += () => left.TrySetResult();
        network.OnNetworkError += error =>
        {
            var failure = new InvalidOperationException($"{room.UserData.UserID} cannot play on: {error.ErrorMsg}");
            joined.TrySetException(failure);
            left.TrySetException(failure);
        };
        network.ConnectClient(room);
        var match = await joined.Task;
        await Games.Of(match.RoomData.GameMode).Accept(new Seat(this, match, ct));
        await left.Task;
    }

    private sealed class Seat(ComputerDevice device, AllClientsConnectedResponse joined, CancellationToken ct) : IGameVisitor<Task>
    {
        public async Task Visit<TData>(GameDefinition<TData> game)
            where TData : GameData
        {
            var match = joined.ClientsConnectedData;
            var player = match.UserIds.First(user => user.Value == joined.UserData.UserID).Key;
            var seat = match.GetSeats(game).ToList().IndexOf(player);
            using var messenger = device.Network.OpenClientMessenger(match.MatchId);
            var client = new GameClient<TData>(
                player, game.MustAct, [game.CreateComputerPlayer(device.Delay, device.RandomOf(seat)), new Leaver<TData>(player)], ct);
            client.Server = new BinaryServer<TData>(messenger, game.CreateFormat(joined.GameRuleSettings, isOnServer: false), client);
            using var hello = Handshake.Hello.Give(messenger);
            await new RemoteGameFlow(messenger, client, new ClientGameQuitter(device.Network)).Execute(ct);
        }
    }

    private IMatchNetworkManager Network => network;

    private IDelay Delay => delay;

    private Random RandomOf(int seat) => random(seat);

    /// <summary>Stays at the table until the game is over.</summary>
    private sealed class Leaver<TData>(uint player) : IGameListener<TData>, IQuit
    {
        private readonly Signal over = new();

        /// <summary>A trial of Solitaire ends where the player gives up a deal. The next one never begins.</summary>
        public void PushGame(TData data)
        {
            if (data is SolitaireData { HasRequestedPlayerReset: true })
                over.Set();
        }

        public void PushAction(string action)
        {
            if (action == GameActions.EndGame)
                over.Set();
        }

        public async Task<QuitInfo> SelectQuit(CancellationToken ct)
        {
            await over.Wait(ct);
            return new QuitInfo(player, QuitReason.GameEnded);
        }
    }
}
