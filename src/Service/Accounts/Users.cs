using System.Data.Common;
using System.Security.Cryptography;
using System.Text;
using Dapper;
using Tavorin.Zorvik.Service.Play;
using Tavorin.Zorvik.Service.Social;

namespace Tavorin.Zorvik.Service.Accounts;

/// <summary>The accounts, and what users see of them.</summary>
internal static class Users
{
    /// <summary>Without O and 0, or I and 1, which look alike.</summary>
    private const string HashLetters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

    /// <summary>The name of a guest who has not chosen one, as an SQL expression over a row of the table "user".</summary>
    public const string NameOfGuest = "'Guest-' || substr(hash, 1, 4)";

    /// <summary>Makes an account without an address and a password. Registered users are asked for their name later.</summary>
    public static long Create(Call call, bool guest)
    {
        var hash = RandomNumberGenerator.GetString(HashLetters, 8);
        var id = call.Data.ExecuteScalar<long>(
            """
            INSERT INTO user (hash, link_secret, display_name, preferences, hard_coins, created_at)
            VALUES (@hash, @Secret, @Name, @Preferences, 0, @Now) RETURNING id
            """,
            new
            {
                hash,
                Secret = RandomNumberGenerator.GetHexString(16),
                Name = guest ? $"Guest-{hash[..4]}" : null,
                Preferences = Json(null),
                call.Now,
            });
        Items.GiveFirst(call, id);
        Goals.Count(call, id, GoalEvent.AccountCreated);
        return id;
    }

    /// <summary>Gives an account an address and a password to sign in with.</summary>
    /// <param name="call">The request.</param>
    /// <param name="id">The user.</param>
    /// <param name="person">What the user has entered.</param>
    /// <param name="password">The hash of the password.</param>
    public static void Register(Call call, long id, GuestUpgradeDTO person, string password)
    {
        CheckIsFree(call.Data, person.Email, id);
        call.Data.Execute(
            $"""
            UPDATE user SET email = @Email, password = @password, activated = 0, display_name = NULLIF(display_name, {NameOfGuest})
            WHERE id = @id
            """,
            new { id, person.Email, password });
        Ratings.GivePlaces(call, [id]);
        Referrals.Note(call, id, person.ReferralUserId);
        Referrals.Keep(call, id);
        var preferences = Preferences(call, id);
        preferences.EnabledMarketing = person.MarketingEmails ? [MarketingEnumDTO.Email] : [];
        SetPreferences(call, id, preferences);
    }

    /// <summary>
    /// Whether a user has confirmed the address. While the service sends no letters, nobody can, and it counts as confirmed. That is stored
    /// nowhere, so that a host who forgets the letters at one start doesn't confirm every address for good.
    /// </summary>
    public static bool IsConfirmed(Call call, User user) => user.Activated || call.Settings.Mail is null;

    /// <summary>Refuses an address that another user has.</summary>
    public static void CheckIsFree(DbConnection data, string? email, long userId)
    {
        if (data.ExecuteScalar<bool>("SELECT EXISTS (SELECT 1 FROM user WHERE email = @email AND id <> @userId)", new { email, userId }))
            throw new Refusal("EMAIL_IN_USE", "There is an account with this address already.");
    }

    public static User Get(Call call, long id) =>
        call.Data.QuerySingleOrDefault<User>("SELECT * FROM user WHERE id = @id", new { id }) ?? throw Refusal.NotFound;

    /// <summary>Finds a user by id or by hash. In a friend's link, the hash is followed by a secret, which has to be right.</summary>
    public static UserProfilePublicDTO? Find(Call call, string text)
    {
        var parts = text.Split('-', 2);
        var user = call.Data.QueryFirstOrDefault<User>(
            "SELECT * FROM user WHERE enabled AND (hash = @Hash AND link_secret = COALESCE(@Secret, link_secret) OR id = @Id) ORDER BY id = @Id",
            new { Hash = parts[0], Secret = parts.ElementAtOrDefault(1), Id = long.TryParse(text, out var id) ? id : 0 });
        return user is null ? null : PublicProfile(call, user);
    }

