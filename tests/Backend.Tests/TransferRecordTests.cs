/*
 * Tests the records exchanged with the backend, with no client involved: their text, equality,
 * JSON, defaults and validation. JSON goes through RecordJson, which takes the type at run time,
 * so one theory can cover many records and even plain numbers and enums. The tests keep no state
 * and can run in any order. Several of them pin the exact text or hash, so a change of member
 * order or format shows up here.
 */
using System.Text;
using System.Text.Json;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Tests;

public class TransferRecordTests
{
    [Fact]
    public void A_record_in_a_log_shows_no_secret()
    {
        var login = new UserBasicLoginDTO { Username = "Ada", Password = "pw" };
        // The name of a secret member stays visible and only its value is masked. Lines end in \n
        // on each platform.
        Assert.Equal("class UserBasicLoginDTO {\n  Username: Ada\n  Password: ***\n}\n", $"{login}");

        var info = new ApplicationInfoDTO { Id = 7, ServerStatus = ServerStatusEnumDTO.Maintenance, Flags = new() { ["tutorial"] = "false" } };
        // A member without a value keeps its line, with nothing after the colon, and a dictionary
        // entry is shown as [key, value].
        Assert.Contains("  ServerStatus: Maintenance\n  Message: \n  BasePath: \n  Comment: \n  Flags: [tutorial, false]\n", $"{info}");
    }

    [Fact]
    public void Records_are_equal_when_all_they_hold_is()
    {
        // Each call of Profile builds new lists and items, so this holds only if lists are
        // compared by content, down to the nested records.
        Assert.Equal(Profile("a", "b"), Profile("a", "b"));
        Assert.Equal(Profile("a", "b").GetHashCode(), Profile("a", "b").GetHashCode());
        // The order of a list counts.
        Assert.NotEqual(Profile("a", "b"), Profile("b", "a"));
        // Records of two types differ even when neither has a value set. The type argument gives
        // both a common type to compare.
        Assert.NotEqual<TransferRecord>(new UserLoginDTO(), new UserLogin2DTO());
        Assert.Equal(41, new GetApplicationInfoParamsDTO().GetHashCode());
        // The hash starts at 41, and a member with a value multiplies it by 59 and adds its own
        // hash. An int is its own hash, so this is 2419 + 7 = 2426.
        Assert.Equal((41 * 59) + 7, new GuestSignupDTO { AvatarMediaId = 7 }.GetHashCode());

        static UserProfilePublicDTO Profile(params string[] items) => new()
        {
            UserId = 1,
            UserInventoryItems = [.. items.Select(item => new UserInventoryItemDTO { InventoryItem = new() { Name = item } })],
        };
    }

    /// <summary>Each record is read and written again. The result is the same text, or the one after it.</summary>
    [Theory]
    [InlineData(typeof(InventoryItemDTO), """{"id":17,"type":"card_deck","name":null,"description":null,"imageUrl":null,"contentKey":"k"}""")]
    [InlineData(typeof(InventoryItemDTO), """{"type":6}""", """{"id":0,"type":"card_deck","name":null,"description":null,"imageUrl":null,"contentKey":null}""")]
    [InlineData(typeof(UserFlagsDTO), """{"unheard":{"of":[]},"activated":true}""", """{"enabled":false,"activated":true}""")]
    [InlineData(typeof(FindUserParamsDTO), "{}", """{"freeText":null}""")]
    [InlineData(typeof(Oauth2TokensDTO), """{"access_token":"a","refresh_token":null}""")]
    [InlineData(typeof(UserProfile1DTO), """{"email":null,"firstName":null,"lastName":null,"dateOfBirth":"1990-05-17","userFlags":null,"userCurrencies":null,"roomId":null}""")]
    [InlineData(typeof(CreateRoomParamsDTO), "{}")]
    [InlineData(typeof(GetUserInvitesParamsDTO), "{}")]
    [InlineData(typeof(CheckForLobbyRoomParamsDTO), "{}", """{"room":null,"accessToken":null}""")]
    [InlineData(typeof(FriendRequestsInboxDTO), """{"invites":[{"dateCreated":"2026-05-01T12:00:00Z","fromUser":null,"invite-secret":"s"}]}""")]
    [InlineData(typeof(double), "1500", "1500.0")]
    [InlineData(typeof(double), "0.1")]
    [InlineData(typeof(double), "1E+300")]
    [InlineData(typeof(PaymentTypeDTO), "\"hard_coin\"")]
    [InlineData(typeof(PaymentTypeDTO), "0")]
    public void Json_has_every_member_in_order_and_numbers_only_for_what_was_never_set(Type type, string json, string? written = null) =>
        Assert.Equal(written ?? json, Encoding.UTF8.GetString(RecordJson.Write(Read(json, type))));

