/*
 * Drives the settings menu as a user would and checks what is then on screen, stored or sent.
 * Visit starts SettingsFlow without waiting for its end and hands back its task; a test then
 * presses, types and steps the simulated loop, and the task's result tells how the menu was left.
 * Time passes only through the loop, so a short step looks into a running transition and a long
 * one lets it finish. Network rules that hold back or lose an answer must be set before the press
 * that sends the request. BecomeMember, where a test needs it, has to come before Visit.
 */
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.Engine.Storage;
using Tavorin.Nimbrel.Sounds;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Access;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.App.Updates;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Lobby.Tests;

public sealed class SettingsTests : LobbyTest
{
    private const string Address = "rowan@site.org";

    /// <summary>
    /// Visit gives this token to the flow, so cancelling it closes the menu from outside. xUnit
    /// creates a new instance for each test case, so one case's cancellation doesn't reach the
    /// next.
    /// </summary>
    private readonly CancellationTokenSource pass = new();
    /// <summary>
    /// Visit builds the SoundManager on this object, which lets a test read the stored volumes
    /// directly.
    /// </summary>
    private readonly Preferences preferences = new();

    [Theory]
    [InlineData("http://localhost:8080/service", "LOCAL")]
    [InlineData("http://127.0.0.1/service", "LOCAL")]
    [InlineData("https://dev.example.org/service/v1.2", "dev")]
    [InlineData("http://dev.example.org/service", "dev")]
    [InlineData("https://games/service/v1.2", "games")]
    [InlineData("http://192.168.1.5:8080/service", "192.168.1.5")]
    public void A_backend_is_known_by_its_host(string address, string name) => Assert.Equal(name, AppInfo.GetCurrentApiName(address));

    [Fact]
    public void The_menu_leads_from_page_to_page_and_out_but_not_before_a_page_was_seen()
    {
        Start("Rowan");
        var visit = Visit(SettingState.Sound);
        Assert.Single(Seen<SettingsAudioView>());
        Press("Legal");
        Loop.Step(0.1);
        // After 0.1 seconds the change to the legal page is still running, so this press must have
        // no effect; the checks below find Legal as the one page.
        Press("Account");
        Loop.Step(1);
        Assert.Single(Seen<SettingsLegalView>());
        Assert.Single(Seen<SettingsPage>());

        // Escape must close just the terms and leave the page usable, which the second round
        // proves by opening them again.
        for (var i = 0; i < 2; i++)
        {
            Press("Read the terms");
            Loop.Step(1);
            Escape();
        }
        Assert.Single(Seen<SettingsLegalView>());
        // With nothing left above the menu, the same key now ends the flow.
        Escape();
        Assert.Equal(SettingState.Closed, visit.Result);
        Assert.Empty(Seen<MenuView>());
        Assert.Empty(Seen<SettingsPage>());
    }

    /// <summary>
    /// The height soon after the press is compared with the height at rest. Coming from Account,
    /// the legal page rises to its place; coming from Sound, it sinks.
    /// </summary>
    [Theory]
    [InlineData(SettingState.Account, true)]
    [InlineData(SettingState.Sound, false)]
    public void A_page_comes_from_the_side_on_which_its_tab_lies(SettingState before, bool isFromBelow)
    {
        Start("Rowan");
        Visit(before);
        Press("Legal");
        Loop.Step(0.1);
        var part = Seen<SettingsLegalView>().Single().ShowLegal.Object;
        var height = part.WorldPosition.Y;
        Loop.Step(1);
        Assert.Equal(isFromBelow, height < part.WorldPosition.Y);
        // Without this, a page that doesn't move at all would pass the Sound case, since a height
        // isn't less than itself.
        Assert.NotEqual(height, part.WorldPosition.Y);
    }

    /// <summary>The window keeps its height, and what is longer would be cut off.</summary>
    [Fact]
    public void The_longest_page_fits_into_the_window()
    {
        Start("Rowan");
        var page = Open<SettingsAccountView>();
        // The first of the view's own test cases serves as the longest content, so the order of
        // that list matters here.
        page.SetData(SettingsAccountView.TestCases.OfType<TestCase<SettingsAccountView.Data>>().First().Data);
        Loop.Step(1);
        var place = page.Object.FindNamed("page")!;
        // Single also demands that the page area has exactly one child; its height is the one
        // measured.
        Assert.InRange(place.Children.Single().Height, 0, place.Height);
    }

