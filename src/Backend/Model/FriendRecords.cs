/*
 * Carries friend requests between client and service as plain data. RecordJson lists the two list
 * records and the response; FriendInviteDTO and InviteDTO are reached through those lists.
 */
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>A friend request from one user to another.</summary>
public sealed class FriendInviteDTO : TransferRecord
{
    public UserProfilePublicDTO? FromUser { get; set; }
    public UserProfilePublicDTO? ToUser { get; set; }
    public DateTime DateCreated { get; set; }
}

public sealed class FriendInviteListDTO : TransferRecord
{
    public List<FriendInviteDTO>? Invites { get; set; }
}

public sealed class FriendRequestResponseDTO : TransferRecord
{
    /// <summary>Whether the user accepts the request.</summary>
    public bool Rsvp { get; set; }
}

public sealed class InviteDTO : TransferRecord
{
    public DateTime DateCreated { get; init; }
    public UserProfilePublicDTO? FromUser { get; set; }
    /// <summary>
    /// The explicit name overrides the camel case policy, which would give "inviteSecret".
    /// </summary>
    [Secret, JsonPropertyName("invite-secret")] public string? InviteSecret { get; init; }
}

public sealed class FriendRequestsInboxDTO : TransferRecord
{
    public List<InviteDTO>? Invites { get; init; }
}
