using QorvCommons.Async.Runtime.Flow;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Tests;

/// <summary>Moves as the test says.</summary>
internal sealed class Input<TData>(Func<TData, uint, CancellationToken, Task<TData>> ask) : IAsyncInput<TData>
{
    public event Action<string>? OnAction;

    /// <summary>Answers only when the question has ended.</summary>
    public static Input<TData> Never { get; } = After(Clock.NoLimit);

    /// <summary>Answers with the unchanged state, after some seconds or when the question has ended.</summary>
    public static Input<TData> After(double seconds) => new(async (data, _, ct) =>
    {
        var end = Clock.Time + seconds;
        while (Clock.Time < end - 1e-6 && !ct.IsCancellationRequested)
            await Clock.NextFrame(CancellationToken.None);
        return data;
    });

    public Task<TData> Ask(TData data, uint player, CancellationToken ct) => ask(data, player, ct);

    public void Act(string action) => OnAction?.Invoke(action);
}

/// <summary>Keeps all states and actions of a game.</summary>
internal sealed class Watcher<TData> : IGameListener<TData>
{
    public List<TData> States { get; } = [];

    public List<string> Actions { get; } = [];

    public void PushGame(TData data) => States.Add(data);

    public void PushAction(string action) => Actions.Add(action);
}

internal static class Views
{
    /// <summary>The state that a player gets.</summary>
    public static TData SeenBy<TData>(this GameDefinition<TData> game, uint player, TData data)
        where TData : GameData
    {
        var seen = new Watcher<TData>();
        new Seat<TData>(new GameClient<TData>(player, (_, _) => false, [seen], default), game.GetHiddenRegions(data.SeatOf(player))).PushGame(data);
        return seen.States.Single();
    }

    /// <summary>The cards whose faces a player gets to know, in the order of their ids.</summary>
    public static IEnumerable<int> KnownTo<TData>(this GameDefinition<TData> game, uint player, TData data)
        where TData : GameData => game.SeenBy(player, data).Cards.Where(card => card.Face != default).Select(card => card.ID).Order();
}

/// <summary>Keeps what a seat answers.</summary>
internal sealed class Server<TData> : IServer<TData>
{
    public List<(uint Player, TData Answer)> Answers { get; } = [];

    public List<(uint Player, string Action)> Actions { get; } = [];

    public void Sync(uint sender, TData answer) => Answers.Add((sender, answer));

    public void Action(uint sender, string action) => Actions.Add((sender, action));
}

/// <summary>Leaves when the test says so.</summary>
internal sealed class Quitter : IQuit
{
    private readonly TaskCompletionSource<QuitInfo> quit = new();

    public void Quit(QuitInfo info) => quit.SetResult(info);

    public Task<QuitInfo> SelectQuit(CancellationToken ct) => quit.Task.WaitAsync(ct);
}

/// <summary>One list of what a game reports.</summary>
internal sealed class Outside(List<string> told) : IScoreSender, IRankingSender, IGameQuitHandler, IDisconnectHandler
{
    public Signal AllDisconnected { get; set; } = new();

    public Task BeginGameScore(CancellationToken ct)
    {
        told.Add("begin");
        return Task.CompletedTask;
    }

    public Task RestartGameScore(CancellationToken ct) => Task.CompletedTask;

    public Task<IReadOnlyList<RankingData>> EndGameScore(
        SeatTable<int> positions, RoomEndMethod endMethod, uint disconnectedPlayer, CancellationToken ct)
    {
        told.Add($"end {endMethod} {(disconnectedPlayer == GameData.NoPlayer ? "nobody" : disconnectedPlayer)}");
        return Task.FromResult<IReadOnlyList<RankingData>>([]);
    }

    public Task WaitForAllDisconnected(CancellationToken ct) => AllDisconnected.Wait(ct);

    public void SendToPlayers(IReadOnlyList<RankingData> rankings) => told.Add("rankings");

    public void QuitGame(QuitInfo info) => told.Add($"quit {info.Reason}");

    public void Cleanup() => told.Add("cleanup");
}
