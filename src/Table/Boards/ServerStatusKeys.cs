using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>Shows a developer the messages for errors of the game server, each with a key.</summary>
public sealed class ServerStatusKeys(ServerStatusDisplay display) : Component, IUpdated
{
    private readonly Dictionary<Key, Action> keys = new()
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
        foreach (var (key, notify) in keys)
        {
            if (GameLoop.Current.Keys.WasReleased(key))
                notify();
        }
    }
}
