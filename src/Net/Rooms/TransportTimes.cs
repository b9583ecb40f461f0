namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>How long server and clients wait for each other, in milliseconds.</summary>
public static class TransportTimes
{
    /// <summary>After this silence the others in the room hear that a player is away.</summary>
    public const int AfkTime = 4000;

    /// <summary>A connection that is silent for so long is closed. A private room waits longer, once all its players have joined.</summary>
    public static int TimeoutTime(bool isPrivateRoom) => isPrivateRoom ? 60_000 : 30_000;
}
