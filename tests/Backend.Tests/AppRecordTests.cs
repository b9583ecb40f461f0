/*
 * Checks how the backend's records become the objects the app works with, mostly through Convert.
 * The tests fix what is shared and what is copied: a room is a live view of its record, while a
 * profile takes its values at conversion and shares only the purse. They also cover the mapping of
 * enums, values that are missing, and lists with unknown or repeated entries. The tests build
 * their own records, in code or from JSON through Read, so they need no particular order.
 */
using System.Collections.Concurrent;
using System.Text;
using Tavorin.Nimbrel.Engine;
using Tavorin.Zorvik.Backend.Model;

namespace Tavorin.Zorvik.Backend.Tests;

public class AppRecordTests
{
    [Fact]
    public void All_views_of_a_room_see_its_changes()
    {
        var record = new RoomDTO
        {
            MatchServerInstanceURL = "udp://127.0.0.1:7777/",
            Players = new() { Joined = [new() { UserId = 7 }], Bots = [], Teams = new() },
        };
        // Two conversions of one record give two views of the same data, so a change made through
        // the first is read through the second.
        var (room, other) = (record.Convert(), record.Convert());

        room.UpdateMatchServerInstanceURL("udp://127.0.0.1:7777");
        Assert.Equal("udp://127.0.0.1:7777", other.MatchServerInstanceURL);
        room.Players.Joined[0].SetReadyToPlay(false);
        Assert.False(other.Players.Joined[0].IsReadyToPlay);

        Assert.Equal("NoTeams", room.GetTeamID(7));
        // The map is set on the record after the conversion and still takes effect. User 7 is in
        // both b and c and gets b, the one added first; user 8 is in neither and gets the same
        // answer as with no map at all.
        record.Players.Teams.TeamPlayersMap = new() { ["a"] = [1], ["b"] = [7], ["c"] = [7] };
        Assert.Equal(("b", "NoTeams"), (room.GetTeamID(7), room.GetTeamID(8)));

        // A missing value only throws when it is read.
        Assert.Equal("roomType", Assert.Throws<ArgumentOutOfRangeException>(() => room.Type).ParamName);
    }

    [Fact]
    public void A_profile_is_a_copy_but_for_the_purse_and_needs_its_states()
    {
        const string Profile = """
            {"userId":7,"userStatus":"in-game","profileImageVerifiedStatus":"on_hold","userFlags":{"activated":true},"userCurrencies":{"hardCoins":5},
             "userInventoryItems":[{"inventoryItem":{"id":1,"type":"card_deck","contentKey":"Front_Halcot"},"amount":1,"active":true}]}
            """;
        var record = Read<UserProfileDTO>(Profile);
        var user = record.Convert();
        (record.DisplayName, record.UserCurrencies!.HardCoins) = ("Ada", 6);

        // The record was changed after the conversion. DisplayName is still null because it was
        // copied, while HardCoins went from 5 to 6 because the purse is the same object.
        Assert.Equal((null, 6, UserStatus.InGame, ProfileImageStatus.Onhold),
            (user.DisplayName, user.UserCurrenciesDTO!.HardCoins, user.UserStatus, user.ProfileImageVerifiedStatus));
        var item = Assert.Single(user.UserInventoryItems);
        // The text says card_deck with a content key starting with Front_, which must come out as
        // CardFront. IsEquiped follows active, and IsNew is expected although the text has no
        // entry for it.
        Assert.Equal((InventoryItemType.CardFront, true, true), (item.InventoryItem!.Type, item.IsEquiped, item.IsNew));
        Assert.Same(item, user.UserInventoryItems.SelectItemOfType(InventoryItemType.CardFront));
        Assert.Null(user.UserInventoryItems.SelectItemOfType(InventoryItemType.Avatar));

        // Renaming the key makes the state go missing. Here the conversion itself throws, whereas
        // a room converts and throws only when the missing value is read.
        Assert.Throws<ArgumentOutOfRangeException>(() => Read<UserProfileDTO>(Profile.Replace("userStatus", "other")).Convert());
        Assert.Throws<ArgumentOutOfRangeException>(() => Read<UserProfileDTO>(Profile.Replace("profileImageVerifiedStatus", "other")).Convert());
    }

    [Fact]
    public void Kinds_are_the_same_on_both_sides_though_counted_from_0_and_from_1()
    {
        Same<UserStatusEnumDTO, UserStatus>(DtoExtensions.Convert);
        Same<ProfileImageStatusEnumDTO, ProfileImageStatus>(DtoExtensions.Convert);
        Same<RoomTypeEnumDTO, RoomType>(DtoExtensions.Convert);
        Same<NotificationsEnumDTO, Notifications>(DtoExtensions.Convert);
        Same<MarketingEnumDTO, Marketing>(DtoExtensions.Convert);
        Same<PeriodLimitEnumDTO, PeriodLimit>(DtoExtensions.Convert);
        Same<EventGoalProgressionStateDTO, ProgressionState>(DtoExtensions.Convert);
        // Three record values fall onto two app values, so the names can't be compared as above
        // and the results are listed in value order.
        Assert.Equal(
            [RewardState.Unclaimed, RewardState.Claimed, RewardState.Unclaimed], Enum.GetValues<RewardStateEnumDTO>().Select(DtoExtensions.Convert));

        var preferences = new UserPreferencesDTO
        {
            EnabledNotifications = [NotificationsEnumDTO.Calls, NotificationsEnumDTO.Sms],
            EnabledMarketing = [MarketingEnumDTO.Email],
        };
        // Going there and back has to give an equal record, which covers both directions of the
        // two enum lists.
        Assert.Equal(preferences, preferences.Convert().Convert());
        Assert.Equal("marketing", Assert.Throws<ArgumentOutOfRangeException>(() => ((Marketing)3).Convert()).ParamName);

        // Compares the names of the record's enum, in value order, with the names of the converted
        // values. A mapping that is off by one gives a neighbour's name, or a bare number if the
        // result is undefined. Case is ignored because Inprogress becomes InProgress.
        static void Same<TRecord, TApp>(Func<TRecord, TApp> convert)
            where TRecord : struct, Enum
            where TApp : struct, Enum =>
            Assert.Equal(
                Enum.GetNames<TRecord>(), Enum.GetValues<TRecord>().Select(value => $"{convert(value)}"), StringComparer.OrdinalIgnoreCase);
    }

