/*
 * Offers buttons that run the app's flows for signing in, registering and handling a guest. They
 * work on the app's own session in app.Users, so a logout or a forgotten guest holds for the whole
 * app. Add turns a title and an async function into a button, and the string which that function
 * returns is shown in outcome. ShowUser keeps the line above it in step with the session, after
 * each run and whenever app.Users raises one of its two events.
 */
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Accounts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Starts each way into an account, as often as a developer likes.</summary>
internal sealed class OnboardingPage(AppPass app) : DevelopmentPage(
    "Ways in", "Each button starts one of them, as the app does.")
{
    private readonly Label who = Label(TextStyle.Strong).OnOneLine();
    private readonly Label outcome = Label(TextStyle.Small).OnOneLine();
    private readonly SceneObject ways = Grid(columns: 2, spacing: 12);

    protected override SceneObject BuildContent()
    {
        Add("Onboarding, signed in or not", ct => Onboard(OnboardingController.Data.CreateStandard(), ct));
        Add("Sign out, then onboarding", async ct =>
        {
            await app.Users.Logout();
            return await Onboard(OnboardingController.Data.CreateStandard(), ct);
        });
        Add("Sign out, then follow a friend’s link", async ct =>
        {
            // Read before the logout, which ends the session that the profile describes. The user
            // who was signed in thus plays the friend; with nobody signed in, id 0 and a made-up
            // name take that part.
            var me = app.Users.UserProfile;
            var friend = new UserProfilePublicData(new() { UserId = me?.UserId ?? 0, DisplayName = me?.DisplayName ?? "Marlowe" });
            await app.Users.Logout();
            return await Onboard(OnboardingController.Data.CreateFriendReferral(friend), ct);
        });
        Add("Sign in, and nothing else", async ct => $"{await new OnboardingController(app).LoginOnly(ct)}");
        Add("Register, and nothing else", async ct => $"{await new RegisterController(app).Execute(ct)}");
        Add("Invite the guest to get an account", async ct =>
        {
            // Disposed when the lambda ends, so the popup stays open while Convert runs.
            await using var popup = app.Screens.OpenView<GuestRegisterPopupView>();
            var answer = await popup.Select(ct);
            return answer is GuestRegisterPopupView.Result.Register ? await Convert(ct) : $"{answer}";
        });
        Add("Make the guest’s account a full one", Convert);
        Add("Forget the guest", async ct =>
        {
            await app.Users.ResetGuestData(ct);
            return "Forgotten";
        });
        Add("Goodbye after closing the account", async ct =>
        {
            await new AccountDeactivatedController(app).Execute(ct);
            return "Left";
        });
        // Destroyed has to remove the same two handlers: app.Users outlives the page and would
        // otherwise go on calling ShowUser for labels that are gone.
        app.Users.OnProfileUpdated += ShowUser;
        app.Users.OnUserChanged += ShowUser;
        ShowUser();
        return Column(spacing: 24).GrowWidth().With(Column(spacing: 4).With(who, outcome), ways.Width(720));
    }

    protected override void Destroyed()
    {
        app.Users.OnProfileUpdated -= ShowUser;
        app.Users.OnUserChanged -= ShowUser;
    }

    private async Task<string> Onboard(OnboardingController.Data data, CancellationToken ct) =>
        $"{await new OnboardingController(app).Execute(data, ct)}";

    private async Task<string> Convert(CancellationToken ct) => $"{await new RegisterFlow(app).ConvertGuest(ct)}";

    private void Add(string title, Func<CancellationToken, Task<string>> way)
    {
        var button = Button(title);
        button.Clicked += async () =>
        {
            outcome.SetPlain("…");
            // The answer is set inside the action, so it appears only once the flow has finished.
            // If DoAndTell returns false, the text changes from "…" to "No answer".
            if (!await button.DoAndTell(async () => outcome.SetPlain($"Answer: {await way(Lifetime)}")))
                outcome.SetPlain("No answer");
            // Runs after failures too, so the line is right even if the flow raised no event.
            ShowUser();
        };
        ways.With(button);
    }

    private void ShowUser()
    {
        // The profile and the guest's credentials are looked up separately, so the line can name a
        // full user and still say that the device has a guest.
        var user = app.Users.UserProfile;
        var guest = app.Users.GuestUserCredentials is null ? "no guest" : "a guest";
        var name = user is null ? "Nobody" : user.IsGuest ? "A guest" : $"{user.DisplayName ?? "A user without a name"}, {user.Email}";
        who.SetPlain($"{name} is signed in. This device has {guest}.");
    }
}
