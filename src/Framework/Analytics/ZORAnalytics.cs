using System.Globalization;

namespace Tavorin.Nimbrel.Analytics;

/// <summary>Where analytics events go. The app's own reporting service takes this place when there is one.</summary>
public interface IAnalyticsSink
{
    void Send(string name, IReadOnlyList<(string Name, object Value)> parameters);
}

/// <summary>What people do in the app, as named events. Names and parameters stand here and nowhere else.</summary>
public static class ZORAnalytics
{
    public static IAnalyticsSink Sink { get; set; } = new LogSink();

    public static void ScreenView(string screenName) => Send("screen_view", ("screen_name", screenName));

    public static void ScreenView(string screenName, string screenClass) =>
        Send("screen_view", ("screen_name", screenName), ("screen_class", screenClass));

    public static void AddFavoriteGame(string game) => Send("add_favorite", ("game", game));

    public static void RemoveFavoriteGame(string game) => Send("remove_favorite", ("game", game));

    /// <summary>A game was played to its end, or left, after so many milliseconds.</summary>
    public static void GamePlayed(string game, string endingMethod, string endingState, long duration) => Send(
        "game_played", ("game", game), ("game_ending_method", endingMethod), ("game_ending_state", endingState), ("duration", duration));

    public static void UseEmote(string id) => Send("send_emote", ("id", id));

    public static void UsePhrase(string id) => Send("send_phrase", ("id", id));

    public static void SendFriendRequest() => Send("send_friend_request");

    public static void CancelFriendRequest() => Send("cancel_friend_request");

    public static void RespondFriendRequest(bool accept) => Send("respond_friend_request", ("value", accept ? "accepted" : "declined"));

    public static void RemoveFriend() => Send("remove_friend");

    /// <summary>A failing report is no reason to bother who plays.</summary>
    private static void Send(string name, params (string Name, object Value)[] parameters)
    {
        try
        {
            Sink.Send(name, parameters);
        }
        catch (Exception error)
        {
            Log.Exception(new InvalidOperationException("Analytics failed", error));
        }
    }

    private sealed class LogSink : IAnalyticsSink
    {
        public void Send(string name, IReadOnlyList<(string Name, object Value)> parameters) =>
            Log.Info($"[ZOR-ANALYTICS] {name} {string.Join(", ", parameters.Select(Text))}");

        private static string Text((string Name, object Value) parameter) =>
            string.Create(CultureInfo.InvariantCulture, $"{parameter.Name}={parameter.Value}");
    }
}
