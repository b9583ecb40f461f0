using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>What users tell of themselves, and what they may know of each other.</summary>
public static class UserApi
{
    private static readonly Routes Routes = new(nameof(UserApi));

    public static readonly Operation<long, Nothing> DeleteUserPicture = Routes.Delete("/user/{userId}/picture");
    public static readonly Operation<FindUserParamsDTO, UserProfilePublicDTO?> FindUser =
        Routes.Put("/user/find") with { ResultIsOptional = true };
    public static readonly Operation<UserProfileDTO> GetCurrentUser = Routes.Get("/user/me");
    public static readonly Operation<long, UserDTO> GetUser = Routes.Get("/user/{userId}", None);
    public static readonly Operation<long, long, UserStatsDTO> GetUserGameStats = Routes.Get("/user/{userId}/stats/game/{gameId}");
    public static readonly Operation<long, AssetDTO> GetUserPicture = Routes.Get("/user/{userId}/picture");
    public static readonly Operation<long, UserPreferencesDTO> GetUserPreferences = Routes.Get("/user/{userId}/preferences");
    public static readonly Operation<long, UserProfileDTO> GetUserProfile = Routes.Get("/user/{userId}/profile/private");
    public static readonly Operation<long, UserProfilePublicDTO> GetUserPublicProfile = Routes.Get("/user/{userId}/profile/public", None);
    public static readonly Operation<long, List<UserStatsDTO>> GetUserStats = Routes.Get("/user/{userId}/stats");
    public static readonly Operation<List<UserDTO>> GetUsers = Routes.Get("/sysadmin/users", Basic);
    public static readonly Operation<long, InlineObjectDTO?, AssetDTO> PutUserPicture =
        Routes.Put("/user/{userId}/picture") with { BodyIsOptional = true };
    public static readonly Operation<long, UserPreferencesDTO?, Nothing> PutUserPreferences =
        Routes.Put("/user/{userId}/preferences") with { BodyIsOptional = true };
    public static readonly Operation<long, UserProfileDTO?, Nothing> PutUserProfile =
        Routes.Put("/user/{userId}/profile/private") with { BodyIsOptional = true };
    public static readonly Operation<long, SetDisplayNameDTO, Nothing> SetUserDisplayName = Routes.Put("/user/{userId}/display_name");
    public static readonly Operation<Nothing> UserPing = Routes.Put("/user/ping");
}
