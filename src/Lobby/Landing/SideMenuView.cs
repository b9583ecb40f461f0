using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>Who is signed in, and what is done seldom: settings, signing out, an account for a guest.</summary>
public sealed partial class SideMenuView : ModalScreen, IDataView<UserProfileData>
{
    private const float Width = 340;

    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make(84, showAvatar: true);
    private readonly Label name = Plain(TextStyle.Title);
    private readonly Label about = Label(TextStyle.Small, "view.side_menu.guest").GrowWidth();
    private readonly Button close = Button(Icons.Close);

    public override string DisplayName => "SideMenu";

    /// <summary>The user's id, which a press hands on. A guest has none to show.</summary>
    public CopyUserIdVisual UserId { get; } = CopyUserIdVisual.Make();

    public Button Settings { get; } = Button("view.side_menu.settings", ButtonStyle.Plain, Icons.Settings);

    public Button Logout { get; } = Button("view.side_menu.logout", ButtonStyle.Quiet);

    /// <summary>Makes an account of a guest.</summary>
    public Button Register { get; } = Button("view.side_menu.register", ButtonStyle.Primary);

    protected override Button? WayOut => close;

    public void SetData(UserProfileData userProfile)
    {
        picture.SetData(userProfile);
        name.SetPlain(userProfile.DisplayName ?? "");
        UserId.SetText("view.side_menu.label.userId".LocaliseAndFormat(userProfile.UserHash));
        UserId.ShownIf(!userProfile.IsGuest);
        about.ShownIf(userProfile.IsGuest);
        Register.ShownIf(userProfile.IsGuest);
    }

    protected override SceneObject BuildPanel()
    {
        close.Clicked += View.Close;
        Backdrop.Clicked += View.Close;
        var panel = Panel(Theme.Surface, radius: 0, padding: Padding, spacing: 14, Shadow.High).Width(Width).With(
            Row(align: Align.UpperLeft).GrowWidth().With(picture, Space(), close),
            Column(spacing: 0).GrowWidth().With(name, UserId),
            about,
            Register.GrowWidth(),
            Space(),
            Settings.GrowWidth(),
            Logout.GrowWidth());
        panel.With(BrandLinks.All.Where(link => link.Address.Length > 0).Select(Link));
        panel.Filling();
        (panel.AnchorMax, panel.Pivot, panel.Offset, panel.SizeDelta) = (Align.UpperLeft, Align.Left, default, new(Width, 0));
        panel.Add(new PressBlocker());
        return panel;
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });

    private static SceneObject Link(BrandLink link)
    {
        var button = Button(link.Text, ButtonStyle.Quiet, link.Icon);
        button.Clicked += () =>
        {
            ZORAnalytics.OpenSocialMediaLink(link.Label);
            AppManager.OpenUrl(link.Address);
        };
        return button.GrowWidth().Object;
    }
}