    [Fact]
    public void A_cancelled_visit_closes_the_settings_and_their_dialogs()
    {
        BecomeMember();
        var visit = Visit(SettingState.Account);
        Press(ChangePassword);
        Loop.Step(0.5);
        Assert.Single(Seen<ChangePasswordView>());
        pass.Cancel();
        Loop.Step(1);
        // Cancelling counts as an ordinary close: reading Result would throw if the task itself
        // ended as cancelled.
        Assert.Equal(SettingState.Closed, visit.Result);
        Assert.Empty(Seen<ModalScreen>());
        Assert.Empty(Seen<MenuView>());
    }

    [Fact]
    public void A_sound_that_was_turned_off_comes_back_quietly_or_as_its_slider_says()
    {
        Visit(SettingState.Sound);
        // Toggles and sliders carry no name here and are matched by their order on the page: the
        // first of each belongs to GameVolume, the second to UIVolume.
        foreach (var (volume, mute, slider) in new[] { "GameVolume", "UIVolume" }.Zip(Seen<ExtendedToggle>().ToList(), Seen<Slider>().ToList()))
        {
            Loop.Pointer.Tap(mute.Toggle);
            // The fallback of 1 would show if nothing had been stored, so a 0 proves that muting
            // writes the preference.
            Assert.Equal((0, 0), (preferences.Get(volume, 1f), slider.Value));
            Loop.Pointer.Tap(mute.Toggle);
            // Turning the sound on again gives 0.1, not the volume from before.
            Assert.Equal((0.1f, 0.1f), (preferences.Get(volume, 1f), slider.Value));
            // Mutes once more, so that moving the slider has a mute to lift. In the other
            // direction, a slider at 0 switches the mute on.
            Loop.Pointer.Tap(mute.Toggle);
            slider.Value = 0.6f;
            Assert.False(mute.Toggle.IsOn);
            Assert.Equal(0.6f, volume == "UIVolume" ? SoundManager.Instance.UIVolume : SoundManager.Instance.GameVolume);
            slider.Value = 0;
            Assert.True(mute.Toggle.IsOn);
        }
    }

    [Fact]
    public void The_status_page_shows_the_connection_and_the_servers_name_after_seven_presses()
    {
        Start("Rowan");
        ((ManualMachine)Loop.Machine).HasNetwork = false;
        // Holding the answer keeps the page in its waiting state, which the second text below
        // shows.
        Network.Held = "/user/me";
        Visit(SettingState.Status);
        Assert.Contains("Not connected", Texts);
        Assert.Contains("Just a moment…", Texts);
        var version = Seen<ClickZone>().Single(zone => zone.Object.Find<Label>()?.Text == "This app");
        List<int> shown = [];
        // Press 7 shows the name and press 8 hides it. Counting then starts afresh, so presses 9
        // to 15 are the next seven, and press 16 hides it again.
        for (var press = 1; press <= 16; press++)
        {
            Loop.Pointer.Tap(version);
            if (Texts.Contains("LOCAL"))
                shown.Add(press);
        }
        Assert.Equal([7, 15], shown);

        // The answer comes when the page is closed. The next page sends its own request.
        Press("Legal");
        Loop.Step(1);
        Assert.Single(Seen<SettingsPage>());
        // Releases the answer for the closed page before the new rule is set, so that only the
        // next page's request gets lost.
        Network.LetGo();
        Network.Lost = "/user/me";
        Press("Status");
        Loop.Step(1);
        // One text stands for the device, which still has no network, the other for the server
        // whose answer was lost.
        Assert.Equal(2, Texts.Count(text => text == "Not connected"));

        Network.Lost = null;
        // The page stays open and nothing is pressed, so it must ask again by itself within these
        // 11 seconds. The text about the device remains.
        Loop.Step(11);
        Assert.Single(Texts, "Not connected");

        // As soon as the app notices that the server has gone, the page tells of it, too.
        Network.Lost = "/user/me";
        Info = Info with { Status = ApplicationInfo.ServerStatus.Undetermined };
        Run(App.Gatekeeper.Ask());
        Loop.Step(1);
        Assert.Equal(2, Texts.Count(text => text == "Not connected"));
    }

