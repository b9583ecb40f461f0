using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>What the seats of an online game need beyond those of a game on this device.</summary>
/// <param name="Chat">Carries what the players say.</param>
/// <param name="Status">Tells who is away or badly connected.</param>
/// <param name="Friends">Knows the friends of the local player.</param>
/// <param name="Voice">Lets the players hear each other.</param>
/// <param name="UserIds">The user ids of the people at the table, by player id.</param>
/// <param name="IsPrivate">Whether the players were invited.</param>
public sealed record OnlineSeats(
    IChatNetwork Chat,
    ISeatStatus Status,
    ISeatFriends Friends,
    ISeatVoice Voice,
    IReadOnlyDictionary<uint, string> UserIds,
    bool IsPrivate);

/// <summary>Tells of the players of a match: whether something began or ended, and for whom.</summary>
public interface ISeatStatus
{
    /// <summary>With the number of all who are away.</summary>
    event Action<bool, uint, int>? OnAnyAfk;

    event Action<bool, uint>? OnAnyBadLatency;

    event Action<bool, uint>? OnAnyBadConnection;

    /// <summary>Nothing comes from the table any more, or it does again.</summary>
    event Action<bool>? OnServerSilent;
}

public interface ISeatFriends
{
    /// <summary>Whether this is somebody else with an account, and no friend yet.</summary>
    Task<bool> CanInvite(string userHash, CancellationToken ct);

    Task<bool> IsInvitePending(string userHash, CancellationToken ct);

    /// <summary>Sends the invitation that the local player has confirmed.</summary>
    Task Invite(PlayerInviteUI seat, CancellationToken ct);
}

public interface ISeatVoice
{
    /// <summary>Puts the button to mute a player into the ring of the seat, at place 6.</summary>
    void SetUserID(PlayerUI seat, long userId, bool isLocal);
}

/// <summary>A device without friends and voices.</summary>
public sealed class NobodyKnown : ISeatFriends, ISeatVoice
{
    public Task<bool> CanInvite(string userHash, CancellationToken ct) => Task.FromResult(false);

    public Task<bool> IsInvitePending(string userHash, CancellationToken ct) => Task.FromResult(false);

    public Task Invite(PlayerInviteUI seat, CancellationToken ct) => Task.CompletedTask;

    public void SetUserID(PlayerUI seat, long userId, bool isLocal)
    {
    }
}
