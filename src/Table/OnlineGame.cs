using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Online;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table;

/// <summary>A game that runs on the game server. This device has one of its seats.</summary>
internal sealed class OnlineGame<TData>(GameDefinition<TData> game, GameSetup setup, TableServices services)
    where TData : GameData
{
    private readonly IDeviceNetwork network = services.Network as IDeviceNetwork
        ?? throw new InvalidOperationException("An online game needs a network that leads to a game server.");

    public async Task<IGameFlow> Create(Func<TableSetup<TData>, GameView<TData>> lay, CancellationToken ct)
    {
        var matchId = setup.Match.MatchId;
        var player = setup.Match.UserIds.First(user => user.Value == setup.LocalUserId).Key;
        var start = game.NewGame(setup.Match.GetSeats(game), DefaultAutoPlayConstants.GetAutoMoveTime(setup.IsPrivate));
        var timer = new PauseMoveTimer();
        var messenger = network.OpenClientMessenger(matchId);
        var status = new ServerStatusMatchMessenger(network, matchId);
        MatchPauser? pauser = null;
        IQuit quitter = new NeverQuit();
        var isRated = false;
        try
        {
            // The states from the game server already hide what this player may not see.
            var person = new PersonSeat<TData>(game, setup, services, player) { Status = status };
            var seat = (await person.Take(lay, start, hidden: [], Prepare, ct)).Client;
            seat.Server = new BinaryServer<TData>(messenger, game.CreateFormat(setup.Rules, isOnServer: false), seat);

            messenger.OnActionMessage += TellBeginning;
            var hello = Handshake.Hello.Give(messenger);
            var flow = new RemoteGameFlow(messenger, quitter, new ClientGameQuitter(network));
            flow.OnQuit += () =>
            {
                hello.Dispose();
                Release();
                seat.Cleanup();
            };
            if (setup is { IsPrivate: true, IsHost: false })
                TellRules();
            return flow;
        }
        catch
        {
            Release();
            throw;
        }

        void Prepare(GameView<TData> view)
        {
            (quitter, isRated) = (view, view.IsRated);
            view.OnOver += services.OnlineGameOver;
            view.MoveTimer = timer;
            view.OnPauseChanged += timer.OnPaused;
            // Nobody moves for a player who reads that the game can't go on.
            view.ServerStatusDisplay.OnFatalMessage += () => timer.OnPaused(true);
            view.AutoPlayer = new AutoInput<TData>(timer, game.CreateComputerPlayer(new InstantDelay(), setup.Random));
            // In a public game, no player can pause.
            if (setup.IsPrivate && start.PlayerIds.Length > 1)
                (view.PauseHandler, view.CanPause) = (pauser = new MatchPauser(network, matchId, [view]), setup.IsHost);
            if (!setup.Match.ByPlayer(setup.Avatars)[player].IsGuest)
                new BinaryRankingReceiver(messenger).OnRankingsReceived += view.UpdateRankings;
        }

        // By the first of these messages, the game server shows that the game has begun. Each deal of Solitaire is a game of its own.
        void TellBeginning(string action)
        {
            if (action == Handshake.Ready.Question || action == GameActions.StartGame)
                services.OnlineGameBegun(game.Code, isRated);
        }

        // The host has chosen the rules, and the guests haven't seen them yet.
        void TellRules()
        {
            var unusual = GameRules.FindUnusual(game.Rules, setup.Rules);
            if (unusual.Count > 0)
            {
                services.Inform("view.maingame.house_rules".Localise(), string.Join(
                    '\n', unusual.Select(rule => $"{rule.Rule.SettingTitleLocKey.Localise()} {rule.Option.TitleLocKey.Localise()}.")));
            }
        }

        void Release()
        {
            pauser?.Dispose();
            status.Dispose();
            messenger.Dispose();
        }
    }
}
