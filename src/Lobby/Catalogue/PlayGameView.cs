using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A window that asks with whom to play. It also shows the user's id, by which friends can add the user.</summary>
public sealed partial class PlayGameView : GameWindow, IDataView<PlayGameView.Data>, ITestCases
{
    private readonly Label title = Label(TextStyle.Page).OnOneLine();
    private readonly SceneObject modes = Row(spacing: 16, align: Align.UpperLeft).GrowWidth();
    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make();
    private readonly Label name = Plain(TextStyle.Strong);
    private readonly SceneObject invitation = Row(spacing: 16);

    public override string DisplayName => "PlayGame";

    /// <summary>Chosen with the user's answer. Closing the window isn't one.</summary>
    public Choice<GameRoomType> Mode { get; } = new();

    public CopyUserIdVisual UserIdVisual { get; } = CopyUserIdVisual.Make();

    /// <summary>The panels of the ways to play. The guided tour points at their buttons.</summary>
    public IEnumerable<ModePanel> Modes => modes.FindAll<ModePanel>();

    public void SetData(Data data)
    {
        ShowPoster(data.Game);
        title.Say("view.play_game.label.title", data.Game.GetName());
        modes.DestroyChildren();
        modes.With(data.Modes.Select(mode => ModePanel.Make(mode, Mode).Object));
        picture.SetData(data.User);
        name.SetPlain(data.User.DisplayName ?? "");
        UserIdVisual.SetText("view.side_menu.label.userId".LocaliseAndFormat(data.User.UserHash));
        invitation.ShownIf(!data.User.IsGuest);
    }

    protected override IEnumerable<SceneObject> BuildContent()
    {
        Heading.With(title);
        return
        [
            modes,
            Row().GrowWidth().With(
                picture, name, Space(), invitation.With(Label(TextStyle.Small, "view.play_game.label.user_id").OnOneLine(), UserIdVisual)),
        ];
    }

    /// <param name="User">The signed-in user.</param>
    /// <param name="Game">The game.</param>
    /// <param name="Modes">The ways to play, from the left to the right.</param>
    public sealed record Data(UserProfileData User, GamesData Game, IReadOnlyList<ModeContentData> Modes);
}
