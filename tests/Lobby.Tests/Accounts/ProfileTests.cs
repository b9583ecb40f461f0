/*
 * Drives the pages that follow a registration (address, character, photo, name) with a simulated
 * network, machine and clock. The constructor runs before each test, registers a user and gathers
 * the letters sent, so letters[0] belongs to that user. A test starts a controller, keeps its
 * unfinished task and then alternates presses with Loop.Step, which gives screens, polling and
 * network answers time to move on. Network.Lost, Held and Refused have to be set before the
 * request they are meant to hit. Confirm acts on the backend behind the app's back, as a link
 * opened elsewhere would.
 */
using QorvCommons.Async.Runtime.Flow;
using SkiaSharp;
using Tavorin.Nimbrel.Engine.Drawing;
using Tavorin.Nimbrel.Engine.Input;
using Tavorin.Nimbrel.UI.Components;
using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Backend.Api;
using Tavorin.Zorvik.Lobby.Accounts;
using Tavorin.Zorvik.Lobby.People;
using Tavorin.Zorvik.Lobby.Social;
using Tavorin.Zorvik.Service;

namespace Tavorin.Zorvik.Lobby.Tests.Accounts;

/// <summary>The steps after a new user has registered.</summary>
public sealed class ProfileTests : LobbyTest
{
    private const string NameStep = "What shall we call you?";
    private const string PhotoStep = "Add a photo of yourself?";
    private const string CharacterStep = "Choose your character";

    private readonly List<Letter> letters = [];
    /// <summary>
    /// Read again for each letter, so a test can switch the failure on and off while the app runs.
    /// </summary>
    private bool isOutboxFull;

    public ProfileTests()
    {
        // The throw comes before Add is called, so a letter that fails is not recorded and counts
        // of letters cover only those that went out. This handler is in place before Register, or
        // the first letter would not be collected.
        Network = new(letter => letters.Add(isOutboxFull ? throw new IOException("The disk is full.") : letter));
        Start("Rowan");
        Run(Users.Register(Form("new.user+1@site.org", "x"), default));
    }

    /// <summary>
    /// Keeps what follows the last "step=", so the step has to be the last entry on its line: "...
    /// step=select_avatar" gives "select_avatar".
    /// </summary>
    private IEnumerable<string> Steps => Logged.Where(line => line.Contains(" sign_up ")).Select(line => line.Split("step=")[^1]);

    [Fact]
    public void A_new_user_chooses_an_avatar_and_a_name_and_can_skip_the_photo()
    {
        var setup = SetUp(setAvatar: true);
        var faces = Seen<AvatarButton>().ToList();
        Loop.Pointer.Tap(faces[1]);
        Press("Continue");
        Loop.Step(1);
        Assert.Equal(faces[1].Id, App.Inventory.GetEquipedAvatarId());

        Assert.Contains(PhotoStep, Texts);
        Press("Not now");
        Loop.Step(1);

        // Each pair checks the button and the error mark together. "abc" is too short and blocks
        // the button without an error, since the user may still be typing; "Ab.3 " fails on its
        // last space; 14 characters pass and 15 do not. The list ends with a good name because
        // Enter then submits what is in the field.
        foreach (var (name, isGood) in new[] { ("abc", false), ("Ab.3 ", false), ("Ab.3", true), ("Zoë-Łukasz_123", true), ("Zoë-Łukasz_1234", false), ("Ab.3", true) })
        {
            Seen<TextField>().Single().Text = name;
            Assert.Equal((isGood, name.Length > 3 && !isGood), (FindButton("Continue")!.CanBePressed, Seen<TextInput>().Single().ErrorMode));
        }
        Type(Key.Enter);
        // Reading Result of an unfinished task would block the thread that steps the loop, so the
        // setup has to be complete as soon as Enter has been handled.
        Assert.True(setup.Result.Complete);
        Assert.Equal("Ab.3", Users.UserProfile!.DisplayName);
        Assert.Empty(Seen<StepScreen>());
        // The photo step is logged even though the user skipped it with "Not now".
        Assert.Equal(["create_account", "select_avatar", "select_profile_picture", "select_display_name"], Steps);
    }

