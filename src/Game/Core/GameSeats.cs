using System.Collections.Immutable;
using System.Runtime.ExceptionServices;

namespace Tavorin.Zorvik.Game.Core;

/// <summary>A seat at the table and the regions whose cards its player may not see.</summary>
public sealed class Seat<TData>(IGameClient<TData> client, ImmutableArray<byte> hiddenRegions)
    where TData : GameData
{
    public IGameClient<TData> Client => client;

    public void PushGame(TData data) => client.PushGame((TData)data.Hide(hiddenRegions));
}

/// <summary>All seats of a game. Each is shown the same state without what its player may not see.</summary>
public sealed class GameSeats<TData>(IEnumerable<Seat<TData>> seats) : IGameListener<TData>, IQuit
    where TData : GameData
{
    private readonly ImmutableArray<Seat<TData>> seats = [.. seats];

    public void PushGame(TData data)
    {
        foreach (var seat in seats)
            seat.PushGame(data);
    }

    /// <summary>Shows the state to one player only.</summary>
    public void PushGame(TData data, uint player) => seats.First(seat => seat.Client.PlayerId == player).PushGame(data);

    public void PushAction(string action)
    {
        foreach (var seat in seats)
            seat.Client.PushAction(action);
    }

    public Task<QuitInfo> SelectQuit(CancellationToken ct) => seats.Select(seat => seat.Client).FirstToQuit(ct);

    public void Connect(IServer<TData> server)
    {
        foreach (var seat in seats)
            seat.Client.Server = server;
    }

    /// <summary>Releases every seat, even if one of them fails. The first failure is thrown at the end.</summary>
    public void Cleanup()
    {
        ExceptionDispatchInfo? failure = null;
        foreach (var seat in seats)
        {
            try
            {
                seat.Client.Cleanup();
            }
            catch (Exception error)
            {
                failure ??= ExceptionDispatchInfo.Capture(error);
            }
        }
        failure?.Throw();
    }
}
