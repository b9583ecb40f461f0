using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What the backend knows of a room: what is played there, who may join which match, and who may say how it is played.</summary>
public sealed record RoomRecord(Guid MatchID, GameMode GameMode, bool IsPrivate, string HostUserID, IReadOnlyCollection<string> UserIDs)
{
    public bool AgreesWith(AddZorvikClientMessage join) =>
        (join.MatchID, join.GameMode, join.IsPrivateRoom) == (MatchID, GameMode, IsPrivate)
        && UserIDs.Contains(join.UserID)
        && (!join.IsHost || join.UserID == HostUserID);
}