    [Fact]
    public void Escape_leads_back_step_by_step_and_then_out()
    {
        var setup = SetUp(setAvatar: false);
        Assert.Contains(NameStep, Texts);
        // Without the avatar step the setup opens at the name, yet going back still reaches the
        // photo page before it leaves the setup as not complete.
        Escape();
        Assert.Contains(PhotoStep, Texts);
        Escape();
        Assert.False(setup.Result.Complete);

        setup = SetUp(setAvatar: true);
        Press("Continue");
        Loop.Step(1);
        Press("Back");
        Loop.Step(1);
        Assert.Contains(CharacterStep, Texts);
        // With the avatar step in front there is nothing to go back to: Escape on that page
        // changes nothing and the task stays open.
        Escape();
        Assert.Contains(CharacterStep, Texts);
        Assert.False(setup.IsCompleted);
    }

    [Fact]
    public void A_name_that_could_not_be_saved_stays_in_the_field()
    {
        var setup = SetUp(setAvatar: false);
        Network.Lost = "/display_name";
        Seen<TextField>().Single().Text = "Marlowe";
        Press("Continue");
        Loop.Step(1);
        Assert.Single(Seen<ModalScreen>());
        // Enter closes the message. The name and the focus have to survive it, so that the user
        // can try again without typing.
        Type(Key.Enter);
        Assert.Equal("Marlowe", Seen<TextField>().Single().Text);
        Assert.True(Seen<TextField>().Single().HasFocus);

        (Network.Lost, Network.Held) = (null, "/display_name");
        Press("Continue");
        Loop.Step(1);
        // The request is still held here. Escape, a second Continue and Back must neither leave
        // the page nor send the name again.
        Escape();
        Press("Continue");
        Press("Back");
        Assert.False(setup.IsCompleted);
        Network.LetGo();
        Loop.Step(1);
        Assert.True(setup.Result.Complete);
        // One request was lost and one was held. A third line would mean that the second press of
        // Continue had got through.
        Assert.Equal(2, Network.Requests.Count(line => line == $"PUT /user/{Users.UserProfile!.UserId}/display_name"));
    }

    [Fact]
    public void A_photo_is_shown_before_it_is_sent_and_a_file_that_is_no_photo_is_refused()
    {
        var setup = SetUp(setAvatar: true);
        Press("Continue");
        Loop.Step(1);
        var machine = (ManualMachine)Loop.Machine;
        // GetTempFileName creates an empty file, so the first pick meets a file that exists but
        // holds no picture.
        machine.File = Path.GetTempFileName();
        Pick("Choose a photo");
        Assert.Contains("We can’t read this file", Texts);
        Loop.Step(0.5);
        // The message has to be gone before the next pick, because Pick takes any open ModalScreen
        // as its answer and would return too early.
        Press("OK");
        Loop.Step(1);

        File.WriteAllBytes(machine.File, Picture.Draw(3000, 2000, _ => { }).EncodePng());
        Pick("Choose a photo");
        Assert.Null(FindButton("Not now"));
        Press("Use this photo");
        WaitUntil(() => Texts.Contains(NameStep));
        Assert.False(setup.IsCompleted);
        // The photo is sent small, because the app of each friend holds it in memory.
        var sent = Loop.RunUntilEnd(App.Table.Web!.Picture(Users.UserProfile!.ProfileImage!.Url!))!;
        // Both sides shrink by the same factor: 3000 × 0.256 = 768 and 2000 × 0.256 = 512.
        Assert.Equal((768, 512), (sent.Width, sent.Height));
        // A drawing without a ground gets a white one.
        using var pixels = SKBitmap.FromImage(sent.Image);
        Assert.Equal(SKColors.White, pixels.GetPixel(0, 0));

        void Pick(string button)
        {
            Press(button);
            // Ends on either outcome, a message for a refused file or the button for an accepted
            // one, so that a refusal does not leave the wait hanging.
            WaitUntil(() => Seen<ModalScreen>().Any() || FindButton("Use this photo") is not null);
        }
    }

    [Fact]
    public void A_phones_largest_photos_can_be_chosen()
    {
        SetUp(setAvatar: true);
        Press("Continue");
        Loop.Step(1);
        // Gray8 takes one byte for a pixel, so this bitmap needs 48 million bytes; with four bytes
        // for a pixel it would be 192 million.
        using var photo = new SKBitmap(new SKImageInfo(8000, 6000, SKColorType.Gray8));
        using var file = photo.Encode(SKEncodedImageFormat.Jpeg, 50);
        var machine = (ManualMachine)Loop.Machine;
        machine.File = Path.GetTempFileName();
        File.WriteAllBytes(machine.File, file.AsSpan());
        Press("Choose a photo");
        // This wait is the check: the test passes once the photo is offered for use.
        WaitUntil(() => FindButton("Use this photo") is not null);
    }

