/*
 * Gives the fixed choices in the records their numbers and their texts in JSON. RecordJson turns
 * on string enum converters, which write the text from JsonStringEnumMemberName or, where a member
 * has none, the member's own name. Numbering starts at 1, so the default 0 can be told apart from
 * a None that was chosen. Members without a number take the one after their predecessor, so a
 * member put in the middle shifts those below it. Changing a text changes what client and service
 * exchange, while renaming a member that has a text doesn't.
 */
using System.Text.Json.Serialization;

namespace Tavorin.Zorvik.Backend.Model;

// Each value is sent as the text beside it. A value that was never set is 0, which has no name and is sent as a number.

public enum ClientOsEnumDTO
{
    /// <summary>
    /// Without a text attribute, the member name itself is sent, in capitals: "ANDROID". The camel
    /// case policy of RecordJson covers property names, not enum values, so renaming this member
    /// changes the JSON.
    /// </summary>
    ANDROID = 1,
    IOS,
}

public enum EventGoalProgressionStateDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("in_progress")] Inprogress,
    [JsonStringEnumMemberName("finished")] Finished,
}

/// <summary>
/// The texts keep the leading "e" in lower case, unlike the member names, so the attributes can't
/// be dropped without changing the JSON.
/// </summary>
public enum EventMessageEnumDTO
{
    [JsonStringEnumMemberName("eNewRoomInvites")] ENewRoomInvites = 1,
    [JsonStringEnumMemberName("eRoomInviteDeclined")] ERoomInviteDeclined,
    [JsonStringEnumMemberName("eRoomInviteCancelled")] ERoomInviteCancelled,
    [JsonStringEnumMemberName("eRoomOccupancyChanged")] ERoomOccupancyChanged,
    [JsonStringEnumMemberName("eRefreshRoomInviteOutbox")] ERefreshRoomInviteOutbox,
    [JsonStringEnumMemberName("eRefreshFriendInviteOutbox")] ERefreshFriendInviteOutbox,
    [JsonStringEnumMemberName("eNewFriendInvites")] ENewFriendInvites,
    [JsonStringEnumMemberName("eFriendInviteAccepted")] EFriendInviteAccepted,
    [JsonStringEnumMemberName("eFriendInviteDeclined")] EFriendInviteDeclined,
    [JsonStringEnumMemberName("eFriendInviteCancelled")] EFriendInviteCancelled,
    [JsonStringEnumMemberName("ePublicRoomFound")] EPublicRoomFound,
    [JsonStringEnumMemberName("eUpdateRoomPlayersReady")] EUpdateRoomPlayersReady,
    [JsonStringEnumMemberName("eKickedFromRoom")] EKickedFromRoom,
    [JsonStringEnumMemberName("eHostLeftRoom")] EHostLeftRoom,
}

/// <summary>
/// The texts for the two coins match those of StoreItemTypeDTO, but their numbers are swapped: soft
/// coins are 2 here and 3 there.
/// </summary>
public enum InventoryItemTypeDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("soft_coin")] Softcoin,
    [JsonStringEnumMemberName("hard_coin")] Hardcoin,
    [JsonStringEnumMemberName("emote")] Emote,
    [JsonStringEnumMemberName("phrase")] Phrase,
    [JsonStringEnumMemberName("card_deck")] Carddeck,
    [JsonStringEnumMemberName("card_back")] Cardback,
    [JsonStringEnumMemberName("table")] Table,
    [JsonStringEnumMemberName("avatar")] Avatar,
}

public enum LiveStreamingEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("ok_for_streaming")] Okforstreaming,
    [JsonStringEnumMemberName("not_in_room")] Notinroom,
    [JsonStringEnumMemberName("not_in_private_room")] Notinprivateroom,
    [JsonStringEnumMemberName("user_not_streaming_enabled")] Usernotstreamingenabled,
    [JsonStringEnumMemberName("platform_streaming_concurrency_limit_reached")] Platformstreamingconcurrencylimitreached,
    [JsonStringEnumMemberName("platform_streaming_total_limit_reached")] Platformstreamingtotallimitreached,
}

/// <summary>
/// There is no None here: 1 already means that nothing is streamed, and a value that was never set
/// stays 0.
/// </summary>
public enum LiveStreamStartStateEnumDTO
{
    [JsonStringEnumMemberName("no_streaming")] Nostreaming = 1,
    [JsonStringEnumMemberName("voice_only")] Voiceonly,
    [JsonStringEnumMemberName("voice_only_start_muted")] Voiceonlystartmuted,
    [JsonStringEnumMemberName("video_and_voice")] Videoandvoice,
    [JsonStringEnumMemberName("video_and_voice_start_muted")] Videoandvoicestartmuted,
}

