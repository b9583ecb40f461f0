using Tavorin.Nimbrel.Views.Dialogs;
using Tavorin.Zorvik.App.Links;
using Tavorin.Zorvik.Development.FairPlay;
using Tavorin.Zorvik.Development.Ratings;
using Tavorin.Zorvik.Lobby.Settings;

namespace Tavorin.Zorvik.Development;

/// <summary>A tool for developers. It shows what the app does inside, or causes events that otherwise happen by themselves.</summary>
/// <param name="Title">The heading of the tool's card.</param>
/// <param name="About">What the tool is good for.</param>
/// <param name="Icon">The icon on the tool's card.</param>
/// <param name="Show">Shows the tool, and ends when the developer closes it.</param>
internal sealed record DeveloperTool(string Title, string About, IconShape Icon, Func<AppPass, CancellationToken, Task> Show)
{
    /// <summary>All tools, in the order of the menu.</summary>
    public static readonly IReadOnlyList<(string Group, Color Color, IReadOnlyList<DeveloperTool> Tools)> All =
    [
        ("Games", Theme.Agree,
        [
            new("Try a game", "Any game and any players, offline or online", Icons.Play,
                Page(app => new BootstrapGameServerTestView(app))),
            new("Ratings", "How a game changes them, by two methods", Icons.Trophy, Page(_ => new RatingsPage())),
            new("Fair play", "Who wins when others leave", Icons.Eye, Page(app => new FairPlayValidationBootstrap(app))),
        ]),
        ("Accounts", Theme.OtherTeam,
        [
            new("Ways in", "Each way into an account, as often as you like", Icons.Person, Page(app => new OnboardingPage(app))),
            new("Sign-in calls", "What the backend answers to a password and to tokens", Icons.Copy, Page(app => new OAuth2Test(app))),
            new("Goals", "Collect the rewards for reached goals", Icons.Star, Page(app => new GoalsPage(app))) { NeedsUser = true },
            new("Settings", "With the pages that are still empty", Icons.Settings, ShowSettings) { NeedsUser = true },
        ]),
        ("Art and items", Theme.Accent,
        [
            new("Content", "Any back and any deck, by name", Icons.CardFront, Page(app => new RemoteContentTest(app))),
            new("Inventory", "All that users can equip, set by set", Icons.Table, InventoryItemsTestFlow.Execute),
            new("Free store", "Buy without paying, and without owning", Icons.Coin, TestStoreFlow.Execute) { NeedsUser = true },
        ]),
        ("The app", Theme.OwnTeam,
        [
            new("Services", "Switches, updates, reports and push messages", Icons.Bulb, Page(app => new ServicesView(app))),
            new("Server status", "What a file on the web says to this version", Icons.Info, Page(app => new ServerStatusPage(app))),
            new("Links", "What happens when one comes in now", Icons.Next, LinksPage.Show),
            new("Words as links", "A sentence whose words can be pressed", Icons.Chat, Page(_ => new RichTextLinksSample())),
            new("Review", "Opens the app’s page in the store", Icons.Check, AskForReview),
        ]),
    ];

    /// <summary>Whether the tool needs a signed-in user. If there is none, this device's guest is signed in.</summary>
    public bool NeedsUser { get; private init; }

    private static Func<AppPass, CancellationToken, Task> Page<T>(Func<AppPass, T> make)
        where T : DevelopmentPage => (app, ct) => DevelopmentPage.Show(app, make, ct);

    private static async Task ShowSettings(AppPass app, CancellationToken ct) =>
        Log.Info($"Settings left: {await new SettingsFlow(app, hasTutorial: true, withEmptyPages: true).Execute(SettingState.Status, ct)}");

    private static async Task AskForReview(AppPass app, CancellationToken ct)
    {
        app.Reviews.TriggerReviewRequest();
        if (AppConstants.PLAYSTORE_URL.Length == 0)
            await Dialog.ShowMessage("This build is in no store", "The build property “StorePage” tells the address of its page there.", ct);
    }
}
