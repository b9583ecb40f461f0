using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Game.Core;

namespace Tavorin.Zorvik.Table.Boards;

/// <summary>
/// Tells the player why the game can't go on, and then leaves the table. Only the first error is shown,
/// since others may only follow from it.
/// </summary>
public sealed class ServerStatusDisplay : Component
{
    /// <summary>Errors that mean that the local player has dropped out.</summary>
    private static readonly NetworkErrorType[] Dropped =
        [NetworkErrorType.AfkKick, NetworkErrorType.ConnectionLost, NetworkErrorType.Choked, NetworkErrorType.DeadLink];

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
        var rating = IsRated && Dropped.Contains(type) ? " " + "view.maingame.errors.dropped_out".Localise() : "";
        ShowFatalMessage(error.TitleLocalisationKey.Localise(), body.Localise() + rating, Lifetime).Forget();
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