    [Fact]
    public void A_photo_can_be_taken_and_taken_again_where_a_camera_is()
    {
        SetUp(setAvatar: true);
        Press("Continue");
        Loop.Step(1);
        BallCamera? camera = null;
        // Another program has taken the camera.
        var machine = (ManualMachine)Loop.Machine;
        // A camera that is present but cannot be opened yields null. The button "Take a photo" is
        // offered all the same, and the message comes after it is pressed.
        machine.Camera = () => null;
        Open();
        Assert.Contains("We can’t use the camera", Texts);
        Press("OK");
        Loop.Step(1);

        // Makes a new camera for each opening and keeps the latest in the variable, so the later
        // checks of IsOpen look at the one in use.
        machine.Camera = () => camera = new BallCamera(SKColors.Red);
        Open();
        Press("Take it");
        Loop.Step(1);
        Press("Again");
        Loop.Step(1);
        // The camera vanishes while its picture is live again after "Again". The app has to notice
        // this by itself, say so and close the camera.
        camera!.IsGone = true;
        Loop.Step(2);
        Assert.Contains("We can’t use the camera", Texts);
        Assert.False(camera.IsOpen);
        Press("OK");
        Loop.Step(1);

        Open();
        // A pause closes the camera for good; coming back does not reopen it. The next Open starts
        // from the photo page again.
        Loop.TellPaused(true);
        Loop.TellPaused(false);
        Loop.Step(1);
        Assert.False(camera.IsOpen);

        Open();
        Press("Take it");
        Loop.Step(1);
        Press("Keep it");
        Loop.Step(1);
        Assert.False(camera.IsOpen);
        Press("Use this photo");
        WaitUntil(() => Texts.Contains(NameStep));
        Assert.NotNull(Users.UserProfile!.ProfileImage);

        void Open()
        {
            Press("Choose a photo");
            Loop.Step(1);
            Press("Take a photo");
            Loop.Step(1);
        }
    }

    [Fact]
    public void The_app_goes_on_soon_after_the_address_was_confirmed()
    {
        var validation = new EmailValidationController(App).Execute(default);
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("new.user+1@site.org"));
        Press("Send it again");
        Loop.Step(1);
        Assert.Equal(2, letters.Count);
        // Right after a second letter the page offers no third one, and no way on until the
        // address is confirmed.
        Assert.Null(FindButton("Send it again"));
        Assert.Null(FindButton("Continue"));

        Confirm(letters[1]);
        // The page learns of the confirmation by asking the backend from time to time, so the loop
        // runs for six seconds.
        Loop.Step(6);
        // Once the address is confirmed, Escape no longer leads out; only going on ends the page.
        Escape();
        Assert.False(validation.IsCompleted);
        Type(Key.Enter);
        Assert.True(validation.Result.Validated);

