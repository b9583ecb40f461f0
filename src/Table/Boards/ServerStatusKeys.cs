using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Table.Seats;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// Lets a developer try what the table shows for troubles of an online game, each with a key. The marks for a player who is away, has an
/// uneven or a slow connection are on the developer's own seat while the key is held.
/// </summary>
/// <param name="display">Shows the errors.</param>
/// <param name="seat">The developer's seat; null in a game that is played alone, which has none.</param>
public sealed class ServerStatusKeys(ServerStatusDisplay display, PlayerUI? seat) : Component, IUpdated
{
    private readonly Dictionary<Key, Action<bool>> marks = seat is null ? [] : new()
    {
        [Key.A] = isAway => seat.OnPlayerAfk(isAway, seat.PlayerID, isAway ? 1 : 0),
        [Key.S] = seat.ShowPingSpikeIcon,
        [Key.D] = seat.ShowHighPingIcon,
    };

    private readonly Dictionary<Key, Action> errors = new()
    {
        [Key.F] = () => display.NotifyPlayerDisconnected(new QuitInfo(0, QuitReason.Undefined)),
        [Key.G] = display.NotifyStartTimeout,
        [Key.H] = display.NotifyRestartTimeout,
        [Key.J] = () => display.NotifyNetworkError(NetworkErrorType.Choked),
        [Key.K] = () => display.NotifyNetworkError(NetworkErrorType.AfkKick),
        [Key.L] = () => display.NotifyNetworkError(NetworkErrorType.InvalidAddress),
    };

    public void Update()
    {
        var keys = GameLoop.Current.Keys;
        foreach (var (key, show) in marks)
        {
            if (keys.WasPressed(key) || keys.WasReleased(key))
                show(keys.WasPressed(key));
        }
        foreach (var (key, notify) in errors)
        {
            if (keys.WasReleased(key))
                notify();
        }
    }
}
