using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>With whom a game can be played, and the user's own id, by which friends find the way here.</summary>
public sealed partial class PlayGameView : ModalScreen, IDataView<PlayGameView.Data>, ITestCases
{
    private readonly Label title = Label(TextStyle.Page).OnOneLine().GrowWidth();
    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject modes = Row(spacing: 16, align: Align.UpperLeft).GrowWidth();
    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make();
    private readonly Label name = Plain(TextStyle.Strong);
    private readonly SceneObject invitation = Row(spacing: 16);

    public override string DisplayName => "PlayGame";

    /// <summary>What the user wants. Leaving is no choice.</summary>
    public Choice<GameRoomType> Mode { get; } = new();

    public CopyUserIdVisual UserIdVisual { get; } = CopyUserIdVisual.Make();

    /// <summary>To switch off, and to point at.</summary>
    public IEnumerable<ModePanel> Modes => modes.FindAll<ModePanel>();

    protected override Button? WayOut => close;

    public void SetData(Data data)
    {
        title.Say("view.play_game.label.title", data.Game.GetName());
        modes.DestroyChildren();
        modes.With(data.Modes.Select(mode => ModePanel.Make(mode, Mode).Object));
        picture.SetData(data.User);
        name.SetPlain(data.User.DisplayName ?? "");
        UserIdVisual.SetText("view.side_menu.label.userId".LocaliseAndFormat(data.User.UserHash));
        invitation.ShownIf(!data.User.IsGuest);
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        View.OnVisualShowComplete += () => GameLoop.Current.Keys.SetFocus(Modes.FirstOrDefault(mode => mode.Button.CanBePressed)?.Button);
        return Window(920).With(
            Row().GrowWidth().With(title, close),
            modes.Height(264),
            Row().GrowWidth().With(
                picture, name, Space(), invitation.With(Label(TextStyle.Small, "view.play_game.label.user_id").OnOneLine(), UserIdVisual)));
    }

    /// <param name="User">Who plays.</param>
    /// <param name="Game">What.</param>
    /// <param name="Modes">From left to right.</param>
    public sealed record Data(UserProfileData User, GamesData Game, IReadOnlyList<ModeContentData> Modes);
}
