using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// Tells the player why the game can't go on, and then leaves the table. Only the first error is shown,
/// since others may only follow from it.
/// </summary>
public sealed class ServerStatusDisplay : Component
{
    private const string Texts = "view.maingame.errors.";

    /// <summary>
    /// The key of the text that tells what an error means for the rating. If the server is down, a game doesn't count. The device can't tell that
    /// from a lost connection of its own.
    /// </summary>
    private static readonly Dictionary<NetworkErrorType, string> Ratings = new()
    {
        [NetworkErrorType.AfkKick] = "dropped_out",
        [NetworkErrorType.Choked] = "dropped_out",
        [NetworkErrorType.Unexpected] = "dropped_out_or_server",
        [NetworkErrorType.ConnectionLost] = "dropped_out_or_server",
        [NetworkErrorType.DeadLink] = "dropped_out_or_server",
    };

    private bool hasServerEnded;
    private bool isDisplayingFatalMessage;

    /// <summary>Raised when the game can't go on, and the player is told why.</summary>
    public event Action? OnFatalMessage;

    /// <summary>Raised when the player has read the message.</summary>
    public event Action<QuitReason>? OnQuit;

    /// <summary>Chooses the text that tells that another player has left. It mentions the rankings only if this is false.</summary>
    public bool ShowRankingMessages { get; set; }

    /// <summary>Whether the game counts in the rankings for this player.</summary>
    public bool IsRated { private get; init; }

    /// <summary>After so many seconds of silence the device gives up the game server.</summary>
    public int SecondsOfPatience { private get; init; }

    /// <summary>The game has ended regularly, so players who leave now cause no error.</summary>
    public void NotifyServerQuit() => hasServerEnded = true;

    public void NotifyPlayerDisconnected(QuitInfo info) => NotifyNetworkError(NetworkErrorType.OtherPlayerRageQuit);

    public void NotifyStartTimeout() => NotifyNetworkError(NetworkErrorType.GameStartTimeout);

    public void NotifyRestartTimeout() => NotifyNetworkError(NetworkErrorType.GameRestartTimeout);

    public void NotifyNetworkError(NetworkErrorType type)
    {
        if (hasServerEnded)
            return;
        var error = new NetworkErrorMessageHelper().GetErrorData(type);
        var body = error.BodyLocalisationKey + (type == NetworkErrorType.OtherPlayerRageQuit && !ShowRankingMessages ? "_rankings" : "");
        var cause = type switch
        {
            NetworkErrorType.Unexpected => $"{Texts}broke_off".Localise(),
            NetworkErrorType.ConnectionLost => $"{Texts}silence".LocaliseAndFormat(SecondsOfPatience),
            _ => "",
        };
        var rating = IsRated && Ratings.TryGetValue(type, out var key) ? $"{Texts}{key}".Localise() : "";
        ShowFatalMessage(error.TitleLocalisationKey.Localise(), $"{cause} {body.Localise()} {rating}".Trim(), Lifetime).Forget();
    }

    private async Task ShowFatalMessage(string title, string body, CancellationToken ct)
    {
        if (isDisplayingFatalMessage)
            return;
        isDisplayingFatalMessage = true;
        OnFatalMessage?.Invoke();
        try
        {
            await Dialog.ShowMessage(title, body, ct);
        }
        finally
        {
            OnQuit?.Invoke(QuitReason.FatalMessage);
            isDisplayingFatalMessage = false;
        }
    }
}
