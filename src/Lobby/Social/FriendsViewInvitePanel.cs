using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>Asks somebody to be friends, by their id.</summary>
/// <param name="invite">Told what was typed.</param>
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

    /// <param name="avatar">A face, which is only there to look at.</param>
    public void SetData(Artwork? avatar)
    {
        picture.SetAvatarImageLarge(avatar);
        picture.ShownIf(avatar is not null);
    }

    /// <summary>Makes room for the next one.</summary>
    public void Clear() => userId.Text = "";

    /// <summary>Says in place of the button to whom the request went, and makes room for the next one.</summary>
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
        // Enter counts only while there is a button.
        if (button.IsActive)
            invite.Choose((this, userId.Text.Trim()));
    }
}