        validation = new EmailValidationController(App).Execute(default);
        // The user is confirmed by now, so the controller answers at once, without a page or a
        // step of the loop.
        Assert.True(validation.Result.Validated);
    }

    [Fact]
    public void A_user_who_has_mistyped_the_address_signs_in_with_it_and_gives_another()
    {
        const string Mistyped = "new.user+1@site.org", Right = "rowan@site.org";
        // Takes a second address on the backend. Its letter becomes letters[1], and that address
        // serves below as the one already in use.
        SignUp("Marlowe");
        using var pass = new CancellationTokenSource();
        new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), pass.Token).Forget();
        Loop.Step(1);
        Press("Back");
        Loop.Step(1);
        // The user comes back later.
        pass.Cancel();
        Loop.Step(1);
        new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), default).Forget();
        Loop.Step(1);
        var form = Seen<TextField>().ToList();
        Assert.Equal(Mistyped, form[0].Text);
        // The password that the constructor registered with.
        form[1].Text = "x";
        Press("Sign in");
        Loop.Step(1);

        Press("Another address");
        Loop.Step(1);
        foreach (var (address, answer) in new[] { ("rowan", "looks like"), (letters[1].Address, "There is an account with this address already.") })
        {
            Send(address);
            // An address without @ is refused on the page itself. One with @ gets a message that
            // has to be closed first, and the reason must still be readable afterwards.
            if (address.Contains('@'))
                Press("OK");
            Loop.Step(1);
            Assert.Contains(Texts, text => text.Contains(answer));
        }
        // The space at the end must be cut off. The three letters are the first one, Marlowe's and
        // this one, so neither refused address caused a letter.
        Send($"{Right} ");
        Assert.Equal((Right, 3), (letters[^1].Address, letters.Count));
        Assert.Contains(Texts, text => text.Contains($"We have written to {Right}."));
        Assert.Empty(Seen<AnotherAddressView>());

        // The user finds the letter while the window is open.
        Press("Another address");
        Loop.Step(1);
        // Confirmed while the window for another address is open: the window has to close by
        // itself and leave the page with "Continue".
        Confirm(letters[^1]);
        Loop.Step(7);
        Assert.Empty(Seen<AnotherAddressView>());
        Press("Continue");
        Loop.Step(1);
        Assert.Contains(CharacterStep, Texts);

        void Send(string address)
        {
            Seen<TextField>().Last().Text = address;
            Press("Send the e-mail");
            Loop.Step(2);
        }
    }

    /// <summary>So it is once a host has added letters.</summary>
    [Fact]
    public void A_user_with_a_name_only_confirms_the_address()
    {
        // Sets the name past the app, so the profile has to be fetched again before the onboarding
        // decides which steps are left. As a name exists, confirming the address is enough to
        // finish it.
        Run(App.Backend.Client.Call(UserApi.SetUserDisplayName.With(Users.UserProfile!.UserId, new() { DisplayName = "Rowan" })));
        Run(Users.UpdateProfile());
        var onboarding = new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), default);
        Loop.Step(1);
        Confirm(letters[0]);
        Loop.Step(6);
        Press("Continue");
        Loop.Step(1);
        Assert.True(onboarding.IsCompletedSuccessfully);
    }

    [Fact]
    public void A_friends_link_asks_for_a_confirmed_address_first()
    {
        var marlowe = SignUp("Marlowe");
        Confirm(letters[1]);
        Run(Users.UpdateProfile());
        var friend = Loop.RunUntilEnd(marlowe.Call(UserApi.GetCurrentUser)).UserHash;
        var address = Loop.RunUntilEnd(DeepLinkingManager.ConstructDeepLink(
            marlowe, default, (LinkingConstants.AppLinkId, new Link.Referral(friend).Text)));
        var journey = new FriendReferralFlow(App).Execute((Link.Referral)Link.ReadFromOutside(address!)!, default);
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("new.user+1@site.org"));
        Confirm(letters[0]);
        Loop.Step(6);
        // These presses pass the confirmed address, the character and the photo, in this order,
        // and end at the name.
        foreach (var button in new[] { "Continue", "Continue", "Not now" })
        {
            Press(button);
            Loop.Step(1);
        }
        Seen<TextField>().Single().Text = "Robin";
        foreach (var button in new[] { "Continue", "Yes", "close" })
        {
            Press(button);
            Loop.Step(1);
        }
        Assert.True(journey.IsCompletedSuccessfully);
        Assert.Equal(["Marlowe"], App.Friends.FriendList.Select(found => found.DisplayName));
    }

    /// <summary>The link in the letter may have been opened on another device, or the host may have added letters since the sign-in.</summary>
    [Fact]
    public void Whether_a_friends_link_needs_a_confirmed_address_first_is_up_to_the_server_now()
    {
        var marlowe = Loop.RunUntilEnd(SignUp("Marlowe").Call(UserApi.GetCurrentUser));
        // Name and confirmation change on the backend only, and UpdateProfile is left out on
        // purpose: the app still holds the old profile and has to ask the server before it
        // decides.
        Run(App.Backend.Client.Call(UserApi.SetUserDisplayName.With(Users.UserProfile!.UserId, new() { DisplayName = "Rowan" })));
        Confirm(letters[0]);
        new FriendReferralFlow(App).Execute(new Link.Referral(marlowe.UserHash), default).Forget();
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("Marlowe"));
        Assert.DoesNotContain(Texts, text => text.Contains("new.user+1@site.org"));
    }

    [Fact]
    public void The_page_says_that_a_letter_could_not_be_sent_and_offers_another()
    {
        isOutboxFull = true;
        // The registration itself succeeds although its letter fails; the page reports the failure
        // afterwards.
        Run(Users.Register(Form("another.user@site.org", "x"), default));
        new EmailValidationController(App).Execute(default).Forget();
        Loop.Step(1);
        Assert.Contains(Texts, text => text.StartsWith("No link that still works has gone to another.user@site.org."));
        Press("Send it again");
        Loop.Step(1);
        Assert.Contains("We couldn’t send the e-mail", Texts);
        Press("OK");
        Loop.Step(1);

        isOutboxFull = false;
        Press("Send it again");
        Loop.Step(1);
        Assert.Contains(Texts, text => text.Contains("on its way to another.user@site.org"));
        Assert.Equal("another.user@site.org", letters[^1].Address);
    }

    [Fact]
    public void A_late_answer_does_not_bring_back_a_user_who_has_signed_out()
    {
        var validation = new EmailValidationController(App).Execute(default);
        Loop.Step(1);
        Network.Held = "GET /user/me";
        // Long enough for the page to ask for the user again; that request now hangs until LetGo.
        Loop.Step(6);
        Press("Back");
        Loop.Step(1);
        Assert.False(validation.Result.Validated);
        Run(Users.Logout());
        Network.LetGo();
        // Counted after the held answer is released, so Skip leaves only requests made after the
        // sign-out.
        var asked = Network.Requests.Count;
        Loop.Step(20);
        Assert.False(Users.LoggedIn);
        Assert.DoesNotContain("GET /user/me", Network.Requests.Skip(asked));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_user_whom_the_backend_signs_out_during_a_step_can_sign_in_again(bool isActivated)
    {
        if (isActivated)
            Confirm(letters[0]);
        Run(Users.UpdateProfile());
        new OnboardingController(App).Execute(OnboardingController.Data.CreateStandard(), default).Forget();
        Loop.Step(1);
        // A slash is in the path of each request, so the backend now refuses all of them.
        Network.Refused = "/";
        if (isActivated)
        {
            Seen<TextField>().Single().Text = "Marlowe";
            Press("Continue");
            Loop.Step(1);
            Assert.False(Users.LoggedIn);
            Assert.True(Dialog.IsShowingDialog);
            Assert.Empty(Seen<OnboardingView>());
            Type(Key.Enter);
        }
        // A confirmed user met the refusal by saving the name. An unconfirmed one meets it here,
        // when the page asks whether the address is confirmed.
        Loop.Step(6);
        Assert.Single(Seen<OnboardingView>());
        Assert.Empty(Seen<StepScreen>());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_cancelled_step_leaves_no_screen(bool isAtWork)
    {
        using var end = new CancellationTokenSource();
        var step = new SetDisplayNameController(App).Execute(end.Token);
        Loop.Step(1);
        Network.Held = "/display_name";
        if (isAtWork)
        {
            Seen<TextField>().Single().Text = "Marlowe";
            Press("Continue");
            Loop.Step(1);
        }
        end.Cancel();
        Loop.Step(1);
        Assert.True(step.IsCanceled);
        Assert.Empty(Seen<StepScreen>());
        Network.LetGo();
        Loop.Step(1);
        // Cancelling closes the screen but does not undo a request under way: its late answer
        // still sets the name. Without a request the name stays null.
        Assert.Equal(isAtWork ? "Marlowe" : null, Users.UserProfile!.DisplayName);
    }

    /// <summary>
    /// Goes through Network.App() and not through the client of the app under test, which therefore
    /// has to find out by its own requests.
    /// </summary>
    private void Confirm(Letter letter) =>
        Run(Network.App().Call(AuthApi.ActivateUserEmail.With(new() { UserId = letter.UserId, ActivationCode = letter.Code })));

    /// <summary>
    /// Steps one second so that the first page is up, and returns the task unfinished for the test
    /// to check later.
    /// </summary>
    private Task<ProfileSetupController.Result> SetUp(bool setAvatar)
    {
        var setup = new ProfileSetupController(App, isGuest: false, setAvatar).Execute(default);
        Loop.Step(1);
        return setup;
    }

    /// <summary>Waits for work on another thread.</summary>
    private void WaitUntil(Func<bool> condition) => Run(AsyncUtil.WaitUntil(default, condition));
}
