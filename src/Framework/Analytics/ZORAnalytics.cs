/*
 * Turns calls about what the user does into named events with parameters, and hands them to a
 * replaceable sink. Each public method fixes the event's name and parameter names as strings, so
 * renaming a method or an argument doesn't change what is reported, while editing a string does.
 * All of them end in the private Send, some by way of Mute, and Send passes the event to the
 * current Sink and logs whatever that throws. Until another sink is set, LogSink writes each event
 * as a line of text.
 */
using System.Globalization;

namespace Tavorin.Nimbrel.Analytics;

/// <summary>Receives the analytics events. Until the app sets its own reporting service, they go to the log.</summary>
public interface IAnalyticsSink
{
    /// <summary>
    /// Called synchronously on the thread that reports the event, so a slow sink holds up the
    /// caller. The values that ZORAnalytics passes are strings, longs or doubles, and the list is
    /// empty, not null, for an event without parameters.
    /// </summary>
    void Send(string name, IReadOnlyList<(string Name, object Value)> parameters);
}

/// <summary>All analytics events, with their names and parameters.</summary>
public static class ZORAnalytics
{
    /// <summary>
    /// Read anew for each event, so a new sink gets the events from then on; earlier ones aren't
    /// repeated to it. If it is set to null, events are lost, but callers still don't fail, because
    /// the resulting exception is caught in Send.
    /// </summary>
    public static IAnalyticsSink Sink { get; set; } = new LogSink();

    public static void ScreenView(string screenName) => Send("screen_view", ("screen_name", screenName));

    /// <summary>
    /// Shares its event name with the overload above, so a sink gets "screen_view" with either one
    /// parameter or two.
    /// </summary>
    public static void ScreenView(string screenName, string screenClass) =>
        Send("screen_view", ("screen_name", screenName), ("screen_class", screenClass));

    /// <summary>The user was asked for a review, and has accepted or declined.</summary>
    public static void ReviewRequestResponse(bool accepted) => Send("review_request_response", ("response", accepted ? "accepted" : "declined"));

    public static void AddFavoriteGame(string game) => Send("add_favorite", ("game", game));

    public static void RemoveFavoriteGame(string game) => Send("remove_favorite", ("game", game));

    /// <summary>The method is "public", "private" or "bot".</summary>
    public static void PlayGame(string game, string method) => Send("play_game", ("game", game), ("method", method));

    public static void ShowScoreboard(string game) => Send("show_scoreboard", ("game", game));

    public static void GameInfo(string game) => Send("game_info", ("game", game));

    // Events in a room have a duration: the time since the room was opened. Below 0 it isn't known, and is left out.

    /// <summary>This event has never named the game.</summary>
    public static void GameInvitePlayer(string game, double duration) => Send("game_invite", ("duration", duration));

    /// <summary>
    /// The spread adds one parameter or none: a duration of 12.5 gives game and duration, while -1
    /// gives game alone. A duration of 0 is known, and is sent.
    /// </summary>
    public static void CancelGameInvite(string game, double duration) =>
        Send("cancel_game_invite", [("game", game), .. Duration(duration)]);

    public static void KickPlayer(string game, double duration) => Send("kick_player", [("game", game), .. Duration(duration)]);

    /// <summary>
    /// The flag goes out as the text "yes" or "no", not as a bool, and the count is widened to
    /// long, so that a sink which tells values apart by their type meets whole numbers in one type
    /// only.
    /// </summary>
    public static void LeaveRoom(string game, bool asHost, int numberOfPlayers, double duration) => Send(
        "leave_room", [("game", game), ("is_host", Yes(asHost)), ("player_count", (long)numberOfPlayers), .. Duration(duration)]);

    public static void MakeRoomPublic(string game, int numberOfPlayers, double duration) =>
        Send("make_room_public", [("game", game), ("player_count", (long)numberOfPlayers), .. Duration(duration)]);

    /// <summary>A game was played to its end, or left, after so many milliseconds.</summary>
    public static void GamePlayed(string game, string endingMethod, string endingState, long duration) => Send(
        "game_played", ("game", game), ("game_ending_method", endingMethod), ("game_ending_state", endingState), ("duration", (double)duration));

    public static void Signup(string method, string processStep) => Send("sign_up", ("method", method), ("step", processStep));

    public static void SignupWithNewsletter(string method, bool includeNewsletter) =>
        Send("sign_up_with_newsletter", ("value", Yes(includeNewsletter)));

    public static void Login(string method) => Send("login", ("method", method));

    public static void Logout() => Send("logout");

    public static void Deactivate() => Send("deactivate");

    public static void AddProfilePicture() => Send("add_profile_picture");

    public static void RemoveProfilePicture() => Send("remove_profile_picture");

