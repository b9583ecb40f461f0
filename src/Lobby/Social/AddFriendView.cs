using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>The two ways to a new friend, in front of the friends that there are.</summary>
/// <param name="ways">What is offered; the page hears what is chosen.</param>
public sealed class AddFriendView(params IReadOnlyList<SceneObject> ways) : ModalScreen
{
    private readonly Button close = Button(Icons.Close);

    protected override Button? WayOut => close;

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        return Window(720).With(
            Row().GrowWidth().With(Label(TextStyle.Title, "view.friends.add").OnOneLine().GrowWidth(), close)).With(ways);
    }
}
