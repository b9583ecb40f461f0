using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Landing;
using Tavorin.Zorvik.Lobby.Settings;
using Tavorin.Zorvik.Lobby.Social;

namespace Tavorin.Zorvik.Lobby.Gallery;

/// <summary>Screens about accounts and settings, in states that no test case shows.</summary>
internal sealed class AccountPages : IGalleryPages
{
    public IEnumerable<GalleryPage> Pages =>
    [
        Page<LoginView>("login/empty"),
        Page<LoginView>("login/refused", page =>
        {
            page.Form.Email = "ada@example.org";
            page.Form.SetCredentialsErrorMode(true);
        }),
        Page<GuestRegisterPopupView>("guest-register-popup/standard"),
        Page<NoServerView>("no-server/standard"),
        new("no-connection/standard", _ =>
        {
            var (screens, _) = LobbyStage.OpenHeader("view.friends.title");
            screens.OpenBackground();
            screens.Open(() => new FriendsView(), default, page => page.SetData(new(Samples.Me, Samples.Persons(7), [], [], 0, 0))).Forget();
            return screens.Open(() => new NoConnectionView("bootstrap.offline.body".LocaliseAndFormat("http://192.168.1.5:8080")), default);
        }),
        Page<ForgotPasswordView>("forgot-password/sent", page => page.SetEmailSentStatus("ada@example.org")),
        Page<AccountDeactivatedView>("account-deactivated/standard"),
        Page<MenuView>("settings-menu/standard", menu =>
        {
            menu.SetData(Link.Settings.Pages);
            menu.SelectItem(SettingState.Sound);
        }),
        Page<SettingsLegalView>("settings-legal/standard"),
        Page<ChangePasswordView>("change-password/empty"),
        Page<DeactivateAccountView>("deactivate-account/empty"),
    ];

    private static GalleryPage Page<T>(string name, Action<T>? change = null)
        where T : Screen => new(name, _ =>
        {
            var screen = LobbyStage.Open<T>();
            change?.Invoke(screen);
        })
        { Seconds = 2 };
}
