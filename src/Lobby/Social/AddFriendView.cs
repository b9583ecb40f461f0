using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A window in front of the friends page, with the two ways to a new friend.</summary>
/// <param name="invite">The panel for an id or a link. The friends page gets what the user chooses in it, and in the other one.</param>
/// <param name="share">The panel with the user's own link.</param>
public sealed class AddFriendView(FriendsViewInvitePanel invite, FriendsViewSharePanel share) : ModalScreen
{
    private readonly Button close = Button(Icons.Close);

    protected override Button? WayOut => close;

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        View.OnVisualShow += invite.BeginTyping;
        return Window(720).With(
            Row().GrowWidth().With(Label(TextStyle.Title, "view.friends.add").OnOneLine().GrowWidth(), close),
            invite,
            share);
    }
}
