using Tavorin.Nimbrel.UI.Components;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Catalogue;

/// <summary>A way to play: what it is, what to know of it, and a button.</summary>
/// <param name="content">What it offers.</param>
/// <param name="choose">Told when the user wants that.</param>
public sealed class ModePanel(ModeContentData content, Choice<GameRoomType> choose) : Component
{
    private readonly SceneObject place = Column().GrowWidth();

    public GameRoomType Type => content.Type;

    /// <summary>Where a pointer shows it.</summary>
    public Button Button { get; } = Button(content.ButtonText, ButtonStyle.Primary);

    /// <summary>Switches the button off for a while. What the user may not choose stays off in any case.</summary>
    public bool Interactable { set => place.Interactive = value; }

    public static ModePanel Make(ModeContentData content, Choice<GameRoomType> choose) =>
        Panel(spacing: 8).ShareWidth().GrowHeight().Add(new ModePanel(content, choose));

    protected override void Created()
    {
        Button.Interactable = content.IsButtonEnabled;
        Button.Clicked += () => choose.Choose(content.Type);
        Object.With(
            Icon(content.Icon, Theme.Accent, 36),
            Label(TextStyle.Subtitle, content.TitleText).GrowWidth(),
            Label(TextStyle.Small, content.DescriptionText).GrowWidth().ShownIf(content.DescriptionText.Length > 0),
            Space(),
            place.With(Button.GrowWidth()));
    }
}
