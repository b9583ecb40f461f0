using System.Reflection;

namespace Tavorin.Zorvik.App;

/// <summary>Numbers that managers and screens share. Delays are in milliseconds.</summary>
public static class AppConstants
{
    public const int CHECK_FOR_EMAIL_VALIDATION_DELAY = 5000;
    public const int CHECK_FOR_GAME_INVITES_DELAY = 15000;
    public const int UPDATE_FRIEND_LIST_DELAY = 10000;
    public const int UPDATE_FRIEND_REQUESTS_DELAY = 15000;
    public const int CHECK_FOR_LOBBY_ROOM_DELAY = 5000;
    public const int UPDATE_ROOM_DELAY = 5000;
    public const int PING_SERVER_DELAY = 15000;
    public const int DISPLAY_NAME_MIN_CHARS = 4;
    public const int DISPLAY_NAME_MAX_CHARS = 14;
    public const string ALLOWED_SPECIAL_CHARACTERS = ".-_";

    /// <summary>The app's page in a store, as given to the build: <c>-p:StorePage=https://…</c>. Empty if the app is in no store.</summary>
    public static readonly string PLAYSTORE_URL =
        typeof(AppConstants).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(one => one.Key == "StorePage").Value ?? "";
}