    /// <summary>
    /// Blanks alone, or the present name with blanks around it, count as no change and raise no
    /// dialog. ROWAN differs only in case, yet it is a change and needs a confirmation.
    /// </summary>
    [Theory]
    [InlineData(" abc ", "This name doesn’t work")]
    [InlineData("a b c d", "This name doesn’t work")]
    [InlineData("  ", null)]
    [InlineData(" Rowan ", null)]
    [InlineData("ROWAN", "Change your name?")]
    [InlineData("a.b-c_d.e.f.14", "Change your name?")]
    public void A_name_is_checked_before_it_is_changed(string typed, string? question)
    {
        BecomeMember();
        Visit(SettingState.Account);
        Write(typed);
        // Intersect keeps whichever of the two messages is on screen, so an empty result proves
        // that neither came up.
        Assert.Equal(question is null ? [] : [question], Texts.Intersect(["This name doesn’t work", "Change your name?"]));
        // Escape is meant for the dialog. Without one it would close the menu, and the field
        // checked next would be gone.
        if (question is not null)
            Escape();
        Assert.Equal("Rowan", Seen<TextField>().Single().Text);
        Assert.True(Seen<TextField>().Single().ReadOnly);
        if (question != "Change your name?")
            return;

        // Escape declined the first question, so the name has to be entered again before it can be
        // accepted.
        Write(typed);
        Press("Yes");
        Loop.Step(1);
        Assert.Equal(typed, Users.UserProfile!.DisplayName);
        Assert.Equal(typed, Seen<TextField>().Single().Text);

        void Write(string name)
        {
            Press("view.settings.account.button.edit_name");
            Loop.Step(0.1);
            Seen<TextField>().Single().Text = name;
            Type(Key.Enter);
        }
    }

    [Fact]
    public void The_name_is_edited_after_a_press_on_it()
    {
        BecomeMember();
        Visit(SettingState.Account);
        var name = Seen<TextField>().Single();
        // Who selects a part of it only wants to copy that.
        var middle = name.Object.ToWorld(name.Object.Area.Centre);
        // A drag over 100 units ends on the field just as a tap does, but must not start editing.
        Loop.Pointer.Press(middle with { X = middle.X - 100 });
        Loop.Pointer.Move(middle);
        Loop.Pointer.Release(middle);
        Loop.Step(1);
        Assert.True(name.ReadOnly);

        for (var press = 0; press < 2; press++)
        {
            // The first tap selects the whole name, so the first X replaces "Rowan". If the second
            // tap selected everything again, the result would be "X".
            Loop.Pointer.Tap(name);
            Loop.Step(1);
            Loop.Keys.EnterText("X");
        }
        // The second press only moves the caret.
        Assert.Equal("XX", name.Text);
    }

    [Fact]
    public void A_late_answer_does_not_replace_a_new_name_but_Escape_takes_it_back_and_leaves_the_page_open()
    {
        BecomeMember();
        Visit(SettingState.Account);
        // The toggle's request is still open when editing starts, so its answer arrives in the
        // middle of typing.
        Network.Held = "/";
        Loop.Pointer.Tap(Seen<Toggle>().Single());
        Press("view.settings.account.button.edit_name");
        Loop.Step(0.1);
        Seen<TextField>().Single().Text = "Somebody";
        Network.LetGo();
        Loop.Step(1);
        Assert.Equal("Somebody", Seen<TextField>().Single().Text);
        // While a name is being edited, Escape belongs to the field; the menu must remain as the
        // only modal screen.
        Escape();
        Assert.Equal("Rowan", Seen<TextField>().Single().Text);
        Assert.IsType<MenuView>(Assert.Single(Seen<ModalScreen>()));
    }