    [Fact]
    public void A_registration_holds_no_birthday_and_maybe_the_friend_who_sent_the_link()
    {
        var person = new UserSignupData("a@b.c", "pw", null, null, null, UserAvatarMediaId: 5, MarketingMails: true, Referral: null);
        // The birthday is null here, yet the field is written, with the default date.
        Assert.Contains("\"dateOfBirth\": \"0001-01-01\"", person.Convert().ToJson());
        Assert.Equal((0, 7), (person.Convert().ReferralUserId,
            (person with { Referral = new(new() { UserId = 7 }) }).Convert().ReferralUserId));
    }

    [Theory]
    [InlineData("Ada", "pw", """{"username":"Ada","password":"pw","accessToken":"","refreshToken":""}""")]
    [InlineData("Zoë <&+'/>", "\"\\\n", """{"username":"Zoë <&+'/>","password":"\"\\\u000a","accessToken":"","refreshToken":""}""")]
    public void Credentials_with_any_characters_can_be_read_back(string name, string password, string text)
    {
        Assert.Equal(text, new UserCredentialsData(name, password).ToJson());
        var read = UserCredentialsData.FromJson(text);
        Assert.Equal((name, password, ""), (read.UserName, read.Password, read.RefreshToken));
        Assert.Null(UserCredentialsData.FromJson("{}").UserName);

        // This entry has Others of its own, but inside another list it must be written as the bare
        // text, so the nesting goes one level deep.
        var last = new UserCredentialsData(name, password) { Others = [read] };
        var several = new UserCredentialsData(null, null) { Others = [last, read] }.ToJson();
        Assert.EndsWith($",\"others\":[{text},{text}]}}", several);
        Assert.Equal([name, name], UserCredentialsData.FromJson(several).Others.Select(other => other.UserName));
    }

    /// <summary>
    /// A missing count leaves the whole limit of 3 and a count of 2 leaves 1. A count of 5 leaves
    /// 0, not -2.
    /// </summary>
    [Theory]
    [InlineData(null, false, 3)]
    [InlineData(2, false, 1)]
    [InlineData(5, true, 0)]
    public void A_goal_is_reached_with_its_limit(int? count, bool reached, int remaining)
    {
        var goal = new EventGoalProgress(
            new EventGoalProgressDTO
            {
                EventGoal = new() { Limit = 3, PeriodLimit = PeriodLimitEnumDTO.Day, RoomType = RoomTypeEnumDTO.None },
                EventProgress = count is null ? null : new() { Value = count.Value, UserId = 7, State = EventGoalProgressionStateDTO.Inprogress },
                Reward = new() { RewardState = RewardStateEnumDTO.None },
            },
            icon: null);

        Assert.Equal((reached, remaining, PeriodLimit.Day), (goal.IsAchieved, goal.RemainingTillAchieved, goal.Goal.PeriodLimit));
        // Without progress the goal still has a Progress object, marked by long.MinValue as user
        // and None as state.
        Assert.Equal(count is null ? (long.MinValue, ProgressionState.None) : (7, ProgressionState.InProgress),
            (goal.Progress.UserId, goal.Progress.State));
    }

    [Fact]
    public void An_unknown_game_hides_no_other_rating_and_of_two_ratings_the_first_counts()
    {
        var logged = new ConcurrentQueue<string>();
        using var listening = Log.Listen(entry => logged.Enqueue(entry.Message));
        // CHESS is logged and left out, the null entry is skipped, and the second SPADES is logged
        // and dropped, so 3 stays. EUCHRE has no rating but keeps its place with a null value.
        var ratings = new UserRatingData([Entry("CHESS", 1), Entry("HEARTS", 2), Entry("SPADES", 3), null, Entry("SPADES", 4), new() { GameCode = "EUCHRE" }]).Ratings;

        Assert.Equal([(GameMode.Hearts, 2), (GameMode.Spades, 3), (GameMode.Euchre, null)],
            ratings.Select(one => (one.Key, one.Value?.Rating)));
        Assert.Contains(logged, line => line.Contains("CHESS"));
        Assert.Contains(logged, line => line.Contains("same gameCode multiple times"));

        static UserGameRatingDTO Entry(string code, int rating) =>
            new() { GameCode = code, Rating = new() { Rating = rating, UserProfilePublic = new() } };
    }

    [Fact]
    public void Two_friend_requests_between_the_same_users_are_equal()
    {
        // The date takes no part in the equality, but the direction does: from 1 to 2 differs from
        // 2 to 1.
        Assert.Equal(Invite(1, 2, new(2026, 1, 1)), Invite(1, 2, new(2026, 2, 2)));
        Assert.NotEqual(Invite(1, 2, default), Invite(2, 1, default));

        static FriendInviteData Invite(long from, long to, DateTime date) =>
            new FriendInviteDTO { FromUser = new() { UserId = from }, ToUser = new() { UserId = to }, DateCreated = date }.Convert();
    }

    private static T Read<T>(string json) => RecordJson.Read<T>(Encoding.UTF8.GetBytes(json));
}
