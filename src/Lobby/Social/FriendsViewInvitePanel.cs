using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A panel in which the user asks another player to be friends, by that player's id or link.</summary>
/// <param name="invite">Gets what the user has typed.</param>
public sealed class FriendsViewInvitePanel(Choice<(FriendsViewInvitePanel Panel, string UserId)> invite) : Component
{
    private const float NoticeSeconds = 2;

    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make();
    private readonly TextField userId = Field("view.friends.invite.placeholder").GrowWidth();
    private readonly Button button = Button("view.friends.invite.button", ButtonStyle.Primary);
    private readonly Label sentTo = Label(TextStyle.Strong);
    private readonly SceneObject sent = Bar(Theme.Agree.Fade(0.25f));

    public IScenePart ButtonLocation => button;

    public static FriendsViewInvitePanel Make(Choice<(FriendsViewInvitePanel Panel, string UserId)> invite) =>
        Panel(spacing: 12).GrowWidth().Add(new FriendsViewInvitePanel(invite));

    /// <param name="avatar">A picture for decoration; null for none.</param>
    public void SetData(Artwork? avatar)
    {
        picture.SetAvatarImageLarge(avatar);
        picture.ShownIf(avatar is not null);
    }

    public void BeginTyping() => userId.HasFocus = true;

    public void Clear() => userId.Text = "";

    /// <summary>Empties the field, and says for a moment in place of the button to whom the request went.</summary>
    public async Task ShowRequestSent(string user)
    {
        Clear();
        sentTo.Say("view.friends.invite.sent", user);
        await button.ScaleOut()!.AwaitCompletion(Lifetime);
        sent.ScaleIn();
        await Clock.FrameDelay(NoticeSeconds, Lifetime);
        await sent.ScaleOut()!.AwaitCompletion(Lifetime);
        button.ScaleIn();
    }

    protected override void Created()
    {
        Object.With(
            Label(TextStyle.Subtitle, "view.friends.invite.title"),
            Label(TextStyle.Small, "view.friends.invite.body").GrowWidth(),
            Row().GrowWidth().With(picture.Hidden(), userId, button, sent.With(Icon(Icons.Check), sentTo.OnOneLine()).Hidden()));
        button.Clicked += Ask;
        userId.Submitted += Ask;
    }

    private void Ask()
    {
        if (string.IsNullOrWhiteSpace(userId.Text))
            BeginTyping();
        // Enter counts only while the button is shown.
        else if (button.IsActive)
            invite.Choose((this, userId.Text.Trim()));
    }
}