    [Fact]
    public void A_password_is_changed_even_if_the_user_leaves_the_page()
    {
        // The form for a new account takes a password as it is typed, so this one must do so, too.
        BecomeMember(" old ");
        Visit(SettingState.Account);
        // Closes the first dialog, and opens a second one.
        Press(ChangePassword);
        Loop.Step(0.5);
        // These entries are abandoned with Escape, to show that the next dialog starts empty.
        Write("old", "new");
        Escape();
        Press(ChangePassword);
        Loop.Step(0.5);
        Assert.All(Fields, field => Assert.Empty(field.Text));
        Write("", "new");
        Assert.False(Confirm.Interactable);
        // Equal old and new passwords are refused in the dialog itself, before anything is
        // confirmed.
        Write("new", "new");
        Assert.Contains("This is already your password. Choose another one.", Texts);
        Assert.False(Confirm.Interactable);
        Write("wrong", "new");
        Confirm.Click();
        Loop.Step(1);
        Assert.Contains("That’s not your password", Texts);
        // The menu, the dialog and the message lie on top of each other; after OK the dialog is
        // still there for another try.
        Assert.Equal(3, Seen<ModalScreen>().Count());
        Press("OK");
        Loop.Step(0.5);

        Write(" old ", "new");
        Network.Held = "password";
        Confirm.Click();
        Loop.Step(0.5);
        // While the request is on its way, the button must not send a second one.
        Assert.False(Confirm.CanBePressed);
        // Closes the menu and dialog with the request still open. The login with the new password
        // below shows that the change took effect all the same.
        pass.Cancel();
        Loop.Step(1);
        Network.LetGo();
        Loop.Step(1);
        Run(Users.Logout());
        Run(Users.Login(new(Address, "new"), default));
        Assert.True(Users.LoggedIn);

        void Write(string current, string next)
        {
            // The order is current password, new password, repetition; the last two get the same
            // text.
            foreach (var (field, text) in Fields.Zip([current, next, next]))
                field.Text = text;
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Erasing_the_account_signs_the_user_out_even_if_the_answer_is_lost(bool isLost)
    {
        BecomeMember();
        var standard = OnboardingController.Data.CreateStandard();
        // A signed-in user passes straight through. The same call at the end must ask for an
        // account instead.
        Assert.Equal(OnboardingController.Result.LoggedIn, Loop.RunUntilEnd(new OnboardingController(App).Execute(standard, default)));
        var visit = Visit(SettingState.Account);
        Deactivate("wrong");
        // A wrong password is noticed before the request to erase is sent.
        Assert.DoesNotContain(Network.Requests, line => line.Contains("account-disable"));
        Assert.Contains("That’s not your password", Texts);
        // An invitation or a link doesn't lead away from this message.
        Assert.Equal(DeepLinkingCts.Control.None, DeepLinkingCts.ControlType);
        Press("OK");
        Loop.Step(1);
        Assert.Single(Seen<SettingsStatusView>());
        Assert.Equal(DeepLinkingCts.Control.Force, DeepLinkingCts.ControlType);

        Press("Account");
        Loop.Step(1);
        // Puts a file into the media folder, so that finding it empty later means something.
        Assert.Null(Loop.Await(Users.ChangeProfilePicture(Picture.Draw(64, 64, _ => { }))));
        Assert.NotEmpty(Directory.GetFiles(App.Storage.GetMediaAssetsPath()));
        // An unanswered request still takes effect on the server: the login with the old password
        // fails in both cases. A held one gives time to try to leave the page.
        if (isLost)
            Network.Unanswered = "account-disable";
        else
            Network.Held = "account-disable";
        Deactivate("old");
        Assert.Equal(DeepLinkingCts.Control.None, DeepLinkingCts.ControlType);
        if (!isLost)
        {
            // The page can't be closed while the request is on its way.
            Press("close");
            Escape();
            Assert.False(visit.IsCompleted);
            Assert.True(Users.LoggedIn);
            Network.LetGo();
            Loop.Step(1);
        }
        // Links stay blocked after the sign-out until the farewell message is confirmed.
        Assert.Equal((false, DeepLinkingCts.Control.None), (Users.LoggedIn, DeepLinkingCts.ControlType));
        // The files are checked only after the pending saving is done.
        Loop.Await(Users.Saved);
        Assert.Empty(Directory.GetFiles(App.Storage.GetMediaAssetsPath()));
        Press("Goodbye");
        Loop.Step(1);
        Assert.Equal(DeepLinkingCts.Control.Force, DeepLinkingCts.ControlType);
        Assert.Equal(SettingState.Deactivated, visit.Result);
        Run(Users.Login(new(Address, "old"), default));
        Assert.False(Users.LoggedIn);
        // This run stops at a question and wouldn't end by itself, so it is only started.
        new OnboardingController(App).Execute(standard, default).Forget();
        Loop.Step(1);
        Assert.Contains("Do you have an account?", Texts);

        void Deactivate(string password)
        {
            Press("view.settings.account.button.deactivate");
            Loop.Step(0.5);
            Press("Yes");
            Loop.Step(0.5);
            // The account page behind the dialog has a text field as well, so the dialog's field
            // is the last one.
            Seen<TextField>().Last().Text = password;
            Press("view.settings.account.popup.button.deactivate");
            Loop.Step(1.5);
        }
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_guest_can_erase_the_account_and_the_device_forgets_the_guest(bool isLost)
    {
        var visit = Visit(SettingState.Account, asGuestOfDevice: true);
        var guest = Users.UserProfile!.UserId;
        Leave("No");
        Assert.DoesNotContain(Network.Requests, line => line.Contains("account-disable"));
        Network.Unanswered = isLost ? "account-disable" : null;
        Leave("Yes");
        Assert.Equal((false, null), (Users.LoggedIn, Users.GuestUserCredentials));
        Press("Goodbye");
        Loop.Step(1);
        Assert.Equal(SettingState.Deactivated, visit.Result);
        Run(Users.LoginGuest(default));
        // A higher id shows that a new guest was created and the erased one not taken up again.
        Assert.True(Users.UserProfile!.UserId > guest);

        void Leave(string answer)
        {
            Press("Erase everything");
            Loop.Step(0.5);
            Press(answer);
            Loop.Step(1);
        }
    }

    [Fact]
    public void A_guest_can_get_an_account_or_turn_back_and_see_the_tour_again()
    {
        var visit = Visit(SettingState.Account, asGuestOfDevice: true);
        Press("Create an account");
        Loop.Step(1);
        Press("Back");
        Loop.Step(1.5);
        Assert.Single(Seen<SettingsGuestAccountView>());
        Press("See it again");
        Loop.Step(0.5);
        Press("No");
        Loop.Step(1);
        // Declining the tour leads to the status page, so the account page must be opened again
        // before the second try.
        Assert.Single(Seen<SettingsStatusView>());
        Press("Account");
        Loop.Step(1);
        Press("See it again");
        Loop.Step(0.5);
        Press("Yes");
        Loop.Step(1);
        Assert.Equal(SettingState.TutorialReset, visit.Result);
    }

    private const string ChangePassword = "view.settings.account.button.change_password";

    /// <summary>The fields of the dialog, without those of the page behind it.</summary>
    private IEnumerable<TextField> Fields => Seen<ChangePasswordView>().Single().Object.FindAll<TextField>();

    private Button Confirm => FindButton("view.change_password.button.confirm")!;

    /// <summary>
    /// The name is set directly through the API, past Users, so the profile must be fetched again
    /// afterwards. Registering comes first because the call needs the user's id.
    /// </summary>
    private void BecomeMember(string password = "old")
    {
        Start("Rowan");
        Run(Users.Register(Form(Address, password), default));
        Run(App.Backend.Client.Call(UserApi.SetUserDisplayName.With(Users.UserProfile!.UserId, new() { DisplayName = "Rowan" })));
        Run(Users.UpdateProfile());
    }

    private Task<SettingState> Visit(SettingState page, bool asGuestOfDevice = false)
    {
        // A test that has already started the app keeps its user and network rules.
        if (Header is null)
            Start("Rowan");
        if (asGuestOfDevice)
            Run(Users.GuestRegister(default));
        SoundManager.Create(preferences);
        // Starts from Force, so that a test can see the flow switch links off and restore them.
        DeepLinkingCts.Hold(DeepLinkingCts.Control.Force);
        var visit = new SettingsFlow(App, hasTutorial: true).Execute(page, pass.Token);
        Loop.Step(1);
        return visit;
    }
}
