using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>The room of one game: its seats, and its game server.</summary>
public sealed class RoomDTO : TransferRecord
{
    public long RoomId { get; init; }

    /// <summary>The host's user id.</summary>
    public long UserId { get; set; }
    public GameDTO? Game { get; set; }
    public RoomTypeEnumDTO Type { get; set; }
    public int NumberOfPlayers { get; set; }
    public PlayersDTO? Players { get; set; }

    /// <summary>The game server's address, such as "udp://host:7777".</summary>
    [JsonPropertyName("serverInstanceURL")] public string? MatchServerInstanceURL { get; set; }

    /// <summary>The id of the room on the game server.</summary>
    [JsonPropertyName("serverMatchId")] public Guid MatchMatchId { get; set; }
}

public sealed class PlayersDTO : TransferRecord
{
    public List<PlayerDTO>? Joined { get; set; }
    public List<RoomBotDTO>? Bots { get; set; }
    public TeamsDTO? Teams { get; set; }
}

public sealed class PlayerDTO : TransferRecord
{
    public PlayerDTO(bool isReadyToPlay = true) => IsReadyToPlay = isReadyToPlay;

    [JsonConstructor]
    internal PlayerDTO()
    {
    }

    /// <summary>The seat's number, from 1.</summary>
    public long Position { get; set; }
    public string? TeamId { get; set; }
    public bool IsReadyToPlay { get; set; }
    public long UserId { get; set; }
    public UserProfilePublicDTO? User { get; set; }

    /// <summary>Whether the user has left the game, which may still go on.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingDefault)] public bool HasLeft { get; set; }
}

public sealed class RoomBotDTO : TransferRecord
{
    /// <summary>The seat's number, from 1.</summary>
    public long Position { get; set; }
    public string? TeamId { get; set; }

    /// <summary>The number that a computer player has in place of a user id.</summary>
    public long FakeUserId { get; set; }
    public string? Nickname { get; set; }
    public AssetDTO? Image { get; set; }
    public List<InventoryItemDTO>? UserInventoryItems { get; set; }
}

public sealed class TeamsDTO : TransferRecord
{
    /// <summary>The members of each team, by its id.</summary>
    public Dictionary<string, List<long>>? TeamPlayersMap { get; set; }
}

public sealed class RoomCreateDTO : TransferRecord
{
    public long GameId { get; set; }
    public RoomTypeEnumDTO Type { get; set; }
    [Secret] public string? DeviceToken { get; set; }
    public int NumberOfPlayers { get; set; }
}

public sealed class CreateRoomParamsDTO : TransferRecord
{
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingDefault)] public long GameId { get; set; }
}

public sealed class JoinRoomParamsDTO : TransferRecord
{
    /// <summary>The access token from the invitation.</summary>
    [Secret] public string? AccessToken { get; set; }
    [Secret] public string? DeviceToken { get; set; }
}

public sealed class LeaveRoomParamsDTO : TransferRecord
{
    [Secret] public string? DeviceToken { get; set; }
}

public sealed class KickFromRoomParamsDTO : TransferRecord
{
    public long UserId { get; set; }
}

public sealed class RoomRemoveBotParamsDTO : TransferRecord
{
    public long FakeUserId { get; set; }
}

public sealed class InviteFriendToRoomParamsDTO : TransferRecord
{
    public long FriendUserId { get; set; }
}

public sealed class CancelRoomInviteParamsDTO : TransferRecord
{
    public long FriendUserId { get; set; }
}

/// <summary>An invitation from one user to another into a private room.</summary>
public sealed class RoomInviteDTO : TransferRecord
{
    public UserProfilePublicDTO? FromUser { get; set; }
    public UserProfilePublicDTO? ToUser { get; set; }
    public DateTime DateCreated { get; set; }
    public RoomDTO? Room { get; set; }

    /// <summary>The seat that the invited user will have; 0 on older servers, which give the first free one.</summary>
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingDefault)] public long Position { get; set; }

    /// <summary>The token with which the invited user can join the room.</summary>
    [Secret] public string? AccessToken { get; set; }
}

public sealed class UserRoomInviteListDTO : TransferRecord
{
    public List<RoomInviteDTO>? Invite { get; set; }
}

public sealed class ListUserRoomInvitesDTO : TransferRecord
{
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] public List<RoomInviteDTO>? Invite { get; set; }
}

public sealed class GetUserInvitesParamsDTO : TransferRecord
{
    [JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] public RoomDTO? Room { get; set; }
    [Secret, JsonIgnore(Condition = JsonIgnoreCondition.WhenWritingNull)] public string? AccessToken { get; set; }
}

public sealed class LobbyDTO : TransferRecord
{
    public long LobbyId { get; init; }
    public GameDTO? Game { get; set; }
}

public sealed class JoinLobbyParamsDTO : TransferRecord
{
    [Secret] public string? DeviceToken { get; set; }
}

public sealed class LeaveLobbyParamsDTO : TransferRecord
{
    [Secret] public string? DeviceToken { get; set; }
}

/// <summary>The room in which the user has a seat; null while the user waits for one.</summary>
public sealed class CheckForLobbyRoomParamsDTO : TransferRecord
{
    public RoomDTO? Room { get; set; }
    [Secret] public string? AccessToken { get; set; }
}

/// <summary>The voice channel of a room's players.</summary>
public sealed class RoomChannelDTO : TransferRecord
{
    public string? AppId { get; init; }

    /// <summary>The user's number in the channel.</summary>
    public int Uuid { get; set; }
    public string? ChannelName { get; init; }
    [Secret] public string? ChannelToken { get; init; }
    public LiveStreamStartStateEnumDTO StreamingStartState { get; set; }
    public LiveStreamQualityDTO? StreamingQuality { get; set; }
}

public sealed class LiveStreamQualityDTO : TransferRecord
{
    public LiveStreamQualityDTO(int frameRate = 15, int liveBitrate = 200) => (FrameRate, LiveBitrate) = (frameRate, liveBitrate);

    [JsonConstructor]
    internal LiveStreamQualityDTO()
    {
    }

    public LiveStreamQualityDimensionsDTO? Dimensions { get; set; }
    public int FrameRate { get; set; }
    public int LiveBitrate { get; set; }
}

public sealed class LiveStreamQualityDimensionsDTO : TransferRecord
{
    public LiveStreamQualityDimensionsDTO(int height = 180, int width = 180) => (Height, Width) = (height, width);

    [JsonConstructor]
    internal LiveStreamQualityDimensionsDTO()
    {
    }

    public int Height { get; set; }
    public int Width { get; set; }
}
