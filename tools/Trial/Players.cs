/*
 * Plays the seats of some games as network clients, for a server at options.Port. Play starts a
 * task for each seat through Room and Join, runs the loop until all have ended or one has failed,
 * and then throws that failure. The seats share one LossyNetwork, but each has a scene object,
 * transport and ComputerDevice of its own. The loop comes first, since Join finds it through
 * GameLoop.Current.
 */
using Tavorin.Nimbrel.Flags;
using Tavorin.Nimbrel.Logging;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Net.Rooms;
using Tavorin.Zorvik.Net.Transport;
using Tavorin.Zorvik.Wire;

namespace Tavorin.Zorvik.Trial;

/// <summary>The players of some online games. Each has a device of its own, all in this process.</summary>
internal static class Players
{
    public static void Play(GameDefinition game, TrialOptions options)
    {
        using var loop = new GameLoop { Rest = options.Thinks ? 16 : 1 };
        FeatureFlags.SetEnabledFlags([]);
        var cable = new LossyNetwork(options.Loss, TimeSpan.FromMilliseconds(options.Delay));
        // A computer player who fails may never move again.
        var failure = new TaskCompletionSource();
        Failures.ReportTo(error => failure.TrySetException(error));
        // The failure task can end only with an error, so playing succeeds only through the
        // players. With Seed 5, First 2 and Games 2, the seeds are 7 and 8, as the server computes
        // them from the match numbers.
        var playing = Task.WhenAny(failure.Task, WaitForAll(
            [.. from number in Enumerable.Range(options.First, options.Games)
                from seat in Enumerable.Range(0, game.Players)
                select Join(Room(game, options, number, seat), options with { Seed = options.Seed + number }, cable)])).Unwrap();
        playing.ContinueWith(_ => loop.Quit(), TaskScheduler.Default).Forget();
        loop.Run();
        // The loop was quit by the end of this task, so here it only throws the error of a failed
        // player. Uncaught, that gives the process the exit code by which OnlineTrial.HasGivenUp
        // knows it.
        playing.GetAwaiter().GetResult();
    }

    /// <summary>Ends with the first player who fails: the others of the room would wait for ever.</summary>
    private static async Task WaitForAll(IReadOnlyCollection<Task> players)
    {
        await foreach (var player in Task.WhenEach(players))
            await player;
    }

    private static Task Join(ClientData room, TrialOptions options, LossyNetwork cable)
    {
        var place = new SceneObject(room.UserData.UserID, GameLoop.Current.Scene.Root);
        var network = place.Add(new MatchNetworkManager(place.Add(new ZorvikKcpPeerTransport { Network = cable })));
        IDelay delay = options.Thinks ? new EngineDelay() : new InstantDelay();
        return new ComputerDevice(network, room, delay, options.RandomOf).Play(CancellationToken.None);
    }

    /// <summary>
    /// The match's id carries the number: 255 ends in 000000ff, and OnlineTrial.NumberOf reads it
    /// back.
    /// </summary>
    private static ClientData Room(GameDefinition game, TrialOptions options, int number, int seat) => ClientData.Empty with
    {
        RoomData = new RoomConnectionData(
            "127.0.0.1", OnlineTrial.MatchOf(number), options.Port, IsPrivateRoom: !options.Capped, game.Mode, game.Players, number, game.Code),
        UserData = new UserConnectionData(
            $"{seat + 1}", 21, seat < 2 ? "Team1" : "Team2", AllowOfflineIfNoConnection: false, IsHost: seat == 0 && !options.Capped),
        GameRuleSettings = options.Rules,
    };
}