    public static void ChangePublicAvatar(long avatarID) => Send("change_public_avatar", ("value", avatarID));

    public static void ChangeDisplayName() => Send("change_display_name");

    // A guest turns the guest account into a full one, starting from the named screen.

    public static void ConvertGuestInitiated(string screenName) => Send("convert_guest_initiated", ("screen_name", screenName));

    public static void ConvertGuestCancelled(string screenName) => Send("convert_guest_cancelled", ("screen_name", screenName));

    public static void ConvertGuestFinished(string screenName) => Send("convert_guest_finished", ("screen_name", screenName));

    public static void ConvertGuestCancelledButFreshAccountCreated(string screenName) =>
        Send("convert_guest_cancelled_fresh_account_created", ("screen_name", screenName));

    /// <summary>
    /// Reports only that the share sheet was the way of sharing; the ID itself isn't part of the
    /// event.
    /// </summary>
    public static void ShareUserID() => Send("share", ("method", "share_sheet"));

    public static void InviteFriendMidGame() => Send("invite_friend_mid_game");

    public static void OpenSocialMediaLink(string type) => Send("open_social_media", ("value", type));

    public static void OpenWelcomeMessageLink(string type) => Send("welcome_message_web_link_pressed", ("value", type));

    public static void TourCompleted() => Send("tour_completed");

    /// <summary>
    /// A null chapter is sent as the text "NONE", so the parameter is present in every such event
    /// and its value is never null.
    /// </summary>
    public static void TourSkipped(string? skippedAtChapter) => Send("tour_skipped", ("skipped_at_chapter", skippedAtChapter ?? "NONE"));

    public static void TourReset() => Send("tour_reset");

    /// <summary>
    /// Covers muting and unmuting alike: the event name stays "mute_audio", and the state parameter
    /// tells which it was.
    /// </summary>
    public static void MuteAudio(string game, string environment, bool mute, bool self) => Mute("mute_audio", game, environment, mute, self);

    public static void MuteVideo(string game, string environment, bool mute, bool self) => Mute("mute_video", game, environment, mute, self);

    public static void UseEmote(string id) => Send("send_emote", ("id", id));

    public static void UsePhrase(string id) => Send("send_phrase", ("id", id));

    public static void SendFriendRequest() => Send("send_friend_request");

    public static void CancelFriendRequest() => Send("cancel_friend_request");

    /// <summary>
    /// Uses the same two words as ReviewRequestResponse, but under the parameter name "value"
    /// instead of "response".
    /// </summary>
    public static void RespondFriendRequest(bool accept) => Send("respond_friend_request", ("value", accept ? "accepted" : "declined"));

    public static void RemoveFriend() => Send("remove_friend");

    /// <summary>Sends an event. A failure is only logged, so that it doesn't disturb a player.</summary>
    private static void Send(string name, params (string Name, object Value)[] parameters)
    {
        // Only what the sink throws during the call is caught here. Work that it starts and
        // finishes later has to handle its own failures.
        try
        {
            Sink.Send(name, parameters);
        }
        catch (Exception error)
        {
            // The wrapper marks the log entry as coming from analytics, and keeps the sink's own
            // exception as the inner one.
            Log.Exception(new InvalidOperationException("Analytics failed", error));
        }
    }

    /// <summary>
    /// Keeps the parameters of the audio and video events identical; only the event name differs.
    /// </summary>
    private static void Mute(string name, string game, string environment, bool mute, bool self) => Send(
        name, ("game", game), ("environment", environment), ("state", mute ? "muted" : "unmuted"), ("is_self", Yes(self)));

    /// <summary>
    /// Returns a sequence instead of a nullable value, so that callers can spread it into their
    /// parameter list without a condition of their own.
    /// </summary>
    private static IEnumerable<(string Name, object Value)> Duration(double duration) => duration < 0 ? [] : [("duration", duration)];

    private static string Yes(bool answer) => answer ? "yes" : "no";

    private sealed class LogSink : IAnalyticsSink
    {
        /// <summary>
        /// Logout, for example, appears as the prefix and "logout"; several parameters are
        /// separated by commas, as in "game=x, duration=12.5".
        /// </summary>
        public void Send(string name, IReadOnlyList<(string Name, object Value)> parameters) =>
            Log.Info($"[ZOR-ANALYTICS] {name} {string.Join(", ", parameters.Select(Text))}");

        /// <summary>
        /// The invariant culture keeps the decimal point the same on every device: 12.5 never
        /// becomes "12,5".
        /// </summary>
        private static string Text((string Name, object Value) parameter) =>
            string.Create(CultureInfo.InvariantCulture, $"{parameter.Name}={parameter.Value}");
    }
}
