using Tavorin.Nimbrel.Views.Dialogs;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Social;

/// <summary>A window in front of the friends page, with the two ways to a new friend.</summary>
/// <param name="ways">The panels to show. The friends page gets what the user chooses in them.</param>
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
