namespace Tavorin.Zorvik.Game.Core;

/// <summary>Everything that can go wrong between a device and its match. The numbers travel and never change.</summary>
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

/// <summary>What an error means for the match, and where its texts are.</summary>
/// <param name="Code">Travels between the game server and the devices.</param>
/// <param name="ErrorMsg">For the log.</param>
/// <param name="TitleLocalisationKey">What happened.</param>
/// <param name="BodyLocalisationKey">What the player can do.</param>
/// <param name="IsFatal">Whether the match is over for this device.</param>
/// <param name="NetworkErrorType">The error that this is about.</param>
public sealed record NetworkErrorData(
    int Code, string ErrorMsg, string TitleLocalisationKey, string BodyLocalisationKey, bool IsFatal, NetworkErrorType NetworkErrorType);

/// <summary>A problem with a connection that is slow but not lost, or the end of that problem.</summary>
public enum ConnectionIssueType
{
    /// <summary>The connection is now fast, now slow.</summary>
    LatencyVariation,
    LatencyVariationFixed,
    HighLatency,
    LatencyNormalised,
}
