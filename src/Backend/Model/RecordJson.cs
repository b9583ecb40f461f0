/*
 * Turns records into UTF-8 JSON and back, with one set of options for both directions. Write looks
 * up the generated code by the value's runtime type, so a record held in an object variable is
 * written with its own properties; Read takes the type from the caller, and its generic form only
 * adds a cast. A type that the context doesn't know fails when it is used, not when it is
 * compiled. The two converters below adjust single values: DoubleWithPoint is part of the options
 * and so covers doubles in general, while KnownOrZero wraps the enum converter that those options
 * supply.
 */
using System.Globalization;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;
using Tavorin.Nimbrel.Services;

namespace Tavorin.Zorvik.Backend.Model;

/// <summary>
/// Writes and reads records as JSON, for client and service alike. The compiler generates the code, so that the app starts
/// fast. Each type that an operation takes or returns needs a line here, and so does a record that none of these contains.
/// </summary>
[JsonSourceGenerationOptions(
    PropertyNamingPolicy = JsonKnownNamingPolicy.CamelCase, UseStringEnumConverter = true, Converters = [typeof(DoubleWithPoint)])]
[JsonSerializable(typeof(ActivateInventoryItemParamsDTO))]
[JsonSerializable(typeof(ActivateUserDTO))]
[JsonSerializable(typeof(AppClientCompatibilityDTO))]
[JsonSerializable(typeof(AppInfoDTO))]
[JsonSerializable(typeof(AppLogMessageDTO))]
[JsonSerializable(typeof(AppMessageDTO))]
[JsonSerializable(typeof(ApplicationInfoDTO))]
[JsonSerializable(typeof(AvatarImageDTO))]
[JsonSerializable(typeof(BooleanFlagDTO))]
[JsonSerializable(typeof(BuyStoreItemParamsDTO))]
[JsonSerializable(typeof(CancelRoomInviteParamsDTO))]
[JsonSerializable(typeof(CheckForLobbyRoomParamsDTO))]
[JsonSerializable(typeof(ClaimUserEventRewardParamsDTO))]
[JsonSerializable(typeof(CreateApplicationInfoParamsDTO))]
[JsonSerializable(typeof(CreateRoomParamsDTO))]
[JsonSerializable(typeof(CreateSoloGameResultParamsDTO))]
[JsonSerializable(typeof(DeepLinkAppendableDataParamsDTO))]
[JsonSerializable(typeof(DeepLinkDTO))]
[JsonSerializable(typeof(EventAppFreezeParamsDTO))]
[JsonSerializable(typeof(FileContextDTO))]
[JsonSerializable(typeof(FindUserParamsDTO))]
[JsonSerializable(typeof(FriendInviteListDTO))]
[JsonSerializable(typeof(FriendRequestResponseDTO))]
[JsonSerializable(typeof(FriendRequestsInboxDTO))]
[JsonSerializable(typeof(GamePointsDTO))]
[JsonSerializable(typeof(GameScoreDTO))]
[JsonSerializable(typeof(GameServerDTO))]
[JsonSerializable(typeof(GetApplicationInfoParamsDTO))]
[JsonSerializable(typeof(GetUserInvitesParamsDTO))]
[JsonSerializable(typeof(GuestSignupDTO))]
[JsonSerializable(typeof(GuestUpgradeDTO))]
[JsonSerializable(typeof(InlineObject1DTO))]
[JsonSerializable(typeof(InlineObject2DTO))]
[JsonSerializable(typeof(InviteFriendToRoomParamsDTO))]
[JsonSerializable(typeof(JoinLobbyParamsDTO))]
[JsonSerializable(typeof(JoinRoomParamsDTO))]
[JsonSerializable(typeof(KickFromRoomParamsDTO))]
[JsonSerializable(typeof(LeaderBoardDTO))]
[JsonSerializable(typeof(LeaveLobbyParamsDTO))]
[JsonSerializable(typeof(LeaveRoomParamsDTO))]
[JsonSerializable(typeof(LegalDTO))]
[JsonSerializable(typeof(List<ApplicationInfoDTO>))]
[JsonSerializable(typeof(List<EventGoalProgressDTO>))]
[JsonSerializable(typeof(List<GameDTO>))]
[JsonSerializable(typeof(List<InventoryItemDTO>))]
[JsonSerializable(typeof(List<MessageDeviceTokenDTO>))]
[JsonSerializable(typeof(List<MyLeaderBoardDTO>))]
[JsonSerializable(typeof(List<PlannedUpdateDTO>))]
[JsonSerializable(typeof(List<StartupMessageDTO>))]
[JsonSerializable(typeof(List<StoreItemDTO>))]
[JsonSerializable(typeof(List<UserDTO>))]
[JsonSerializable(typeof(List<UserGameRatingDTO>))]
[JsonSerializable(typeof(List<UserInventoryItemDTO>))]
[JsonSerializable(typeof(List<UserProfilePublicDTO>))]
[JsonSerializable(typeof(List<UserStatsDTO>))]
[JsonSerializable(typeof(ListUserRoomInvitesDTO))]
[JsonSerializable(typeof(LobbyDTO))]
[JsonSerializable(typeof(MockGiveCoinsParamsDTO))]
[JsonSerializable(typeof(MyLeaderBoardAllOfDTO))]
[JsonSerializable(typeof(MissingPlayersDTO))]
[JsonSerializable(typeof(NewHighScoresDTO))]
[JsonSerializable(typeof(Oauth2TokensDTO))]
[JsonSerializable(typeof(PasswordResetDTO))]
[JsonSerializable(typeof(PasswordResetEmailResponseDTO))]
[JsonSerializable(typeof(PasswordUpdateRequestDTO))]
[JsonSerializable(typeof(PaymentTypeDTO))]
[JsonSerializable(typeof(ProgressionEventDTO))]
[JsonSerializable(typeof(RefreshTokensDTO))]
[JsonSerializable(typeof(RoomChannelDTO))]
[JsonSerializable(typeof(RoomCreateDTO))]
[JsonSerializable(typeof(RoomEndDTO))]
[JsonSerializable(typeof(RoomRemoveBotParamsDTO))]
[JsonSerializable(typeof(ServiceExceptionDTO))]
[JsonSerializable(typeof(SetAvatarParamsDTO))]
[JsonSerializable(typeof(SetDisplayNameDTO))]
[JsonSerializable(typeof(SoloGameResultDTO))]
[JsonSerializable(typeof(UserBasicLoginDTO))]
[JsonSerializable(typeof(UserLogin2DTO))]
[JsonSerializable(typeof(UserLoginDTO))]
[JsonSerializable(typeof(UserOAuth2LoginDTO))]
[JsonSerializable(typeof(UserPreferencesDTO))]
[JsonSerializable(typeof(UserProfile1DTO))]
[JsonSerializable(typeof(UserProfileDTO))]
[JsonSerializable(typeof(UserProfilePublicDTO))]
[JsonSerializable(typeof(UserRoomInviteListDTO))]
[JsonSerializable(typeof(UserSignupDTO))]
[JsonSerializable(typeof(double))]
public sealed partial class RecordJson : JsonSerializerContext
{
    /// <summary>Writes a record, or a list of records, as it is sent.</summary>
    public static byte[] Write(object value) => JsonSerializer.SerializeToUtf8Bytes(value, value.GetType(), Default);

