/*
 * Describes the requests about users: profiles, pictures, preferences, statistics, friendships and
 * room invites. Each operation joins a route with the types of its arguments and result, and
 * nothing is sent until ApiClient gets the request. The arguments fill the placeholders of the
 * path from left to right, and a body comes last. In the paths with two users, userId comes first
 * and friendUserId second; as both are of type long, the compiler doesn't notice a swap.
 */
using Tavorin.Zorvik.Backend.Client;
using Tavorin.Zorvik.Backend.Model;
using static Tavorin.Zorvik.Backend.Client.Authorization;

namespace Tavorin.Zorvik.Backend.Api;

/// <summary>Users' own profiles, those of others, and friendships.</summary>
public static class UserApi
{
    /// <summary>
    /// Static fields are set from top to bottom, so this one has to stay above the operations that
    /// use it.
    /// </summary>
    private static readonly Routes Routes = new(nameof(UserApi));

    public static readonly Operation<long, Nothing> DeleteUserPicture = Routes.Delete("/user/{userId}/picture");
    /// <summary>
    /// An empty answer gives null here; without ResultIsOptional, Call would throw an ApiException
    /// with code 500.
    /// </summary>
    public static readonly Operation<FindUserParamsDTO, UserProfilePublicDTO?> FindUser =
        Routes.Put("/user/find") with { ResultIsOptional = true };
    public static readonly Operation<UserProfileDTO> GetCurrentUser = Routes.Get("/user/me");
    public static readonly Operation<long, UserDTO> GetUser = Routes.Get("/user/{userId}", None);
    /// <summary>
    /// The user comes first here, but in LeaderboardApi.GetLeaderboardUserGameRating the game does.
    /// </summary>
    public static readonly Operation<long, long, UserStatsDTO> GetUserGameStats = Routes.Get("/user/{userId}/stats/game/{gameId}");
    public static readonly Operation<long, AssetDTO> GetUserPicture = Routes.Get("/user/{userId}/picture");
    public static readonly Operation<long, UserPreferencesDTO> GetUserPreferences = Routes.Get("/user/{userId}/preferences");
    public static readonly Operation<long, UserProfileDTO> GetUserProfile = Routes.Get("/user/{userId}/profile/private");
    public static readonly Operation<long, UserProfilePublicDTO> GetUserPublicProfile = Routes.Get("/user/{userId}/profile/public", None);
    public static readonly Operation<long, List<UserStatsDTO>> GetUserStats = Routes.Get("/user/{userId}/stats");
    /// <summary>
    /// An access token that the client holds takes precedence; without one, the configuration's
    /// name and password are sent. SysadminApi copies this route, so a change here applies there
    /// too.
    /// </summary>
    public static readonly Operation<List<UserDTO>> GetUsers = Routes.Get("/sysadmin/users", Basic);
    /// <summary>
    /// If the body has more than 50,000 bytes, the client asks the backend to agree before it sends
    /// the picture.
    /// </summary>
    public static readonly Operation<long, InlineObjectDTO?, AssetDTO> PutUserPicture =
        Routes.Put("/user/{userId}/picture") with { BodyIsOptional = true };
    public static readonly Operation<long, UserPreferencesDTO?, Nothing> PutUserPreferences =
        Routes.Put("/user/{userId}/preferences") with { BodyIsOptional = true };
    public static readonly Operation<long, UserProfileDTO?, Nothing> PutUserProfile =
        Routes.Put("/user/{userId}/profile/private") with { BodyIsOptional = true };
    public static readonly Operation<long, SetDisplayNameDTO, Nothing> SetUserDisplayName = Routes.Put("/user/{userId}/display_name");
    /// <summary>
    /// Without arguments to fill in, the operation is itself a request and goes to Call as it is.
    /// </summary>
    public static readonly Operation<Nothing> UserPing = Routes.Put("/user/ping");

    /// <summary>Makes two users friends without a request, after one has followed the other's link.</summary>
    public static readonly Operation<long, long, Nothing> AddFriendImmediate =
        Routes.Put("/user/{userId}/friends/addFriendImmediate/{friendUserId}");
    public static readonly Operation<long, long, Nothing> CancelFriendRequest =
        Routes.Put("/user/{userId}/friends/cancelRequest/{friendUserId}");
    public static readonly Operation<long, FriendInviteListDTO> GetFriendRequestsInbox = Routes.Get("/user/{userId}/friendrequests/inbox");
    public static readonly Operation<long, FriendInviteListDTO> GetFriendRequestsOutbox = Routes.Get("/user/{userId}/friendrequests/outbox");
    public static readonly Operation<long, List<UserProfilePublicDTO>> GetFriends = Routes.Get("/user/{userId}/friends/list");
    public static readonly Operation<long, long, Nothing> RemoveFriend = Routes.Put("/user/{userId}/friends/remove/{friendUserId}");

    /// <summary>Answers a friend request. The friend is the user who has sent it.</summary>
    public static readonly Operation<long, long, FriendRequestResponseDTO, Nothing> RespondFriendRequest =
        Routes.Put("/user/{userId}/friends/respondRequest/{friendUserId}");
    public static readonly Operation<long, long, Nothing> SendFriendRequest =
        Routes.Put("/user/{userId}/friends/sendRequest/{friendUserId}");

    public static readonly Operation<long, UserRoomInviteListDTO> GetUserRoomInvitesInbox = Routes.Get("/user/{userId}/room-invites/inbox");
    public static readonly Operation<long, UserRoomInviteListDTO> GetUserRoomInvitesOutbox = Routes.Get("/user/{userId}/room-invites/outbox");

    /// <summary>The same as <see cref="DeclineUserRoomInvite"/>, but with the arguments in the order of the path.</summary>
    public static readonly Operation<long, long, Nothing> UserDeclinesRoomInvite =
        Routes.Post("/user/{userId}/room-invites/{roomId}/decline", name: nameof(DeclineUserRoomInvite));

    /// <summary>
    /// Swaps the arguments into the order of the path: DeclineUserRoomInvite(7, 42) stands for a
    /// post to /user/42/room-invites/7/decline. It sends nothing by itself; the returned request
    /// has to be passed to the client.
    /// </summary>
    public static IRequest<Nothing> DeclineUserRoomInvite(long roomId, long userId) => UserDeclinesRoomInvite.With(userId, roomId);
}