/// <summary>
/// The numbers are consecutive, not bits, so one value holds one choice: Email (2) combined with
/// Sms (3) by "or" gives 3, which is just Sms.
/// </summary>
public enum MarketingEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("email")] Email,
    [JsonStringEnumMemberName("sms")] Sms,
}

public enum NotificationsEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("calls")] Calls,
    [JsonStringEnumMemberName("email")] Email,
    [JsonStringEnumMemberName("sms")] Sms,
}

/// <summary>
/// The numbers are written out because 2 belongs to no member. Without them Hardcoin would become 2
/// and Softcoin 3, and a 3 that meant hard coins would then mean soft coins.
/// </summary>
public enum PaymentTypeDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("hard_coin")] Hardcoin = 3,
    [JsonStringEnumMemberName("soft_coin")] Softcoin = 4,
}

public enum PeriodLimitEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("day")] Day,
    [JsonStringEnumMemberName("week")] Week,
    [JsonStringEnumMemberName("month")] Month,
    [JsonStringEnumMemberName("year")] Year,
}

/// <summary>
/// Has the same numbers as ClientOsEnumDTO but writes lower-case text, "android" instead of
/// "ANDROID", so the two can't replace each other in a record.
/// </summary>
public enum PlatformEnumDTO
{
    [JsonStringEnumMemberName("android")] Android = 1,
    [JsonStringEnumMemberName("ios")] Ios,
}

public enum ProfileImageStatusEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("unverified")] Unverified,
    [JsonStringEnumMemberName("verified")] Verified,
    [JsonStringEnumMemberName("on_hold")] Onhold,
    [JsonStringEnumMemberName("reject_brand_or_trademark")] Rejectbrandortrademark,
    [JsonStringEnumMemberName("reject_indecent")] Rejectindecent,
}

public enum RewardStateEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("claimed")] Claimed,
    [JsonStringEnumMemberName("unclaimed")] Unclaimed,
}

/// <summary>
/// Has no member for an unknown ending. A RoomEndDTO whose EndMethod was never set holds 0, which
/// is none of these.
/// </summary>
public enum RoomEndMethodEnumDTO
{
    [JsonStringEnumMemberName("game_finished")] Gamefinished = 1,
    [JsonStringEnumMemberName("player_disconnected")] Playerdisconnected,
    [JsonStringEnumMemberName("room_error")] Roomerror,
    [JsonStringEnumMemberName("game_restart")] Gamerestart,
}

public enum RoomTypeEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("private")] Private,
    [JsonStringEnumMemberName("public")] Public,
}

public enum ServerStatusEnumDTO
{
    [JsonStringEnumMemberName("ok")] Ok = 1,
    [JsonStringEnumMemberName("maintenance")] Maintenance,
    [JsonStringEnumMemberName("offline")] Offline,
}

public enum StartupMessageTypeDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("accept")] Accept,
    [JsonStringEnumMemberName("retry")] Retry,
    [JsonStringEnumMemberName("blocking")] Blocking,
    [JsonStringEnumMemberName("link")] Link,
}

/// <summary>
/// Convert to InventoryItemTypeDTO by name, not by number. Pack exists only here and moves Avatar
/// to 10, so a cast would turn a Pack (9) into an Avatar (9), and Hardcoin (2) into Softcoin (2).
/// </summary>
public enum StoreItemTypeDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("hard_coin")] Hardcoin,
    [JsonStringEnumMemberName("soft_coin")] Softcoin,
    [JsonStringEnumMemberName("emote")] Emote,
    [JsonStringEnumMemberName("phrase")] Phrase,
    [JsonStringEnumMemberName("card_deck")] Carddeck,
    [JsonStringEnumMemberName("card_back")] Cardback,
    [JsonStringEnumMemberName("table")] Table,
    [JsonStringEnumMemberName("pack")] Pack,
    [JsonStringEnumMemberName("avatar")] Avatar,
}

/// <summary>
/// A coarser grouping than StoreItemTypeDTO. Its members have no text attributes, so they are sent
/// as "Coins" and "Customisation", with the capital letter.
/// </summary>
public enum StoreItemTypeEnumDTO
{
    Coins = 1,
    Customisation,
}

public enum UserStatusEnumDTO
{
    [JsonStringEnumMemberName("none")] None = 1,
    [JsonStringEnumMemberName("online")] Online,
    [JsonStringEnumMemberName("offline")] Offline,
    [JsonStringEnumMemberName("away")] Away,
    /// <summary>
    /// This text and the next use hyphens, where other enums here use underscores.
    /// </summary>
    [JsonStringEnumMemberName("in-game")] InGame,
    [JsonStringEnumMemberName("searching-for-game")] SearchingForGame,
}