    public static UserDTO Outline(Call call, long id)
    {
        var user = Get(call, id);
        return new UserDTO { UserId = user.Id, UserFlags = FlagsOf(call, user), ProfileImage = Pictures.Of(call, id) };
    }

    /// <summary>The profile that users see of themselves.</summary>
    public static UserProfileDTO Profile(Call call, long id)
    {
        var user = Get(call, id);
        var picture = Pictures.Of(call, id);
        return new UserProfileDTO
        {
            UserId = user.Id,
            UserHash = user.Hash,
            DisplayName = user.DisplayName,
            Guest = user.IsGuest,
            ProfileImage = picture,
            ProfileImageVerifiedStatus = StatusOf(picture),
            UserStatus = StatusOf(call, id),
            UserInventoryItems = Items.Of(call, id),
            Email = user.Email,
            FirstName = user.FirstName,
            LastName = user.LastName,
            DateOfBirth = user.Birthday,
            UserFlags = FlagsOf(call, user),
            UserCurrencies = new() { HardCoins = user.HardCoins, SoftCoins = user.SoftCoins },
            RoomId = Rooms.WithGameOf(call, id)?.Id,
        };
    }

    /// <summary>
    /// The profile that other users see, with the items that the user plays with. Users have no name until they choose one after the
    /// registration, and after they have closed their account during a game.
    /// </summary>
    public static UserProfilePublicDTO PublicProfile(Call call, User user)
    {
        // Only friends see the picture. Strangers see the avatar.
        var picture = call.Asker == user.Id || Friends.AreFriends(call, call.Asker, user.Id) ? Pictures.Of(call, user.Id) : null;
        return new UserProfilePublicDTO
        {
            UserId = user.Id,
            UserHash = user.Hash,
            DisplayName = user.DisplayName ?? "Player",
            Guest = user.IsGuest,
            ProfileImage = picture,
            ProfileImageVerifiedStatus = StatusOf(picture),
            UserStatus = StatusOf(call, user.Id),
            UserInventoryItems = [.. Items.Of(call, user.Id).Where(item => item.Active)],
        };
    }

    public static UserPreferencesDTO Preferences(Call call, long id) =>
        RecordJson.Read<UserPreferencesDTO>(Encoding.UTF8.GetBytes(Get(call, id).Preferences));

    public static void SetPreferences(Call call, long id, UserPreferencesDTO preferences) => call.Data.Execute(
        "UPDATE user SET preferences = @Preferences WHERE id = @id", new { id, Preferences = Json(preferences) });

    /// <summary>Without preferences, the lists are empty and not null. A choice that is sent a thousand times is stored once.</summary>
    private static string Json(UserPreferencesDTO? preferences) => Encoding.UTF8.GetString(RecordJson.Write(new UserPreferencesDTO
    {
        EnabledNotifications = [.. preferences?.EnabledNotifications?.Distinct() ?? []],
        EnabledMarketing = [.. preferences?.EnabledMarketing?.Distinct() ?? []],
    }));

    private static UserFlagsDTO FlagsOf(Call call, User user)
    {
        var isConfirmed = IsConfirmed(call, user);
        return new()
        {
            Enabled = user.Enabled,
            Activated = isConfirmed,
            NeedsLetter = !isConfirmed && !Letters.IsUnderWay(call, LetterKind.ConfirmAddress, user.Id),
        };
    }

    private static UserStatusEnumDTO StatusOf(Call call, long id) =>
        !call.IsOnline(id) ? UserStatusEnumDTO.Offline
        : call.Presence.IsAway(id) ? UserStatusEnumDTO.Away
        : Rooms.Of(call, id) switch
        {
            { State: RoomState.Playing } => UserStatusEnumDTO.InGame,
            { State: RoomState.Open, Public: true } => UserStatusEnumDTO.SearchingForGame,
            _ => UserStatusEnumDTO.Online,
        };

    private static ProfileImageStatusEnumDTO StatusOf(AssetDTO? picture) =>
        picture is null ? ProfileImageStatusEnumDTO.None : ProfileImageStatusEnumDTO.Unverified;
}
