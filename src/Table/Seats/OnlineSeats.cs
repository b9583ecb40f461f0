using Tavorin.Zorvik.Game.Core.Chat;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>The services that the seats need only in an online game.</summary>
/// <param name="Chat">Sends the players' emotes and phrases.</param>
/// <param name="Status">Reports players who are away or have a bad connection.</param>
/// <param name="Friends">Knows the friends of the local player.</param>
/// <param name="Voice">The voice chat.</param>
/// <param name="UserIds">The user ids of all players but the computer players, by player id.</param>
/// <param name="IsPrivate">Whether it is a private game, whose players were invited.</param>
public sealed record OnlineSeats(
    IChatNetwork Chat,
    ISeatStatus Status,
    ISeatFriends Friends,
    ISeatVoice Voice,
    IReadOnlyDictionary<uint, string> UserIds,
    bool IsPrivate);

/// <summary>Events about the players of a match. Each tells whether something began or ended, and for which player.</summary>
public interface ISeatStatus
{
    /// <summary>A player went away or came back. The last value is the number of players who are away.</summary>
    event Action<bool, uint, int>? OnAnyAfk;

    event Action<bool, uint>? OnAnyBadLatency;

    event Action<bool, uint>? OnAnyBadConnection;

    /// <summary>Raised when the game server is silent, and when it answers again.</summary>
    event Action<bool>? OnServerSilent;
}

public interface ISeatFriends
{
    /// <summary>Whether this is another user with an account who isn't a friend yet.</summary>
    Task<bool> CanInvite(string userHash, CancellationToken ct);

    Task<bool> IsInvitePending(string userHash, CancellationToken ct);

    /// <summary>Sends the invitation, after the local player has confirmed it.</summary>
    Task Invite(PlayerInviteUI seat, CancellationToken ct);
}

public interface ISeatVoice
{
    /// <summary>Puts the mute buttons of a player into the seat's ring of buttons, and shows there what the player's camera sees.</summary>
    void SetUserID(PlayerUI seat, long userId, bool isLocal);
}

/// <summary>Friends and voice chat for a device that has neither.</summary>
public sealed class NoCompany : ISeatFriends, ISeatVoice
{
    public Task<bool> CanInvite(string userHash, CancellationToken ct) => Task.FromResult(false);

    public Task<bool> IsInvitePending(string userHash, CancellationToken ct) => Task.FromResult(false);

    public Task Invite(PlayerInviteUI seat, CancellationToken ct) => Task.CompletedTask;

    public void SetUserID(PlayerUI seat, long userId, bool isLocal)
    {
    }
}
