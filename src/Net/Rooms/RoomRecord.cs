using Tavorin.Zorvik.Net.Messages;

namespace Tavorin.Zorvik.Net.Rooms;

/// <summary>What the backend knows of a room: who may join which match, and who may say how it is played.</summary>
public sealed record RoomRecord(Guid MatchID, string HostUserID, IReadOnlyCollection<string> UserIDs)
{
    public bool AgreesWith(AddZorvikClientMessage join) =>
        join.MatchID == MatchID && UserIDs.Contains(join.UserID) && (!join.IsHost || join.UserID == HostUserID);
}
