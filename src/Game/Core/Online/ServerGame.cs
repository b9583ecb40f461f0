using System.Collections.Immutable;
using QorvCommons.Async.Runtime.Flow;

namespace Tavorin.Zorvik.Game.Core.Online;

/// <summary>A match on the game server: the same flow as everywhere, with people at their own devices and computer players here.</summary>
/// <param name="network">Leads to the devices.</param>
/// <param name="setup">The match.</param>
/// <param name="ct">Ends it.</param>
public sealed class ServerGame(IServerNetwork network, GameSetup setup, CancellationToken ct) : IGameVisitor<Task<IGameFlow>>
{
    private readonly Guid matchId = setup.Match.MatchId;

    /// <summary>Lets a trial replace parts of the host, such as its pauses and its chance.</summary>
    public Func<GameHost, GameHost> Adjust { private get; init; } = host => host;

    /// <summary>Listeners that see the whole game, all cards included, and have no part in it.</summary>
    public IReadOnlyCollection<object> Watching { private get; init; } = [];

    /// <summary>Waits until the tables of all players are built, but at most a minute.</summary>
    public async Task<IGameFlow> Visit<TData>(GameDefinition<TData> game)
        where TData : GameData
    {
        var start = game.NewGame(setup.Match.GetSeats(game), DefaultAutoPlayConstants.GetAutoMoveTime(setup.IsPrivate));
        var bots = setup.Bots.Select(bot => bot.UserID).ToHashSet();
        ImmutableArray<uint> people = [.. start.PlayerIds.Where(player => !bots.Contains(setup.Match.UserIds[player]))];

        var messenger = network.OpenServerMessenger(matchId);
        var disconnects = new SpecificDisconnectHandler(network, matchId);
        var quitter = new ServerClientsQuit(disconnects);
        var timer = new PauseMoveTimer();
        var turns = people.ToDictionary(player => player, _ => new TurnClock());
        var logger = new ServerFlowLogger(matchId);
        var host = Adjust(new GameHost
        {
            Delay = new PausableDelay(),
            ReadyMessenger = new MatchReadyMessengerServer(messenger, people),
            Scores = new MatchScoreSender(matchId, network, setup.Match.UserIds),
            Rankings = new BinaryRankingSender(start.PlayerIds, messenger),
            QuitHandler = new ServerQuitter(),
            Disconnects = new GenericDisconnectHandler(network, matchId, people),
            MoveTimeLimiter = setup.IsPrivate ? new InvariableMoveTimeLimiter() : new ReputationMoveTimeLimiter(start.PlayerIds, logger),
            Logger = logger,
        });
        var pauser = new MatchPauser(network, matchId, [new AfterCount([timer, .. turns.Values, .. new[] { host.Delay }.OfType<IPausable>()])]);
        try
        {
            var seats = start.PlayerIds.Select(player =>
                people.Contains(player) ? SeatPerson(player) : game.CreateComputerSeat(start, player, host, ct));
            if (Watching.Count > 0)
                seats = seats.Append(new Seat<TData>(new GameClient<TData>(GameData.NoPlayer, (_, _) => false, Watching, ct), []));
            var flow = await GameAssembly.Assemble(
                seats.Select(seat => new Select<Seat<TData>>(_ => Task.FromResult(seat))),
                () => game.CreateFlow(start, setup.Rules, isCapped: !setup.IsPrivate, host),
                ct,
                finish: token => Handshake.Hello.WaitForAll(messenger, people, token));
            flow.OnQuit += Release;
            return flow;
        }
        catch
        {
            Release();
            throw;
        }

        Seat<TData> SeatPerson(uint player)
        {
            var turn = turns[player];
            var late = new LatePlayer<TData>(
                turn, timer, game.CreateComputerPlayer(new InstantDelay(), Random.Shared),
                scoreSeconds: game.SecondsOfRoundEnd + start.GetTimeLimit(player), ct);
            var person = new BinaryClient<TData>(player, messenger, game.CreateFormat(setup.Rules, isOnServer: true));
            return new Seat<TData>(
                new GameClient<TData>(player, game.MustAct, [person, late, quitter], ct, turn: turn), game.GetHiddenRegions(start.SeatOf(player)));
        }

        void Release()
        {
            messenger.Dispose();
            disconnects.Dispose();
            pauser.Dispose();
        }
    }
}

/// <summary>Holds a match back until the game runs on the devices of all people.</summary>
public sealed class MatchReadyMessengerServer(IMessengerServer messenger, IReadOnlyCollection<uint> people) : IReadyMessengerServer
{
    public Task WaitForAllClientsReady(CancellationToken ct) => Handshake.Ready.WaitForAll(messenger, people, ct);
}