    /// <inheritdoc cref="Read(ReadOnlySpan{byte}, Type)"/>
    public static T Read<T>(ReadOnlySpan<byte> json) => (T)Read(json, typeof(T))!;

    /// <exception cref="JsonException">The text is no JSON, or not of this type.</exception>
    public static object? Read(ReadOnlySpan<byte> json, Type type) => JsonSerializer.Deserialize(json, type, Default);
}

/// <summary>Writes numbers of this type always with a decimal point, such as "1.0".</summary>
internal sealed class DoubleWithPoint : JsonConverter<double>
{
    /// <summary>
    /// Takes "1" and "1.0" alike, so the decimal point matters only for writing. A number in quotes
    /// is refused.
    /// </summary>
    public override double Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => reader.GetDouble();

    /// <summary>
    /// Writes raw text because WriteNumberValue would shorten 1.0 to "1".
    /// </summary>
    public override void Write(Utf8JsonWriter writer, double value, JsonSerializerOptions options)
    {
        // The invariant culture keeps the point a point; a culture with a decimal comma would give
        // "0,5", which is no JSON number.
        var text = value.ToString(CultureInfo.InvariantCulture);
        // Only text that looks like a whole number gets the suffix: 1500 becomes "1500.0", while
        // "0.5" stays as it is. "1E+16" has an exponent, and "1E+16.0" would be no valid number.
        // WriteRawValue checks its input, so NaN and the infinities, which JSON can't express, end
        // in an exception.
        writer.WriteRawValue(text.AsSpan().ContainsAny(".EN∞") ? text : $"{text}.0");
    }
}

/// <summary>Reads a value that this version doesn't know as 0, so that the rest of the record can still be used.</summary>
internal sealed class KnownOrZero<TEnum> : JsonConverter<TEnum>
    where TEnum : struct, Enum
{
    /// <summary>
    /// With RoomTypeEnumDTO as TEnum, "public" gives Public (3), and an unlisted text such as
    /// "ranked" gives 0, which differs from None (1). Callers therefore have to expect a value
    /// without a name.
    /// </summary>
    public override TEnum Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        // The filter on the catch lets only unknown text become 0. Values of the wrong kind, such
        // as true or an object, still throw, as they point to a malformed record and not to a
        // newer version. A number without a member doesn't throw at all: it is kept as that
        // number.
        try
        {
            // Uses the overload that takes the reader by reference, so that it reads just this
            // value from the middle of the record and leaves the rest to the caller.
            return JsonSerializer.Deserialize(ref reader, Known(options));
        }
        catch (JsonException) when (reader.TokenType == JsonTokenType.String)
        {
            // A string is a single token and the reader still stands on it, as the serializer
            // expects after a converter. Nothing has to be skipped before the next property is
            // read.
            return default;
        }
    }

    /// <summary>
    /// Writing has no special case: a named value goes out as its text, and a 0 from an unknown
    /// text goes out as the number 0, so the text that was read is lost.
    /// </summary>
    public override void Write(Utf8JsonWriter writer, TEnum value, JsonSerializerOptions options) =>
        JsonSerializer.Serialize(writer, value, Known(options));

    /// <summary>
    /// Fetches the converter that the options hold for the enum itself. This class must therefore
    /// be attached to single properties: if it were registered in the options or on the enum type,
    /// the lookup would return this class again, and Read and Write would call themselves without
    /// end.
    /// </summary>
    private static JsonTypeInfo<TEnum> Known(JsonSerializerOptions options) => (JsonTypeInfo<TEnum>)options.GetTypeInfo(typeof(TEnum));
}
