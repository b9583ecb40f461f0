using Tavorin.Zorvik.Game.Core;
using Tavorin.Zorvik.Game.Core.Chat;
using Tavorin.Zorvik.Table.Chat;

namespace Tavorin.Zorvik.Table.Seats;

/// <summary>Makes the seats of a game, with their chat and their buttons. When the table closes, their event handlers are removed.</summary>
public sealed class PlayerUICreator(PlayerUIProvider provider, IEmoteLoader emoteLoader, IPhraseLoader phraseLoader)
{
    /// <param name="players">All players at the table.</param>
    /// <param name="getRegion">Gives the name of the region with a player's hand.</param>
    /// <param name="chatData">The emotes and phrases that the local player can choose from.</param>
    /// <param name="online">The services of an online game; null for an offline one.</param>
    public IReadOnlyDictionary<uint, PlayerUI> CreatePlayerUi(
        TablePlayers players, Func<uint, string> getRegion, ChatData chatData, OnlineSeats? online = null)
    {
        var seats = new Dictionary<uint, PlayerUI>();
        foreach (var (id, player) in players.Avatars)
        {
            var seat = provider.Create(id, players.YouOrName(id), player, players.Images[id], getRegion(id));
            seats.Add(id, seat);

            IChat chat = online is null
                ? new LocalChat(player.UserHash)
                : new MatchChat(online.Chat, players.Avatars.ToDictionary(other => other.Key, other => other.Value.UserHash));
            seat.EnableChat(chat, emoteLoader, phraseLoader, id == players.Local ? chatData : null).Forget();
            if (online is null)
                continue;

            seat.Follow(online.Status);
            // A guest may have opened the microphone in the room, and must be able to close it here.
            if ((!player.IsGuest || id == players.Local) && online.UserIds.TryGetValue(id, out var userId))
                AddVoice(seat, userId, id == players.Local, online);
            if (!player.IsGuest)
                AddInvite(seat, player, online.Friends).Forget();
        }
        return seats;
    }

    /// <summary>Adds the invite button. The game doesn't wait for the backend's answer, and goes on without the button if there is none.</summary>
    private static async Task AddInvite(PlayerUI seat, AvatarData player, ISeatFriends friends)
    {
        if (!await friends.CanInvite(player.UserHash, seat.Lifetime))
            return;
        var isPending = await friends.IsInvitePending(player.UserHash, seat.Lifetime);
        var invite = seat.Object.Add(new PlayerInviteUI(seat.RadialMenu, player.UserHash, player.UserName, seat.Color));
        invite.SetPendingInvite(isPending);
        invite.OnInvitePressed += pressed => friends.Invite(pressed, seat.Lifetime).Forget();
    }

    private static void AddVoice(PlayerUI seat, string userId, bool isLocal, OnlineSeats online)
    {
        try
        {
            if (!long.TryParse(userId, out var id))
                throw new FormatException($"UserId {userId} could not be converted from string to uint");
            online.Voice.SetUserID(seat, id, isLocal);
        }
        catch (Exception error) when (online.IsPrivate)
        {
            Log.Warning($"Voice set-up failed, which is fine only for a computer player: {error}");
        }
        catch (Exception error)
        {
            Log.Exception(error, "Voice set-up failed for the user");
        }
    }
}
