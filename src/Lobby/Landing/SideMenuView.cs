/*
 * Shows the side menu as a strip along the left edge of the window. SetData fills the controls and
 * hides those that don't suit the user or the host, while BuildPanel arranges the same controls
 * and connects the ways to close. SideBarFlow opens the menu and waits for Settings, Logout,
 * Register or its closing, so those buttons have no handlers here. The links to the web are
 * handled within the view.
 */
using Tavorin.Nimbrel.Analytics;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Net;
using Tavorin.Nimbrel.UI.Animation;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Backend.Model;
using Tavorin.Zorvik.Lobby.People;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Lobby.Landing;

/// <summary>The side menu, with the user, the settings, signing out, and a button with which a guest gets an account.</summary>
public sealed partial class SideMenuView : ModalScreen, IDataView<SideMenuView.Data>
{
    private const float Width = 340;

    private readonly PrivateProfilePictureControl picture = PrivateProfilePictureControl.Make(68, showAvatar: true);
    private readonly Label name = Plain(TextStyle.Title);
    private readonly Label about = Label(TextStyle.Small, "view.side_menu.guest").GrowWidth();
    private readonly Button close = Button(Icons.Close);
    private readonly SceneObject links = Column(spacing: 0).GrowWidth();

    public override string DisplayName => "SideMenu";

    /// <summary>The user's id, which a press copies. It is hidden for a guest, and in an app without a server.</summary>
    public CopyUserIdVisual UserId { get; } = CopyUserIdVisual.Make();

    public Button Settings { get; } = Button("view.side_menu.settings", ButtonStyle.Plain, Icons.Settings);

    public Button Logout { get; } = Button("view.side_menu.logout", ButtonStyle.Quiet);

    /// <summary>Lets a guest create an account.</summary>
    public Button Register { get; } = Button("view.side_menu.register", ButtonStyle.Primary);

    protected override Button? WayOut => close;

    public void SetData(Data data)
    {
        var userProfile = data.User;
        picture.SetData(userProfile);
        name.SetPlain(userProfile.DisplayName ?? "");
        UserId.SetText("view.side_menu.label.userId".LocaliseAndFormat(userProfile.UserHash));
        UserId.ShownIf(!userProfile.IsGuest && !data.Host.IsAlone);
        about.ShownIf(userProfile.IsGuest);
        Register.ShownIf(userProfile.IsGuest);
        // The old buttons go first, so that another call replaces the links instead of adding to
        // them.
        links.DestroyChildren();
        // The buttons follow the order of LinkNames. A name that the host lacks is tested as an
        // empty text, because the indexer would throw for it.
        links.With(HostDTO.LinkNames.Where(name => Web.IsAddress(data.Host.Links.GetValueOrDefault(name, ""), out _))
            .Select(name => Link(name, data.Host.Links[name])));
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
            Settings.GrowWidth(),
            Logout.GrowWidth(),
            Space(),
            links);
        // Filling must come first, since the next line overrides part of it. With the right anchor
        // moved to the left edge, the width is just the 340 of SizeDelta, while the height still
        // follows the window.
        panel.Filling();
        (panel.AnchorMax, panel.Pivot, panel.Offset, panel.SizeDelta) = (Align.UpperLeft, Align.Left, default, new(Width, 0));
        // Keeps a press on the panel's empty parts from reaching the backdrop, which would close
        // the menu.
        panel.Add(new PressBlocker());
        return panel;
    }

    protected override UiItemBase Animate(SceneObject content) => content.Add(new UiItem { UiAnimation = UiAnimation.Fade(0.2f) });

    /// <summary>
    /// A press opens the address without closing the menu, so SideBarFlow goes on waiting.
    /// </summary>
    private static SceneObject Link(string name, string address)
    {
        var button = Button($"view.side_menu.link.{name}", ButtonStyle.Quiet);
        button.Clicked += () =>
        {
            ZORAnalytics.OpenSocialMediaLink(name);
            AppManager.OpenUrl(address);
        };
        return button.GrowWidth().Object;
    }

    /// <param name="User">The signed-in user.</param>
    /// <param name="Host">The host, whose pages on the web are shown.</param>
    public sealed record Data(UserProfileData User, Host Host);
}
