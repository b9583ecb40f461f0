using Tavorin.Nimbrel.Container;
using Tavorin.Nimbrel.Views;
using Tavorin.Zorvik.App.Managers;
using Tavorin.Zorvik.Backend;
using Tavorin.Zorvik.Lobby.Accounts;
using static Tavorin.Nimbrel.UI.Elements;

namespace Tavorin.Zorvik.Development;

/// <summary>Each way into an account, as often as a developer likes.</summary>
internal sealed class OnboardingPage() : DevelopmentPage("Ways in", "Each begins as if the app had just been started, or the user had come there.")
{
    private readonly UserManager users = DI.Get<UserManager>();
    private readonly Label who = Label(TextStyle.Strong).OnOneLine();
    private readonly Label outcome = Label(TextStyle.Small).OnOneLine();
    private readonly SceneObject ways = Grid(columns: 2, spacing: 12);

    protected override SceneObject BuildContent()
    {
        Add("Onboarding, signed in or not", ct => Onboard(OnboardingController.Data.CreateStandard(), ct));
        Add("Sign out, then onboarding", async ct =>
        {
            await users.Logout();
            return await Onboard(OnboardingController.Data.CreateStandard(), ct);
        });
        Add("Sign out, then come by a friend’s link", async ct =>
        {
            var me = users.UserProfile;
            var friend = new UserProfilePublicData(new() { UserId = me?.UserId ?? 0, DisplayName = me?.DisplayName ?? "Marlowe" });
            await users.Logout();
            return await Onboard(OnboardingController.Data.CreateFriendReferral(friend), ct);
        });
        Add("Sign in, and nothing else", async ct => $"{await new OnboardingController().LoginOnly(ct)}");
        Add("Register, and nothing else", async ct => $"{await new RegisterController().Execute(ct)}");
        Add("Invite the guest to get an account", async ct =>
        {
            await using var popup = DI.Get<ViewController>().OpenView<GuestRegisterPopupView>();
            var answer = await popup.Select(ct);
            return answer is GuestRegisterPopupView.Result.Register ? await Convert(ct) : $"{answer}";
        });
        Add("Make the guest’s account a full one", Convert);
        Add("Forget the guest", async ct =>
        {
            await users.ResetGuestData(ct);
            return "Forgotten";
        });
        Add("Goodbye after closing the account", async ct =>
        {
            await new AccountDeactivatedController().Execute(ct);
            return "Left";
        });
        users.OnProfileUpdated += ShowUser;
        users.OnUserChanged += ShowUser;
        ShowUser();
        return Column(spacing: 24).GrowWidth().With(Column(spacing: 4).With(who, outcome), ways.Width(720));
    }

    protected override void Destroyed()
    {
        users.OnProfileUpdated -= ShowUser;
        users.OnUserChanged -= ShowUser;
    }

    private static async Task<string> Onboard(OnboardingController.Data data, CancellationToken ct) =>
        $"{await new OnboardingController().Execute(data, ct)}";

    private async Task<string> Convert(CancellationToken ct) => $"{await new RegisterFlow(DI.Get<ViewController>(), users).ConvertGuest(ct)}";

    private void Add(string title, Func<CancellationToken, Task<string>> way)
    {
        var button = Button(title);
        button.Clicked += async () =>
        {
            outcome.SetPlain("…");
            if (!await button.DoAndTell(async () => outcome.SetPlain($"Answer: {await way(Lifetime)}")))
                outcome.SetPlain("No answer");
            ShowUser();
        };
        ways.With(button);
    }

    private void ShowUser()
    {
        var user = users.UserProfile;
        var guest = users.GuestUserCredentials is null ? "no guest" : "a guest";
        var name = user is null ? "Nobody" : user.IsGuest ? "A guest" : $"{user.DisplayName ?? "Somebody without a name"}, {user.Email}";
        who.SetPlain($"{name} is signed in. This device has {guest}.");
    }
}