    [Fact]
    public void A_new_kind_of_payment_does_not_hide_the_store_but_any_other_unknown_word_is_an_error()
    {
        // The unknown word stands before other members, to show that reading goes on after it.
        const string Listing = """[{"id":1,"paymentType":"barter","index":2,"end":"2026-05-01T12:00:00.25Z"},{"id":2,"paymentType":"soft_coin"}]""";
        var items = (List<StoreItemDTO>)Read(Listing, typeof(List<StoreItemDTO>));

        // "barter" becomes 0, which is no named payment type, and the index 2 after it is still
        // read. The second item has no index and gets 0.
        Assert.Equal([(1, 0, 2), (2, PaymentTypeDTO.Softcoin, 0)], items.Select(item => (item.Id, item.PaymentType, item.Index)));
        // The date keeps its fraction and its Z when written; ToJson puts a space after the colon,
        // unlike the compact text of RecordJson.Write.
        Assert.Contains("\"end\": \"2026-05-01T12:00:00.25Z\"", items[0].ToJson());
        // The tolerance belongs to paymentType alone: the same word as a "type" throws.
        Assert.Throws<JsonException>(() => Read("""[{"type":"barter"}]""", typeof(List<StoreItemDTO>)));
        // It also covers only words, so an object in that place throws.
        Assert.Throws<JsonException>(() => Read("""[{"paymentType":{}}]""", typeof(List<StoreItemDTO>)));
    }

    [Fact]
    public void A_record_cannot_be_made_without_a_required_value()
    {
        // The ! only quiets the compiler; the constructor checks at run time. Both values are
        // null, and the failure names email.
        var failure = Assert.Throws<InvalidDataException>(() => new UserSignupDTO(null!, null!));
        Assert.Equal("email is a required property for UserSignupDTO and cannot be null", failure.Message);
    }

    [Fact]
    public void A_value_left_out_in_code_has_its_default_but_one_missing_in_a_reply_is_0()
    {
        // Defaults such as true, 15 and 180 belong to records made in code.
        Assert.Equal((true, 15, 180), (new PlayerDTO().IsReadyToPlay, new LiveStreamQualityDTO().FrameRate, new LiveStreamQualityDimensionsDTO().Width));
        Assert.Equal("error", new AppLogMessageDTO("").LogLevel);

        // The player is an empty object, so IsReadyToPlay is false here, though new PlayerDTO()
        // has true. Code that reads a reply can't count on the defaults.
        var room = (RoomDTO)Read("""{"players":{"joined":[{}]}}""", typeof(RoomDTO));
        Assert.False(room.Players!.Joined!.Single().IsReadyToPlay);
        var channel = (RoomChannelDTO)Read("""{"uuid":7,"streamingQuality":{"dimensions":{}}}""", typeof(RoomChannelDTO));
        Assert.Equal((7, 0, 0), (channel.Uuid, channel.StreamingQuality!.FrameRate, channel.StreamingQuality.Dimensions!.Width));
    }

    /// <summary>
    /// The faults are the rest of the row: four characters give one message, while five give none
    /// and so an empty list.
    /// </summary>
    [Theory]
    [InlineData("abcd", "Invalid value for FreeText, length must be greater than 5.")]
    [InlineData("abcde")]
    public void A_record_knows_what_is_wrong_with_it(string text, params string[] faults) =>
        Assert.Equal(faults, new FindUserParamsDTO(text).Validate().Select(fault => fault.ErrorMessage));

    /// <summary>
    /// Spaces at the ends and leading # signs go before the length is counted: " ##12345 " leaves
    /// five characters, "#1234" only four and so no search at all. A # inside the text stays and
    /// counts.
    /// </summary>
    [Theory]
    [InlineData(" ##12345 ", "12345")]
    [InlineData("a#b#c", "a#b#c")]
    [InlineData("#1234", null)]
    [InlineData("######", null)]
    [InlineData("  ", null)]
    public void A_search_begins_with_the_fifth_character(string typed, string? text) =>
        Assert.Equal(text, FindUserParamsDTO.For(typed)?.FreeText);

    /// <summary>
    /// Callers cast the result to the type they passed. The ! holds because no test here reads the
    /// JSON value null.
    /// </summary>
    private static object Read(string json, Type type) => RecordJson.Read(Encoding.UTF8.GetBytes(json), type)!;
}
