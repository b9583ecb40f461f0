using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A panel for one way to play, with a description and a button.</summary>
/// <param name="content">The way to play.</param>
/// <param name="choose">Chosen when the user presses the button.</param>
public sealed class ModePanel(ModeContentData content, Choice<GameRoomType> choose) : Component
{
    private readonly SceneObject place = Column().GrowWidth();

    public GameRoomType Type => content.Type;

    /// <summary>The panel's button. The guided tour points at it.</summary>
    public Button Button { get; } = Button(content.ButtonText, content.Leads ? ButtonStyle.Primary : ButtonStyle.Plain);

    /// <summary>Switches the button on or off. It always stays off if the user may not choose this way.</summary>
    public bool Interactable { set => place.Interactive = value; }

    public static ModePanel Make(ModeContentData content, Choice<GameRoomType> choose) =>
        Panel(padding: 20, spacing: 8).ShareWidth().GrowHeight().Add(new ModePanel(content, choose));

    protected override void Created()
    {
        Button.Interactable = content.IsButtonEnabled;
        Button.Clicked += () => choose.Choose(content.Type);
        Object.With(
            Icon(content.Icon, Theme.Accent, 36),
            Label(TextStyle.Subtitle, content.TitleText).GrowWidth(),
            Label(TextStyle.Small, content.DescriptionText).GrowWidth(),
            Space(),
            place.With(new SceneObject("gap") { Size = new(1, 8) }, Button.GrowWidth()));
    }
}
