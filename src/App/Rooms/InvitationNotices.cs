using QorvCommons.Async.Runtime.Flow;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Play;
using Tavorin.Zorvik.Backend;

namespace Tavorin.Zorvik.App.Rooms;

/// <summary>
/// Tells the user of each new invitation, wherever the user is, since a friend waits in a room. Only a game with other people isn't disturbed:
/// the notice comes when it is over.
/// </summary>
public sealed class InvitationNotices(RoomInviteManager invitations, RoomManager rooms) : IDisposable
{
    private const string Texts = "room_invitation.";

    /// <summary>How long a notice stays. The time during which the window is minimised doesn't count.</summary>
    private const float SecondsToRead = 10;

    private readonly CancellationTokenSource end = new();

    /// <summary>Whether the user sees the list of invitations, and so needs no notice.</summary>
    public Func<bool> IsListInSight { private get; set; } = () => false;

    /// <summary>Whether the user has chosen a game. Nobody can come back to its room or its table, so the user is asked before leaving.</summary>
    public bool HasChosenGame { private get; set; }

    /// <summary>Whether the user is in the middle of a game with other people.</summary>
    public bool IsPlayingWithOthers { private get; set; }

    /// <summary>Begins to tell.</summary>
    /// <param name="follow">Ends what the user is doing, and opens a page of the lobby.</param>
    public void Start(Action<Link> follow) => TellAll(follow, end.Token).Forget();

    public void Dispose() => end.Cancel();

    private async Task TellAll(Action<Link> follow, CancellationToken ct)
    {
        while (true)
        {
            await Clock.NextFrameWhen(() => FindNext() is not null && !AchievementsNotifications.IsDisplaying, ct);
            if (FindNext() is not { } invitation || !await Tell(invitation, ct))
                continue;
            switch (await AskToGo(invitation, ct))
            {
                case DialogResult.Yes:
                    // The list shows them all.
                    invitations.MarkAsTold(invitations.RoomInviteInbox);
                    follow(new Link.Social(StartTab: SocialState.Games));
                    break;
                case DialogResult.No:
                    invitations.MarkAsTold([invitation]);
                    break;
            }
        }
    }

    /// <summary>The invitation of which the user has to be told now.</summary>
    private RoomInviteData? FindNext()
    {
        if (IsListInSight())
            invitations.MarkAsTold(invitations.RoomInviteInbox);
        return IsPlayingWithOthers ? null : invitations.FindNews();
    }

    private bool IsNext(RoomInviteData invitation) => FindNext()?.AccessToken == invitation.AccessToken;

    /// <summary>
    /// Shows the notice about an invitation for as long as it holds. If a game begins meanwhile, the notice comes again later. True if the user
    /// has pressed it to go to the friend. That doesn't count as told, because a message may still keep the user.
    /// </summary>
    private async Task<bool> Tell(RoomInviteData invitation, CancellationToken ct)
    {
        var isFriendToCome = IsFriendToCome(invitation);
        var notice = AchievementsNotifications.Inform(
            "view.friends.request.control.label.lets_play".LocaliseAndFormat(invitation.Room.Game.Title),
            $"{Texts}{(isFriendToCome ? "crossed" : "notice")}".LocaliseAndFormat(Label.Escape(invitation.FromUser.DisplayName ?? "")),
            SecondsToRead);
        try
        {
            await Clock.NextFrameWhen(() => !notice.IsShown || !IsNext(invitation) || IsFriendToCome(invitation) != isFriendToCome, ct);
            if (notice.WasPressed && !isFriendToCome)
                return true;
            // If another notice has taken its place, such as one about the rules of a table, the user may not have read it.
            if (!notice.IsShown && !notice.WasReplaced)
                invitations.MarkAsTold([invitation]);
            return false;
        }
        finally
        {
            notice.Hide();
        }
    }

    /// <summary>
    /// Whether the user and the friend have invited each other. If both left their rooms, both invitations would be gone. So the one whose room
    /// is older stays there.
    /// </summary>
    private bool IsFriendToCome(RoomInviteData invitation) =>
        rooms.RoomDto is { } own && own.RoomId < invitation.Room.RoomId
        && invitations.GetFromRoomInviteOutbox(invitation.FromUser.UserId, own.RoomId) is not null;

    /// <summary>
    /// Waits until the user can be led away, and asks before a room or a game is lost. Neither yes nor no if the user couldn't answer: the
    /// invitation is gone, a game has begun, or a message has taken the place of the question.
    /// </summary>
    private async Task<DialogResult> AskToGo(RoomInviteData invitation, CancellationToken ct)
    {
        var answer = DialogResult.Cancel;
        await AsyncFlow.Branch()
            .AddBranch(Ask, given => answer = given)
            .AddBranch(cancelled => Clock.NextFrameWhen(
                () => IsPlayingWithOthers || invitations.RoomInviteInbox.All(one => one.AccessToken != invitation.AccessToken), cancelled))
            .Await(ct);
        return answer;

        async Task<DialogResult> Ask(CancellationToken cancelled)
        {
            await Clock.NextFrameWhen(
                () => HasChosenGame ? !Dialog.IsShowingDialog : DeepLinkingCts.ControlType == DeepLinkingCts.Control.Force, cancelled);
            if (!HasChosenGame)
                return DialogResult.Yes;
            var message = $"{Texts}leave.message".LocaliseAndFormat(Label.Escape(invitation.FromUser.DisplayName ?? ""));
            return await Dialog.Show(MessageDialogController.YesNo($"{Texts}leave.title".Localise(), message, warns: true), cancelled);
        }
    }
}
