namespace Tavorin.Zorvik.Game.Core;

/// <summary>What can go wrong between a device and the game server. The numbers stand in packaged data.</summary>
public enum NetworkErrorType
{
    Undefined,
    Unexpected,
    TimedOut,
    ServerFull,
    AlreadyInRoom,
    RoomFull,
    FirstClientAlreadyInRoom,
    OtherPlayerRageQuit,
    JoinedInProgressGame,
    AfkKick,
    ConnectionLost,
    Choked,
    DeadLink,
    PlayerQuitBeforeGameStarted,
    GameStartTimeout,
    GameRestartTimeout,
    NoRestartPlayerDisconnected,
    NoRestartNoRoom,
    InvalidAddress,
}
