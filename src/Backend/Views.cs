using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend;

// These classes always show the current content of a backend record. A change through one of them is seen by all others of the same record.

public sealed class UserProfilePublicData(UserProfilePublicDTO user)
{
    public long UserId => user.UserId;

    public string? DisplayName => user.DisplayName;

    public string? UserHash => user.UserHash;

    public AssetData? ProfileImage => user.ProfileImage.Convert();

    public UserStatus UserStatus => user.UserStatus.Convert();

    public bool IsGuest => user.Guest;

    /// <summary>The items that the user plays with.</summary>
    public IReadOnlyList<UserInventoryItemData> EquippedItems =>
        [.. (user.UserInventoryItems ?? []).Where(item => item.Active).Select(DtoExtensions.Convert)];
}

/// <summary>A game that users can choose.</summary>
public sealed class GamesData(GameDTO game)
{
    /// <summary>Makes a game that the backend doesn't know.</summary>
    public GamesData(long gameId, string gameCode, int playersMax)
        : this(new GameDTO { GameId = gameId, GameCode = gameCode, PlayersMax = playersMax })
    {
    }

    public long GameId => game.GameId;

    public int PlayersMax => game.PlayersMax;

    public int PlayersMin => game.PlayersMin;

    public string GameCode => game.GameCode!;

    public string? Title => game.Title;

    public bool Playable => game.Playable;

    public AssetData? GameInfoText => game.GameInfoText.Convert();

    public AssetData? GameInfoBannerImage => game.GameInfoBannerImage.Convert();

    public AssetData? GameInfoTitleImage => game.GameInfoTitleImage.Convert();

    public AssetData? GameInfoVideoPreviewImage => game.GameInfoVideoPreviewImage.Convert();

    public AssetData? CatalogImage => game.CatalogImage.Convert();
}

public sealed class RoomData(RoomDTO room)
{
    private const string NoTeams = "NoTeams";

    public long RoomId => room.RoomId;

    /// <summary>The host's user id.</summary>
    public long UserId => room.UserId;

    public GamesData Game => new(room.Game!);

    public RoomType Type => room.Type.Convert();

    public int NumberOfPlayers => room.NumberOfPlayers;

    public RoomPlayersData Players => new(room.Players!);

    /// <summary>The game server's address, such as "udp://host:7777".</summary>
    public string? MatchServerInstanceURL => room.MatchServerInstanceURL;

    public Guid MatchMatchId => room.MatchMatchId;

    public bool IsPrivateGame => Type == RoomType.Private;

    public void UpdateMatchServerInstanceURL(string newUrl) => room.MatchServerInstanceURL = newUrl;

    /// <summary>The first team that a user belongs to, or "NoTeams".</summary>
    public string GetTeamID(long userId) =>
        (room.Players!.Teams!.TeamPlayersMap ?? []).Where(team => team.Value.Contains(userId)).Select(team => team.Key).FirstOrDefault(NoTeams);
}

public sealed class RoomPlayersData(PlayersDTO players)
{
    public IReadOnlyList<RoomPlayerData> Joined => [.. players.Joined!.Select(player => new RoomPlayerData(player))];

    public IReadOnlyList<RoomBotData> Bots => [.. players.Bots!.Select(bot => new RoomBotData(bot))];

    public TeamsData Teams => new(players.Teams!);
}

public sealed class RoomPlayerData(PlayerDTO player)
{
    public UserProfilePublicData User => new(player.User!);

    /// <summary>The seat's number, from 1.</summary>
    public long Position => player.Position;

    public long UserId => player.UserId;

    public bool IsReadyToPlay => player.IsReadyToPlay;

    public void SetReadyToPlay(bool isReady) => player.IsReadyToPlay = isReady;
}

/// <summary>A computer player.</summary>
public sealed class RoomBotData(RoomBotDTO bot)
{
    public long FakeUserId => bot.FakeUserId;

    public string? Nickname => bot.Nickname;

    public AssetData? Image => bot.Image.Convert();

    public long Position => bot.Position;

    public string? TeamId => bot.TeamId;

    public IReadOnlyList<InventoryItemData> InventoryItems => [.. bot.UserInventoryItems!.Select(DtoExtensions.Convert)];
}

public sealed class TeamsData(TeamsDTO teams)
{
    /// <summary>The user ids of each team, by the team's id; null in a game without teams.</summary>
    public IReadOnlyDictionary<string, List<long>>? TeamPlayersMap => teams.TeamPlayersMap;
}

public sealed class RoomInviteData(RoomInviteDTO invite)
{
    public UserProfilePublicData FromUser => new(invite.FromUser!);

    public UserProfilePublicData ToUser => new(invite.ToUser!);

    public DateTime DateCreated => invite.DateCreated;

    public RoomData Room => new(invite.Room!);

    /// <inheritdoc cref="RoomInviteDTO.Position"/>
    public long Position => invite.Position;

    /// <summary>The token with which the invited user can join the room.</summary>
    public string? AccessToken => invite.AccessToken;
}

/// <summary>An invitation to be friends. Two are equal if they are between the same users.</summary>
public sealed class FriendInviteData(FriendInviteDTO invite) : IEquatable<FriendInviteData>
{
    public UserProfilePublicData FromUser => new(invite.FromUser!);

    public UserProfilePublicData ToUser => new(invite.ToUser!);

    public DateTime DateCreated => invite.DateCreated;

    private (long, long) Users => (FromUser.UserId, ToUser.UserId);

    public bool Equals(FriendInviteData? other) => other is not null && Users == other.Users;

    public override bool Equals(object? obj) => Equals(obj as FriendInviteData);

    public override int GetHashCode() => Users.GetHashCode();
}
