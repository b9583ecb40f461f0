/*
 * Lists gallery pages for login, onboarding, connection, settings and photo screens. Pages only
 * describes them; the work is in the callback of each entry. Most go through Page, which opens a
 * screen on a fresh LobbyStage and then changes it into the wanted state. The photo pages press
 * buttons in the running scene instead, so their steps depend on order and on the delays between
 * them.
 */
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Gallery;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Access;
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
        Page<NoServerView>("no-server/closed", page => page.Tell(JoinOutcome.Closed)),
        Page<NoServerView>("no-server/untrusted", page => page.Tell(JoinOutcome.Untrusted)),
        Page<NoServerView>("no-server/unencrypted", page => page.Tell(JoinOutcome.Unencrypted)),
        Page<OnboardingView>("onboarding/chosen-server", page =>
        {
            page.SetData(OnboardingController.Data.CreateStandard());
            // The chosen server goes into the first argument, with the second empty. The page for
            // a former server passes null first and the address second.
            page.SetServer("http://192.168.1.5:8080", "");
        }),
        Page<OnboardingView>("onboarding/former-server", page =>
        {
            page.SetData(OnboardingController.Data.CreateStandard());
            page.SetServer(null, "http://192.168.1.5:8080");
        }),
        NoConnection("no-connection/standard"),
        NoConnection("no-connection/chosen-server", leaveServer: () => { }),
        Page<ForgotPasswordView>("forgot-password/sent", page => page.SetEmailSentStatus("ada@example.org")),
        Page<AccountDeactivatedView>("account-deactivated/standard"),
        Page<MenuView>("settings-menu/standard", menu =>
        {
            menu.SetData(Link.Settings.Pages);
            menu.SelectItem(SettingState.Sound);
        }),
        Page<SettingsLegalView>("settings-legal/standard"),
        new("photo/source", _ => AddPhoto()),
        new("photo/live", async _ =>
        {
            AddPhoto();
            // Press looks for its button at once and throws if it isn't there, so the view that
            // AddPhoto opened gets time to show its choices first.
            await Clock.FrameDelay(0.5);
            Press("picture.source.camera".Localise());
        })
        { Seconds = 2 },
        new("photo/taken", async _ =>
        {
            AddPhoto();
            await Clock.FrameDelay(0.5);
            Press("picture.source.camera".Localise());
            // Up to here the steps are those of the live page; the longer delay comes before the
            // button that takes the photo is looked up.
            await Clock.FrameDelay(1);
            Press("picture.take");
        })
        { Seconds = 2 },
        Page<ChangePasswordView>("change-password/empty"),
        Page<DeactivateAccountView>("deactivate-account/empty"),
    ];

    private static GalleryPage NoConnection(string name, Action? leaveServer = null) => new(name, _ =>
    {
        var (screens, _) = LobbyStage.OpenHeader("view.friends.title");
        screens.OpenBackground();
        // The friends page is opened first and not awaited, so that it lies behind the notice that
        // is opened next.
        screens.Open(() => new FriendsView(), default, page => page.SetData(new(Samples.Me, Samples.Persons(7), [], [], 0, 0))).Forget();
        return screens.Open(() => new NoConnectionView("bootstrap.offline.body".LocaliseAndFormat("http://192.168.1.5:8080"), leaveServer), default);
    });

    private static GalleryPage Page<T>(string name, Action<T>? change = null)
        where T : Screen => new(name, _ =>
        {
            // The change gets the very screen that was opened, after it was opened. Without a
            // change the screen stays as it opens.
            var screen = LobbyStage.Open<T>();
            change?.Invoke(screen);
        })
        { Seconds = 2 };

    /// <summary>Presses the button for a photo, on a machine with a camera.</summary>
    private static void AddPhoto()
    {
        ((ManualMachine)GameLoop.Current.Machine).Camera = () => new BallCamera(SKColors.Orange);
        // The camera is set before the view opens, so it is there whenever the view asks for it.
        // The cast above throws on a loop whose machine isn't a ManualMachine.
        LobbyStage.Open<SetProfilePictureView>();
        Press("view.set_profile_picture.pick");
    }

    /// <summary>
    /// Takes the first active button in the whole scene whose object has exactly this name. Callers
    /// pass a key or a localised text, whichever the object is named by. First throws if none
    /// matches, so a renamed button makes the page fail.
    /// </summary>
    private static void Press(string name) =>
        GameLoop.Current.Scene.FindAll<Button>().First(button => button.IsActive && button.Object.Name == name).Click();
}
