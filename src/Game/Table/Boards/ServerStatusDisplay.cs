/*
 * Turns network errors into a message dialog and raises OnQuit when that dialog is over. The other
 * failure notices go through NotifyNetworkError, which looks up the texts and starts
 * ShowFatalMessage without waiting for it. Two flags hold messages back: hasServerEnded once the
 * game has ended properly, and isDisplayingFatalMessage while a dialog is open. Leaving the table
 * is up to the subscribers of OnQuit.
 */
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Game.Table.Boards;

/// <summary>
/// Tells the player that the game cannot go on, and then leaves the table. The first failure counts:
/// what follows from it is not told as well.
/// </summary>
public sealed class ServerStatusDisplay : Component
{
    private const string Errors = "view.maingame.errors.";

    /// <summary>
    /// Holds the parts of the text keys that follow Errors. They don't always mirror the enum name,
    /// so a new error type needs its own entry here, or its title and body fall back to
    /// "undefined".
    /// </summary>
    private static readonly Dictionary<NetworkErrorType, (string Title, string Body)> Keys = new()
    {
        [NetworkErrorType.Unexpected] = ("unexpected", "unexpected_body"),
        [NetworkErrorType.TimedOut] = ("timed_out", "timed_out_fatal_body"),
        [NetworkErrorType.ServerFull] = ("server_full", "server_full_body"),
        [NetworkErrorType.AlreadyInRoom] = ("already_in_room", "already_in_room_body"),
        [NetworkErrorType.RoomFull] = ("room_full", "room_full_body"),
        [NetworkErrorType.FirstClientAlreadyInRoom] = ("first_client_already_in_room", "first_client_already_in_room_body"),
        [NetworkErrorType.OtherPlayerRageQuit] = ("other_player_ragequit", "other_player_ragequit_body"),
        [NetworkErrorType.JoinedInProgressGame] = ("joined_in_progress_game", "joined_in_progress_game_body"),
        [NetworkErrorType.AfkKick] = ("afk_kick", "afk_kick_body"),
        [NetworkErrorType.ConnectionLost] = ("connection_lost", "connection_lost_body"),
        [NetworkErrorType.Choked] = ("choke", "choke_body"),
        [NetworkErrorType.DeadLink] = ("dead_link", "dead_link_body"),
        [NetworkErrorType.PlayerQuitBeforeGameStarted] = ("quit_before_start", "quit_before_start_body"),
        [NetworkErrorType.GameStartTimeout] = ("game_start_timeout", "game_start_timeout_fatal_body"),
        [NetworkErrorType.GameRestartTimeout] = ("game_restart_timeout", "game_restart_timeout_fatal_body"),
        [NetworkErrorType.NoRestartPlayerDisconnected] = ("game_restart_disconnected", "game_restart_disconnected_body"),
        [NetworkErrorType.NoRestartNoRoom] = ("game_restart_no_room", "game_restart_no_room_body"),
        [NetworkErrorType.InvalidAddress] = ("invalid_address", "other_invalid_address_body"),
    };

    /// <summary>
    /// Never set back in this class, so every later error is ignored, such as the disconnects that
    /// follow a normal end.
    /// </summary>
    private bool hasServerEnded;
    private bool isDisplayingFatalMessage;

    /// <summary>The player has read the message.</summary>
    public event Action<QuitReason>? OnQuit;

    /// <summary>Chooses what is said when somebody left. Without it the text speaks of the rankings.</summary>
    public bool ShowRankingMessages { get; set; }

    /// <summary>The game has ended as it should: everybody may leave now.</summary>
    public void NotifyServerQuit() => hasServerEnded = true;

    /// <summary>
    /// Told as OtherPlayerRageQuit, the one error whose body depends on ShowRankingMessages.
    /// </summary>
    public void NotifyPlayerDisconnected(QuitInfo info) => NotifyNetworkError(NetworkErrorType.OtherPlayerRageQuit);

    public void NotifyStartTimeout() => NotifyNetworkError(NetworkErrorType.GameStartTimeout);

    public void NotifyRestartTimeout() => NotifyNetworkError(NetworkErrorType.GameRestartTimeout);

    /// <summary>
    /// Returns before the player has answered the dialog; the end is reported through OnQuit. The
    /// texts are fixed at the time of the call.
    /// </summary>
    public void NotifyNetworkError(NetworkErrorType error)
    {
        if (!hasServerEnded)
            ShowFatalMessage(GetTitleKey(error).Localise(), GetBodyKey(error, ShowRankingMessages).Localise(), Lifetime).Forget();
    }

    public static string GetTitleKey(NetworkErrorType error) => Errors + Keys.GetValueOrDefault(error, ("undefined", "")).Item1;

    /// <summary>
    /// For OtherPlayerRageQuit the key ends in "other_player_ragequit_body" with
    /// showRankingMessage, and in "other_player_ragequit_body_rankings" without it. Other errors
    /// ignore the flag.
    /// </summary>
    public static string GetBodyKey(NetworkErrorType error, bool showRankingMessage) =>
        Errors + Keys.GetValueOrDefault(error, ("", "undefined")).Item2
        + (error == NetworkErrorType.OtherPlayerRageQuit && !showRankingMessage ? "_rankings" : "");

    /// <summary>
    /// A call during an open dialog returns at once. Its message is dropped, not queued, and raises
    /// no OnQuit of its own.
    /// </summary>
    private async Task ShowFatalMessage(string title, string body, CancellationToken ct)
    {
        if (isDisplayingFatalMessage)
            return;
        // Set before the first await, so that an error reported while the dialog is open finds it.
        isDisplayingFatalMessage = true;
        try
        {
            await Dialog.ShowMessage(title, body, ct);
        }
        finally
        {
            // Raised however the wait ends, also when it is cancelled or throws. The flag is still
            // set here, so an error that a handler reports straight away opens no second dialog.
            OnQuit?.Invoke(QuitReason.FatalMessage);
            isDisplayingFatalMessage = false;
        }
    }
}
